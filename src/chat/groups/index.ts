/** The screens of group chats. */
export { GroupChatPage } from './group-chat-page'
export { GroupCreatePage, GroupEditPage } from './group-forms'
