/** The door of the Zi Wei Dou Shu chart view. */
import { comingView } from '../frame'

export const ZIWEIWidget = comingView('紫微斗数', 'ziwei', [
  'name',
  'Title',
  'PaipanAnswer',
  'PaipanFeedback',
])
