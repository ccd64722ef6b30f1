/** The door of casting. */
export { PageContainer } from './home'
