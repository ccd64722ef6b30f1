export { Blob } from './blob'
export type { DatabaseMode, DatabaseOpenOptions, KestrumDatabase } from './database'
export { DatabaseException, InvalidArgumentError, StateError } from './errors'
export { DatabaseFactoryIo, databaseFactoryIo } from './factory'
export { Filter } from './filter'
export { Finder, SortOrder } from './finder'
export { SnapshotStream } from './live-query'
export type { RecordKey, RecordSnapshot } from './record'
export {
  intMapStoreFactory,
  type KestrumQueryRef,
  mainStoreRef,
  RecordRef,
  StoreFactory,
  StoreRef,
} from './refs'
export { Timestamp } from './timestamp'
export type { DatabaseClient, KestrumTransaction } from './transaction'
export type { KestrumMap } from './values'
