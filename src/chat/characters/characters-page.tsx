/** The user's characters, and templates from which more are made. */
import { AddCircleOutline } from 'antd-mobile-icons'
import { useEffect } from 'react'
import { provided } from '../../base'
import type { Room } from '../../local'
import { Ability, LanguageText, type RoomGallery } from '../../servers'
import {
  EmptyView,
  FailedView,
  feel,
  GlobalAlert,
  LoadedView,
  navigator,
  Page,
  PageAction,
  Pulled,
  showErrorMessageEnhanced,
  text,
  useBusy,
} from '../../ui'
import {
  GalleryRoomCopyEvent,
  outcomeOf,
  RoomBloc,
  type RoomCreateError,
  RoomDeleteEvent,
  type RoomOperationResult,
  type RoomState,
} from '../engine'
import { ChatGround } from '../pages/chat-ground'
import { UnreadableRoom } from '../pages/unreadable-room'
import { CharacterBox, CharacterBoxItem } from './character-box'
import styles from './characters.module.css'
import { useRooms } from './use-rooms'

export function CharactersPage() {
  const { list, load } = useRooms()
  const busy = useBusy()
  useEffect(() => {
    if (list?.error !== undefined && list.rooms.length + list.suggests.length > 0)
      showErrorMessageEnhanced(list.error)
  }, [list])
  const create = async () => {
    await navigator.push('/create-room')
    await load()
  }
  const copy = ({ id }: RoomGallery) => {
    feel()
    void busy.run(
      async () => {
        const outcome = await outcomeOf(new GalleryRoomCopyEvent([id]), isCopied)
        if (outcome?.kind === 'roomCreateError') throw outcome.error
        if (!outcome?.redirect) return
        await navigator.push(outcome.redirect)
        await load(true)
      },
      { onFailure: showErrorMessageEnhanced },
    )
  }
  const remove = ({ id }: Room) => {
    const removed = () => provided(RoomBloc).add(new RoomDeleteEvent(id ?? 0))
    void busy.run(removed, { cover: text('processing-wait') })
  }
  return (
    <Page
      title={text('home_title')}
      actions={
        <PageAction label={text('create-room')} onPress={() => void create()}>
          <AddCircleOutline />
        </PageAction>
      }
      header={<GlobalAlert pageId="rooms" />}
    >
      <ChatGround>
        <Pulled onRefresh={() => load(true)} hasFailed={list?.error !== undefined}>
          <LoadedView data={list} failure={undefined} onRetry={load}>
            {({ rooms, suggests, error }) =>
              rooms.length + suggests.length === 0 ? (
                error === undefined ? (
                  <NoCharacters onRetry={() => load(true)} />
                ) : (
                  <UnreadableRoom error={error} onRetry={() => void load(true)} />
                )
              ) : (
                <div className={styles.list}>
                  {rooms.length > 0 && <h2 className={styles.heading}>{text('my-characters')}</h2>}
                  {rooms.map(room => (
                    <CharacterBox key={room.id} room={room} onDelete={() => remove(room)} onReturn={load} />
                  ))}
                  {suggests.length > 0 && <h2 className={styles.heading}>{text('robot-recommand')}</h2>}
                  {suggests.map(template => (
                    <CharacterBoxItem key={template.id} {...template} onTap={() => copy(template)} />
                  ))}
                </div>
              )
            }
          </LoadedView>
        </Pulled>
      </ChatGround>
    </Page>
  )
}

/** Templates are for signed-in users; others are told so. */
const NoCharacters = ({ onRetry }: { readonly onRetry: () => unknown }) =>
  Ability.isUserLogon() ? (
    <EmptyView>暂无数据</EmptyView>
  ) : (
    <FailedView error={new LanguageText('sign-in-required', 'sign-in')} onRetry={onRetry} />
  )

const isCopied = (state: RoomState): state is RoomOperationResult | RoomCreateError =>
  state.kind === 'roomOperationResult' || state.kind === 'roomCreateError'
