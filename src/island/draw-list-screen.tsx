/** The board of all that can be drawn, as the server offers it. */
import { PicturesOutline } from 'antd-mobile-icons'
import { provided, stringToColor } from '../base'
import { SettingRepository } from '../local'
import { Ability, AiApi, type CreativeIslandItemV2 } from '../servers'
import {
  BackgroundContainer,
  CachedNetworkImageEnhanced,
  linkFromServer,
  navigator,
  PageAction,
  RefreshedView,
  SliverComponent,
  Tag,
} from '../ui'
import styles from './draw-list.module.css'
import { MY_CREATIONS } from './my-creations'
import { usePastCache } from './past-cache'

/** Tiles of any other size are small. */
const LARGER_SIZES = ['large', 'medium']

export function DrawListScreen() {
  const kinds = usePastCache(AiApi.creativeIslandItemsV2)
  return (
    <SliverComponent
      actions={
        <PageAction
          label="我的创作"
          onPress={() => void navigator.push(Ability.isUserLogon() ? MY_CREATIONS : '/login')}
        >
          <PicturesOutline />
        </PageAction>
      }
    >
      <BackgroundContainer setting={provided(SettingRepository)} enabled={false} maxWidth={1000}>
        <RefreshedView loaded={kinds} empty="暂无数据">
          {items => (
            <div className={styles.board}>
              {[...LARGER_SIZES, 'small'].map(size => (
                <div key={size} className={styles[size]}>
                  {items
                    .filter(item => sizeOf(item) === size)
                    .map(item => (
                      <Tile key={item.id} item={item} />
                    ))}
                </div>
              ))}
            </div>
          )}
        </RefreshedView>
      </BackgroundContainer>
    </SliverComponent>
  )
}

const sizeOf = ({ size }: CreativeIslandItemV2): string => (LARGER_SIZES.includes(size) ? size : 'small')

function Tile({ item }: { readonly item: CreativeIslandItemV2 }) {
  return (
    <button
      type="button"
      className={styles.tile}
      onClick={() => void navigator.push(linkFromServer(addressOf(item)))}
    >
      <CachedNetworkImageEnhanced url={item.previewImage} width="100%" height="100%" />
      <span className={styles.title} style={{ color: stringToColor(item.titleColor) }}>
        {item.title}
        {item.tag !== '' && (
          <span className={styles.tag}>
            <Tag text={item.tag} fontSize={10} backgroundColor="var(--red)" />
          </span>
        )}
      </span>
    </button>
  )
}

/** The screen that a tile opens. It is told the tutorial, unless the address has one of its own. */
export function addressOf({ routeUri, note }: Pick<CreativeIslandItemV2, 'routeUri' | 'note'>): string {
  if (!note) return routeUri
  const [path = '', ...rest] = routeUri.split('?')
  const own = new URLSearchParams(rest.join('?'))
  return `${path}?${new URLSearchParams(own.has('note') ? own : [['note', note], ...own])}`
}
