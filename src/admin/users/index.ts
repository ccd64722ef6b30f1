export { AdminUserPage } from './user-page'
export { AdminUsersPage } from './users-page'
