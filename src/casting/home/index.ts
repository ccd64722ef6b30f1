/** The door of the casting home. */
export { PageContainer } from './page-container'
