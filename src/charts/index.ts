/** The door of the charts. */
export { prepareViews } from './detail-page'
export { CHART_SCREENS } from './routes'
