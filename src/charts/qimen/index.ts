/** The door of the Qi Men Dun Jia chart view. */
import { comingView } from '../frame'

export const QiMenWidget = comingView('奇门遁甲', 'qimen')
