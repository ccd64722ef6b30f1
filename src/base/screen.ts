/** Sizes that follow the width of the screen, and the phone's vibration. */
import { device } from '../platform'

const DESIGN_WIDTH = 750

let screen: { width: number; textScaleFactor: number } | undefined

export const ScreenUtil = {
  /** Takes the screen's width in CSS pixels; the home page tells it whenever it is drawn. */
  initScreenUtil(width: number, textScaleFactor = 1): void {
    screen = { width, textScaleFactor }
  },
  get scaleWidth(): number {
    if (!screen) throw new Error('ScreenUtil.initScreenUtil has not run yet.')
    return screen.width / DESIGN_WIDTH
  },
  /** Turns a size of the 375 wide design into one for this screen. It waits for a view that is drawn to that design. */
  scaleSize: (size: number): number => size * ScreenUtil.scaleWidth * 2,
}

/** Waits for a control with a touch of its own; all present ones give the same, by `feel` in `ui/`. */
export const HapticFeedbackHelper = {
  lightImpact: (): Promise<void> => device().haptics.impact('light'),
  mediumImpact: (): Promise<void> => device().haptics.impact('medium'),
  heavyImpact: (): Promise<void> => device().haptics.impact('heavy'),
}
