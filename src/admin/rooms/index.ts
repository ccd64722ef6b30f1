export { AdminRecentlyMessagesPage } from './recent-messages-page'
export { AdminRoomMessagesPage } from './room-messages-page'
export { AdminRoomsPage } from './rooms-page'
