/** The picture behind all pages: one for the light looks and one for the dark, kept in the preferences. */
import { logger } from '../../base'
import { type PreferenceOf, preferences } from '../../local'
import { Changing, useChanging } from './changing'
import { MyTheme } from './theme'

const LIGHT_BACKGROUNDS: readonly string[] = [
  'blue',
  'green',
  'ice-wolf',
  'shanshui',
  'shanshui2',
  'wenzi',
  'white',
  'yuanshan',
  'shizi',
  'zhisan',
  'cuizhu',
  'niupizhi',
  'yueliang',
].map(name => `assets/bg/${name}-light.jpg`)

const DARK_BACKGROUNDS: readonly string[] = ['xingkong', 'xingkong2', 'yueliang'].map(
  name => `assets/bg/${name}-dark.jpg`,
)

const LIGHT_KEY = 'background_image_path_light'
const DARK_KEY = 'background_image_path_dark'
/** Written by earlier versions, which knew one picture only. */
const OLD_KEY = 'background_image_path'

/** Loads a picture to see whether it is there. */
export type PictureLoader = (address: string) => Promise<unknown>

const loadPicture: PictureLoader = address => {
  const picture = new Image()
  picture.src = address
  return picture.decode()
}

export class BackgroundManager extends Changing {
  static readonly instance: BackgroundManager = /* @__PURE__ */ new BackgroundManager()

  readonly lightPictures = LIGHT_BACKGROUNDS
  readonly darkPictures = DARK_BACKGROUNDS
  #light: string | undefined
  #dark: string | undefined
  readonly #load: PictureLoader

  constructor(load: PictureLoader = loadPicture) {
    super()
    this.#load = load
  }

  /** Takes the stored choice. Call it before the first screen. */
  start(): void {
    const stored = (key: PreferenceOf<'text'>) => preferences().getString(key) || undefined
    this.#light = stored(LIGHT_KEY) ?? stored(OLD_KEY)
    this.#dark = stored(DARK_KEY)
    this.changed()
  }

  /** The picture of the present palette; the green one shows the light picture. */
  get currentPicture(): string | undefined {
    return MyTheme.instance.isDark ? this.#dark : this.#light
  }

  /** How opaque cards are, of 255, so that a picture shows through. */
  get bgColorAlpha(): number {
    return this.currentPicture ? 120 : 255
  }

  chosen(forDark: boolean): string | undefined {
    return forDark ? this.#dark : this.#light
  }

  /** Chooses a picture, or none. A picture that cannot be loaded changes nothing. */
  async setBackground(path: string | undefined, forDark: boolean): Promise<void> {
    const chosen = path || undefined
    if (chosen) {
      try {
        await this.#load(chosen)
      } catch (error) {
        logger.error(`BackgroundManager: 设置背景图失败，资源不存在: ${chosen}`, error)
        return
      }
    }
    if (chosen === this.chosen(forDark)) return
    const key = forDark ? DARK_KEY : LIGHT_KEY
    if (forDark) this.#dark = chosen
    else this.#light = chosen
    if (chosen) preferences().set(key, chosen)
    else preferences().remove(key)
    // Else the old choice would be back after the next start.
    if (!chosen && !forDark) preferences().remove(OLD_KEY)
    this.changed()
  }
}

export function useBackgrounds(): BackgroundManager {
  return useChanging(BackgroundManager.instance)
}
