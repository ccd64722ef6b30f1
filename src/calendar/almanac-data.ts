/** The long texts of the almanac: a chunk of its own, loaded by `loadAlmanac`. */
export { COMMEMORATION_DAYS } from './commemoration-days'
export { ACTIVITIES, ACTIVITY_NAMES } from './generated/activities'
export { HOLIDAY_RECORDS } from './generated/holidays'
