/** The door of the creative island. */
export { ISLAND_SCREENS } from './routes'
