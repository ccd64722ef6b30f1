/** The door of the administrators' console. */
export { ADMIN_SCREENS } from './routes'
