/** How the console shows a user. */
import { type AdminUser, displayName } from '../../servers'
import { NamedAvatar } from '../../ui'
import { Tags } from '../entry-card'

export const UserAvatar = (props: { readonly user: AdminUser; readonly borderRadius?: string }) => (
  <NamedAvatar
    url={props.user.avatar}
    name={displayName(props.user)}
    size={70}
    borderRadius={props.borderRadius ?? '8px 0 0 8px'}
  />
)

/** With what the user can sign in. */
export function IdentityTags({ user }: { readonly user: AdminUser }) {
  const identities = { Email: user.email, Phone: user.phone, WeChat: user.unionId, Apple: user.appleUid }
  return <Tags tags={Object.entries(identities).flatMap(([name, identity]) => (identity ? [name] : []))} />
}
