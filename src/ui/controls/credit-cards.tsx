/** The user's credits on the AI server, and the invitation of friends that brings more of them. */
import { QuestionCircleOutline, RightOutline } from 'antd-mobile-icons'
import { configuration, stringToColor } from '../../base'
import { device } from '../../platform'
import { Ability, AiApi, type UserInfo } from '../../servers'
import { showError } from '../overlays/errors'
import { showSuccessMessage } from '../overlays/toast'
import { navigator } from '../pages/navigator'
import { openExternal } from '../pages/open-link'
import { text } from '../texts'
import { EnhancedButton } from './buttons'
import styles from './credit-cards.module.css'
import { shareTo } from './pictures'

const MILLION = 1_000_000

export interface CreditProps {
  readonly count: number
  /** Of the mark behind a number that was rounded. */
  readonly color?: string
  readonly fontWeight?: number
  readonly fontSize?: number
  readonly plusPrefix?: boolean
  /** Stands behind the number, such as " 积分". */
  readonly unit?: string
  /** From here on, millions are shown. */
  readonly millionThreshold?: number
}

export function Credit(props: CreditProps) {
  const { count, fontSize, unit = '', millionThreshold = MILLION } = props
  return (
    <span className={styles.credit} style={{ fontWeight: props.fontWeight }}>
      <span className={styles.count}>
        {props.plusPrefix && '+ '}
        {formatCount(count, millionThreshold)}
        {unit}
      </span>
      {count >= millionThreshold && (
        <span style={{ color: props.color, fontSize: fontSize === undefined ? 12 : fontSize - 7 }}> +</span>
      )}
    </span>
  )
}

export function formatCount(count: number, millionThreshold = MILLION): string {
  return count < millionThreshold ? String(count) : `${Math.round(count / MILLION)} 百万`
}

/** What is left of the credits, with the ways to their use, an explanation and more of them. */
export function AccountQuotaCard(props: {
  readonly userInfo: UserInfo
  /** Called when the user comes back from the payment page. */
  readonly onPaymentClosed: () => void
}) {
  const { quota } = props.userInfo
  return (
    <div className={styles.quota}>
      <span className={styles.label}>{text('usage')}剩余：</span>
      <button type="button" onClick={() => void navigator.push('/quota-usage-statistics')}>
        <Credit count={quota.quota - quota.used} fontWeight={400} color="var(--text)" />
      </button>
      <span className={styles.purpose}>（Ai问盘）</span>
      <button
        type="button"
        className={styles.help}
        aria-label="积分说明"
        onClick={() => void openExternal(configuration().creditsExplanation)}
      >
        <QuestionCircleOutline />
      </button>
      {Ability.enablePayment() && (
        <button
          type="button"
          className={styles.buy}
          aria-label={text('buy')}
          onClick={() => void buyCredits(props.onPaymentClosed)}
        >
          <RightOutline />
        </button>
      )}
    </div>
  )
}

async function buyCredits(onPaymentClosed: () => void): Promise<void> {
  try {
    if (await device().alipay.isInstalled()) {
      await navigator.push('/payment')
      onPaymentClosed()
      return
    }
    const { aiBuyUrl } = await AiApi.capabilities()
    if (aiBuyUrl === '') showSuccessMessage('暂时不支持此购买！')
    else await openExternal(aiBuyUrl)
  } catch (error) {
    showError(error)
  }
}

export function InviteCard({ userInfo: { user, control } }: { readonly userInfo: UserInfo }) {
  const background = control.inviteCardBg || configuration().invitationBackground
  const invite = () =>
    shareTo(control.inviteMessage ?? `${text('invite-code')} ${user.inviteCode ?? ''}`, {
      title: text('invite-code-share'),
    })
  return (
    <div
      className={styles.invite}
      style={{
        // Until the picture is there, and in the place of one that cannot be had, the card's own ground shows.
        backgroundImage: background && `url("${CSS.escape(background)}"), var(--ground)`,
        color: control.inviteCardColor ? stringToColor(control.inviteCardColor) : '#000000',
      }}
    >
      <div className={styles.offer}>
        <div className={styles.headline}>邀新有礼</div>
        <div className={styles.slogan}>{control.inviteCardSlogan ?? text('invite-slogan')}</div>
      </div>
      <EnhancedButton
        title={text('invite-now')}
        backgroundColor="#E6AD3A"
        textColor="#000000"
        height={35}
        width={80}
        fontSize={14}
        onPressed={() => void invite()}
      />
    </div>
  )
}
