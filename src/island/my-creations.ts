/** Where everything that the user has ordered is found. */
import { linkTo } from '../ui'

export const DRAWING_MODE = 'image-draw'

export const MY_CREATIONS = linkTo('/creative-island/history', { mode: DRAWING_MODE })
