/** The door of the Da Liu Ren chart view. */
import { comingView } from '../frame'

export const LiurenWidget = comingView('大六壬', 'liuren')
