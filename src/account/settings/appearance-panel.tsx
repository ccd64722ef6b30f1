/** The look: palette, background pictures, font and font size. Each choice shows at once. */
import type { CSSProperties, ReactNode } from 'react'
import { preferences } from '../../local'
import {
  type BackgroundManager,
  FONT_SIZE_OFFSETS,
  FONT_STACKS,
  MyTheme,
  openModalBottomSheet,
  useBackgrounds,
  useTheme,
} from '../../ui'
import styles from './appearance-panel.module.css'

const PALETTE_NAMES = ['淡白', '黑金', '护眼色']
const FONT_NAMES = ['系统', '文楷', '简楷', '仿宋']
const FONT_SIZE_NAMES = ['正常', '大', '小']

export function AppearancePanel() {
  const theme = useTheme()
  const backgrounds = useBackgrounds()
  const chooseFont = (key: 'fontTypeId' | 'fontSizeIndex', index: number) => {
    preferences().set(key, index)
    MyTheme.instance.reloadFontStyle()
  }
  return (
    <div className={styles.panel}>
      <Group title="主题色">
        {PALETTE_NAMES.map((name, index) => {
          const { pageBackgroundColor: background, textColor: color } = theme.palettes[index]!
          return (
            <Choice
              key={name}
              isChosen={theme.themeIndex === index}
              style={{ background, color }}
              onChosen={() => theme.changeTheme(index)}
            >
              {name}
            </Choice>
          )
        })}
      </Group>
      <Group title="背景图">
        <Background title="亮色背景" backgrounds={backgrounds} forDark={false} />
        <Background title="暗色背景" backgrounds={backgrounds} forDark />
      </Group>
      <Group title="字体">
        {FONT_NAMES.map((name, index) => (
          <Choice
            key={name}
            isChosen={theme.fontFamilyIndex === index}
            style={{ fontFamily: FONT_STACKS[index] }}
            onChosen={() => chooseFont('fontTypeId', index)}
          >
            {name}
          </Choice>
        ))}
      </Group>
      <Group title="字体大小">
        {FONT_SIZE_NAMES.map((name, index) => (
          <Choice
            key={name}
            isChosen={theme.fontSizeOffset === FONT_SIZE_OFFSETS[index]}
            onChosen={() => chooseFont('fontSizeIndex', index)}
          >
            {name}
          </Choice>
        ))}
      </Group>
    </div>
  )
}

function Group({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section role="group" aria-label={title}>
      <h3 className={styles.title}>{title}</h3>
      <div className={styles.choices}>{children}</div>
    </section>
  )
}

function Choice(props: {
  readonly isChosen: boolean
  readonly onChosen: () => void
  readonly style?: CSSProperties
  readonly children: ReactNode
}) {
  return (
    <button
      type="button"
      className={styles.choice}
      style={props.style}
      aria-pressed={props.isChosen}
      data-swatch={props.style?.background !== undefined || undefined}
      onClick={props.onChosen}
    >
      {props.children}
    </button>
  )
}

interface BackgroundProps {
  readonly backgrounds: BackgroundManager
  readonly forDark: boolean
}

function Background({ title, backgrounds, forDark }: BackgroundProps & { readonly title: string }) {
  const choose = () => {
    void openModalBottomSheet<void>(
      close => <BackgroundPicker backgrounds={backgrounds} forDark={forDark} close={close} />,
      { title, heightFactor: 0.75, background: 'var(--card-solid)', disableEvent: true },
    )
  }
  return (
    <button type="button" className={styles.background} onClick={choose}>
      {title}
      <Picture path={backgrounds.chosen(forDark)} />
    </button>
  )
}

function BackgroundPicker(props: BackgroundProps & { readonly close: () => void }) {
  const { backgrounds, forDark, close } = props
  const pictures = forDark ? backgrounds.darkPictures : backgrounds.lightPictures
  const choose = (path: string | undefined) => {
    void backgrounds.setBackground(path, forDark)
    close()
  }
  return (
    <div className={styles.pictures}>
      {[undefined, ...pictures].map(path => (
        <button
          key={path ?? ''}
          type="button"
          aria-label={path === undefined ? undefined : `背景图 ${pictures.indexOf(path) + 1}`}
          aria-pressed={backgrounds.chosen(forDark) === path}
          onClick={() => choose(path)}
        >
          <Picture path={path} />
        </button>
      ))}
    </div>
  )
}

function Picture({ path }: { readonly path: string | undefined }) {
  return path === undefined ? (
    <span className={styles.picture}>无背景</span>
  ) : (
    <img className={styles.picture} src={path} alt="" />
  )
}
