/** Pictures: shown, opened in full, compared, saved and shared. */
export { openImageWorkflowActionDialog } from './actions'
export { GalleryItemShareScreen } from './gallery-share'
export { BrokenPicture, CachedNetworkImageEnhanced, type CachedNetworkImageProps } from './picture'
export { pictureFile } from './picture-files'
export {
  type ImagePreviewOptions,
  ImageProviderPreviewer,
  NetworkImagePreviewer,
  type NetworkImagePreviewerProps,
  openImagePreviewDialog,
  StoredPicturePreviewer,
} from './preview'
export { SharePage, type SharePageProps } from './share-page'
export { type ShareOptions, shareTo } from './share-to'
