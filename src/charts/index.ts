/** The door of the charts. */
export { DetailPage, prepareViews } from './detail-page'
