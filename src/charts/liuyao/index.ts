/** The door of the Liu Yao chart view. */
import { comingView } from '../frame'

export const LiuYaoWidget = comingView('六爻排盘', 'liuyao')
