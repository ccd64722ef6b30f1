/** The user of the AI server: sign-in, account, credits and keys. */
import { field, type RecordOf, RecordReader, recordType } from '../../base'

/** The result of every sign-in. */
const fromAiServer = recordType('SignInResp', {
  id: field.integer('id'),
  userIdStr: field.text('user_id_str'),
  name: field.text('name'),
  email: field.text('email', null),
  phone: field.text('phone', null),
  token: field.text('token'),
  isNewUser: field.truth('is_new_user', false),
  reward: field.integer('reward', 0),
  needBindPhone: field.truth('need_bind_phone', false),
})
/**
 * Derived from the AI server's record alone. An answer of the notes server is brought into this
 * shape in `fromJson` below, so a member added to `fromAiServer` needs a value there too.
 */
export type SignInResp = RecordOf<typeof fromAiServer>

/**
 * Covers just the members that the notes server sends under its own capitalised keys; `fromJson`
 * adds the rest.
 */
const fromNotesServer = recordType('SignInResp', {
  id: field.integer('AiId'),
  userIdStr: field.text('UserId'),
  name: field.text('Username'),
  email: field.text('Email', null),
  token: field.text('Token'),
})

export const SignInResp = {
  /** The notes server answers in a shape of its own, known by its member "Ok". */
  fromJson(source: unknown): SignInResp {
    // The presence of "Ok" decides, not its value. A refusal has it too, which is why
    // `signInWithPassword` passes the answer through `accepted` first.
    if (!new RecordReader(source, 'SignInResp').has('Ok')) return fromAiServer.fromJson(source)
    const answer = fromNotesServer.fromJson(source)
    // These four are not read from this answer and get the same values that `fromAiServer` uses as
    // defaults.
    return { ...answer, phone: null, isNewUser: false, reward: 0, needBindPhone: false }
  },
  toJson: fromAiServer.toJson,
}

export const TrySignInResp = recordType('TrySignInResp', {
  token: field.text('token'),
  exist: field.truth('exist'),
})
export type TrySignInResp = RecordOf<typeof TrySignInResp>

/**
 * Every member but `id` has a default. `UserInfo.fromResJson` relies on this when it builds a user
 * from the number alone.
 */
export const User = recordType('User', {
  id: field.integer('id'),
  name: field.text('name', null),
  email: field.text('email', null),
  phone: field.text('phone', null),
  inviteCode: field.text('invite_code', null),
  avatar: field.text('avatar', null),
  invitedBy: field.integer('invited_by', null),
  /** Of a bound WeChat account. */
  unionId: field.text('union_id', null),
})
export type User = RecordOf<typeof User>

/** Credits granted, used and left. */
export const Quota = recordType('Quota', {
  quota: field.integer('quota'),
  used: field.integer('used'),
  rest: field.integer('rest'),
})
export type Quota = RecordOf<typeof Quota>

/**
 * Each member has a default, so a record can be made from any part of the switches. `enableInvite`
 * is the one switch that is on by default.
 */
export const UserControl = recordType('UserControl', {
  enableInvite: field.truth('enable_invite', true),
  inviteMessage: field.text('invite_message', null),
  userCardBg: field.text('user_card_bg', null),
  inviteCardBg: field.text('invite_card_bg', null),
  inviteCardColor: field.text('invite_card_color', null),
  inviteCardSlogan: field.text('invite_card_slogan', null),
  isSetPwd: field.truth('is_set_pwd', false),
  withLab: field.truth('with_lab', false),
})
export type UserControl = RecordOf<typeof UserControl>

const userInfo = recordType('UserInfo', {
  user: field.record('user', User),
  quota: field.record('quota', Quota),
  control: field.record('control', UserControl),
})
export type UserInfo = RecordOf<typeof userInfo>

/**
 * Keeps the reading and writing of the plain record, which has the AI server's shape, and adds a
 * second way in for the notes server's nested answer.
 */
export const UserInfo = {
  ...userInfo,
  /** From the answer of the notes server, which says nothing about the control switches: they are off. */
  fromResJson(source: unknown): UserInfo {
    const answer = new RecordReader(source, 'UserInfo')
    // The number and the credits lie one level down, under "AIUserInfo"; name, mail address and
    // picture are read from the top level of the same answer.
    const [id, quota] = answer.record('AIUserInfo', (entry, name) => {
      const account = new RecordReader(entry, name)
      const readId = (user: unknown, place: string) => new RecordReader(user, place).integer('id')
      return [account.record('user', readId), account.record('quota', Quota.fromJson)] as const
    })
    const name = answer.text('Username', null)
    const email = answer.text('Email', null)
    const avatar = answer.text('Logo', null)
    // `User.fromJson` fills invite code, inviter and union id with null, and the members after the
    // spread replace its nulls. The order matters: with the spread last, name, email and avatar
    // would be null again. `phone` becomes an empty text here, not null, so a check for a missing
    // number has to cover both.
    return {
      user: { ...User.fromJson({ id }), name, email, avatar, phone: '' },
      quota,
      control: UserControl.fromJson({ enable_invite: false }),
    }
  },
}

/** One package of credits. */
export const QuotaDetail = recordType('QuotaDetail', {
  id: field.integer('id'),
  userId: field.integer('user_id'),
  quota: field.integer('quota'),
  rest: field.integer('rest'),
  periodStartAt: field.instant('period_start_at'),
  periodEndAt: field.instant('period_end_at'),
  expired: field.truth('expired'),
  createdAt: field.readBy(field.instant('created_at'), reader =>
    field.instant(reader.has('created_at') ? 'created_at' : 'period_start_at').read(reader),
  ),
  note: field.text('note', null),
})
export type QuotaDetail = RecordOf<typeof QuotaDetail>

/** Why nothing of these credits can be used any more, if so. */
export function endOf({ rest, expired }: QuotaDetail): 'used_up' | 'expired' | undefined {
  // Being used up goes before being expired: rest 0 with expired true gives 'used_up', rest 5 with
  // expired true gives 'expired', and rest 5 with expired false gives undefined. A negative rest
  // counts as used up.
  if (rest < 1) return 'used_up'
  return expired ? 'expired' : undefined
}

/**
 * `total` is the server's own figure; it is not added up from `details`.
 */
export const QuotaResp = recordType('QuotaResp', {
  total: field.integer('total'),
  details: field.list('details', QuotaDetail),
})
export type QuotaResp = RecordOf<typeof QuotaResp>

export const QuotaUsageInDay = recordType('QuotaUsageInDay', {
  date: field.text('date'),
  used: field.integer('used'),
})
export type QuotaUsageInDay = RecordOf<typeof QuotaUsageInDay>

/**
 * `createdAt` stays the server's text here, unlike the instant in `QuotaDetail`.
 */
export const QuotaUsageDetailInDay = recordType('QuotaUsageDetailInDay', {
  used: field.integer('used'),
  type: field.text('type'),
  createdAt: field.text('created_at'),
})
export type QuotaUsageDetailInDay = RecordOf<typeof QuotaUsageDetailInDay>

/** What a paid action will cost. */
export const QuotaEvaluated = recordType('QuotaEvaluated', {
  cost: field.integer('cost'),
  enough: field.truth('enough', true),
  waitDuration: field.integer('wait_duration', null),
})
/**
 * Without "enough" in the answer the action counts as affordable.
 */
export type QuotaEvaluated = RecordOf<typeof QuotaEvaluated>

export const UserAPIKey = recordType('UserAPIKey', {
  id: field.integer('id'),
  userId: field.integer('user_id', null),
  name: field.text('name'),
  token: field.text('token'),
  status: field.integer('status'),
  validBefore: field.instant('valid_before', null),
  createdAt: field.instant('created_at', null),
})
export type UserAPIKey = RecordOf<typeof UserAPIKey>

/** How often a model may still be used for nothing. */
export const FreeModelCount = recordType('FreeModelCount', {
  model: field.text('model'),
  name: field.readBy(field.text('name'), reader => reader.text('name', null) ?? reader.text('model')),
  leftCount: field.integer('left_count', 0),
  maxCount: field.integer('max_count', 0),
  info: field.text('info', null),
})
/**
 * Missing counts read as 0, so such a model appears to have no free use left. A missing name is
 * replaced by the model's id.
 */
export type FreeModelCount = RecordOf<typeof FreeModelCount>
