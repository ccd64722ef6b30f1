/** Pictures: shown, opened in full, compared, saved and shared. */
export { openImageWorkflowActionDialog } from './actions'
export { BrokenPicture, CachedNetworkImageEnhanced, type CachedNetworkImageProps } from './picture'
export {
  GalleryItemShareScreen,
  type ImagePreviewOptions,
  ImageProviderPreviewer,
  NetworkImagePreviewer,
  type NetworkImagePreviewerProps,
  StoredPicturePreviewer,
} from './preview'
export { SharePage, type SharePageProps } from './share-page'
export { type ShareOptions, shareTo } from './share-to'
