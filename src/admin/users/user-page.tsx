/** One user: the account, the credits, and a way to grant more of them. */
import { GiftOutline } from 'antd-mobile-icons'
import { type AdminUser, AiApi, endOf, type QuotaDetail, type QuotaResp } from '../../servers'
import { ColumnBlock, Credit, PageAction, RefreshedView, TextItem, text, useLoaded } from '../../ui'
import styles from '../console.module.css'
import { ConsolePage } from '../console-page'
import { formatInstant } from '../format'
import { openGrantDialog } from './grant-dialog'
import { IdentityTags, UserAvatar } from './user-parts'

export function AdminUserPage({ id }: { readonly id: number }) {
  const user = useLoaded(() => AiApi.adminUser(id), [id])
  const quota = useLoaded(() => AiApi.adminUserQuota(id), [id])
  const refresh = async () => {
    await Promise.all([user.reload(), quota.reload()])
  }
  return (
    <ConsolePage
      actions={
        <PageAction label="增加积分" onPress={() => void openGrantDialog(id, quota.reload)}>
          <GiftOutline />
        </PageAction>
      }
    >
      <RefreshedView loaded={{ ...user, reload: refresh }}>{data => <Account user={data} />}</RefreshedView>
      {/* What keeps the account away keeps its credits away, too: it is said once. */}
      {(user.data !== undefined || user.failure === undefined) && (
        <RefreshedView loaded={{ ...quota, reload: refresh }}>
          {data => <Credits quota={data} />}
        </RefreshedView>
      )}
    </ConsolePage>
  )
}

function Account({ user }: { readonly user: AdminUser }) {
  const rows: readonly (readonly [title: string, value: string | null | undefined | false])[] = [
    ['Type', user.userType || '-'],
    ['Photo', user.phone],
    ['Email', user.email],
    ['Nickname', user.realname],
    ['Inviter ID', (user.inviteBy ?? 0) > 0 && String(user.inviteBy)],
    ['Creation time', user.createdAt !== null && formatInstant(user.createdAt, 'yyyy-MM-dd HH:mm:ss.SSS')],
    ['Status', user.status || '-'],
  ]
  return (
    <ColumnBlock childSpacing={10} insets="15px">
      {[
        <div key="id" className={styles.userHead}>
          <div>
            <b>ID</b> {user.id}
            <IdentityTags user={user} />
          </div>
          <UserAvatar user={user} borderRadius="8px" />
        </div>,
        ...rows.flatMap(([title, value]) =>
          value ? [<TextItem key={title} title={title} text={value} />] : [],
        ),
      ]}
    </ColumnBlock>
  )
}

const Credits = ({ quota }: { readonly quota: QuotaResp }) => (
  <ColumnBlock childSpacing={10} insets="15px">
    {[
      <TextItem key="rest" title="Remaining credits" text={String(quota.total)} />,
      <section key="batches">
        <h2 className={styles.heading}>Recharge History</h2>
        {quota.details.length === 0
          ? 'No recharge record'
          : quota.details.map(batch => <Batch key={batch.id} batch={batch} />)}
      </section>,
    ]}
  </ColumnBlock>
)

function Batch({ batch }: { readonly batch: QuotaDetail }) {
  const mark = endOf(batch)
  return (
    <div className={styles.batch}>
      <span>
        <span className={styles.batchNote}>{batch.note || 'Buy'}</span>
        <small>{formatInstant(batch.createdAt, 'yyyy/MM/dd HH:mm')}</small>
      </span>
      <span className={styles.batchAmount}>
        <Credit count={batch.quota} plusPrefix unit=" 积分" fontWeight={500} color="#FFC107" />
        <small>{formatInstant(batch.periodEndAt, 'yyyy/MM/dd')} expired</small>
      </span>
      {mark && (
        <span className={styles.batchMark} data-mark={mark}>
          {text(mark)}
        </span>
      )}
    </div>
  )
}
