export { AdminModelCreatePage, AdminModelEditPage } from './model-form'
export { AdminModelsPage } from './models-page'
