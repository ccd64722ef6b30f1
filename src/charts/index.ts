/** The door of the charts. */
export { DetailPage } from './detail-page'
