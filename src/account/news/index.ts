/** The door of what the operator of the AI service publishes. */
export { ArticleScreen } from './article-screen'
export { NotificationScreen } from './notification-screen'
