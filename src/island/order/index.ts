/** The forms that order drawings. */
export { ArtisticQRScreen, ArtisticWordArtScreen } from './artistic-text-screens'
export { DrawCreateScreen } from './draw-create-screen'
export { CreateColorizeScreen, CreateUpscaleScreen, CreateVideoScreen } from './image-edit-screen'
