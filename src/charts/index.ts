/** The door of the charts. */
export { prepareChart } from './detail-page'
export { CHART_SCREENS } from './routes'
