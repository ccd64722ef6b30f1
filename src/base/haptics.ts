/** The phone's vibration, in three strengths. */
import { device } from '../platform'

export const HapticFeedbackHelper = {
  lightImpact: (): Promise<void> => device().haptics.impact('light'),
  mediumImpact: (): Promise<void> => device().haptics.impact('medium'),
  heavyImpact: (): Promise<void> => device().haptics.impact('heavy'),
}
