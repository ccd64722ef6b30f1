/** The door of the charts. */
export { DetailPage, prepareChart } from './detail-page'
