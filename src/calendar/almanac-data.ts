/** The long texts of the almanac: a chunk of its own, loaded by `loadAlmanac`. */
export { ACTIVITIES, ACTIVITY_NAMES } from './activities'
export { COMMEMORATION_DAYS } from './commemoration-days'
export { HOLIDAY_RECORDS } from './generated/holidays'
