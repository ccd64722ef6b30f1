/** The notices of the AI service's operator; each opens its article. */
import { AiApi } from '../../servers'
import { ContentPage, linkTo, NotifyMessageItem, navigator, PagesView, usePages } from '../../ui'
import styles from './notification-screen.module.css'

export function NotificationScreen() {
  const pages = usePages(({ startId }) => AiApi.notifications(startId), { idOf: ({ id }) => id })
  return (
    <ContentPage>
      <PagesView pages={pages} empty="No data" end="">
        {messages => (
          <div className={styles.list}>
            {messages.map(message => (
              <NotifyMessageItem
                key={message.id}
                message={message}
                onTap={() => void navigator.push(linkTo('/article', { id: message.articleId }))}
              />
            ))}
          </div>
        )}
      </PagesView>
    </ContentPage>
  )
}
