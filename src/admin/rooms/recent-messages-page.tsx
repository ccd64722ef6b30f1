/** What all users have written and been answered lately. */
import { TeamOutline, UserOutline } from 'antd-mobile-icons'
import { AiApi, type MessageInServer } from '../../servers'
import { linkTo, navigator, text } from '../../ui'
import styles from '../console.module.css'
import { ConsolePage } from '../console-page'
import { EntryCard } from '../entry-card'
import { formatInstant } from '../format'
import { SearchablePages } from '../searchable-pages'

export const AdminRecentlyMessagesPage = () => (
  <ConsolePage>
    <SearchablePages load={AiApi.adminRecentlyMessages}>
      {message => <MessageCard key={message.id} message={message} />}
    </SearchablePages>
  </ConsolePage>
)

function MessageCard({ message }: { readonly message: MessageInServer }) {
  const { userId, roomId } = message
  const room = linkTo('/admin/users/:id/rooms/:room_id/messages', { userId, roomId, roomType: 1 })
  return (
    <EntryCard
      onTap={() => void navigator.push(room)}
      topCorner={`@ ${userId}`}
      startAction={{
        title: text('character'),
        icon: <TeamOutline />,
        color: 'primary',
        onTap: () => void navigator.push(linkTo('/admin/users/:id/rooms', { userId })),
      }}
      action={{
        title: 'User',
        icon: <UserOutline />,
        color: 'success',
        onTap: () => void navigator.push(linkTo('/admin/users/:id', { id: userId })),
      }}
    >
      <span className={styles.message}>{message.message}</span>
      <span className={styles.messageFoot}>
        <span>{message.model}</span>
        <span>{formatInstant(message.createdAt, 'MM/dd HH:mm')}</span>
      </span>
    </EntryCard>
  )
}
