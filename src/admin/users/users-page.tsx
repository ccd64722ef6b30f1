/** The accounts of the AI server. */
import { TeamOutline } from 'antd-mobile-icons'
import { humanTime } from '../../base'
import { type AdminUser, AiApi, displayName } from '../../servers'
import { linkTo, navigator, text } from '../../ui'
import styles from '../console.module.css'
import { ConsolePage } from '../console-page'
import { EntryCard } from '../entry-card'
import { SearchablePages } from '../searchable-pages'
import { IdentityTags, UserAvatar } from './user-parts'

export const AdminUsersPage = () => (
  <ConsolePage>
    <SearchablePages load={AiApi.adminUsers}>
      {user => <UserCard key={user.id} user={user} />}
    </SearchablePages>
  </ConsolePage>
)

const UserCard = ({ user }: { readonly user: AdminUser }) => (
  <EntryCard
    onTap={() => void navigator.push(linkTo('/admin/users/:id', { id: user.id }))}
    avatar={
      <span className={styles.avatar}>
        <UserAvatar user={user} />
        <span className={styles.band}>#{user.id}</span>
      </span>
    }
    topCorner={user.userType || '-'}
    bottomCorner={humanTime(user.createdAt ?? undefined)}
    action={{
      title: text('character'),
      icon: <TeamOutline />,
      color: 'primary',
      onTap: () => void navigator.push(linkTo('/admin/users/:id/rooms', { userId: user.id })),
    }}
  >
    <span className={styles.name}>{displayName(user)}</span>
    <IdentityTags user={user} />
  </EntryCard>
)
