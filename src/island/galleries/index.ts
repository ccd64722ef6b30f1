/** The public gallery and the user's own creations. */
export { GalleryItemScreen } from './gallery-item-screen'
export { GalleryScreen } from './gallery-screen'
export { MyCreationItemPage } from './my-creation-item-page'
export { MyCreationScreen } from './my-creation-screen'
