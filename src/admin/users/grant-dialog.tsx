/** Grants credits to a user. The dialog stays until the server has answered, so that nothing is granted twice. */
import { useState } from 'react'
import { logger } from '../../base'
import { AiApi, mayHaveBeenCarriedOut } from '../../servers'
import { digitsOnly, EnhancedTextField, openDialog, showErrorMessage, showSuccessMessage } from '../../ui'
import styles from '../console.module.css'

interface Grant {
  readonly quota: string
  readonly days: string
  readonly note: string
}

const LONGEST_YEARS = 100

/** What keeps a grant from being sent, if anything. */
export function faultOf({ quota, days, note }: Grant): string | undefined {
  if (!(Number(quota) > 0)) return '积分数量必须大于0'
  if (Number(quota) > 2000) return '积分数量不能大于2000'
  // Digits that make no whole number count as 0.
  if (!(Number(days) > 0 && Number.isSafeInteger(Number(days)))) return '过期时间必须大于0'
  if (Number(days) > LONGEST_YEARS * 365) return `过期时间不能大于${LONGEST_YEARS}年`
  return note.trim() === '' ? '备注不能为空' : undefined
}

export function openGrantDialog(userId: number, reload: () => Promise<void>): Promise<unknown> {
  let grant: Grant = { quota: '100', days: '365', note: '' }
  const submit = async () => {
    const fault = faultOf(grant)
    if (fault) {
      showErrorMessage(fault)
      return false
    }
    const { quota, days, note } = grant
    try {
      await AiApi.adminUserQuotaAssign({
        userId,
        quota: Number(quota),
        validPeriod: Number(days) * 24,
        note,
      })
    } catch (error) {
      if (!mayHaveBeenCarriedOut(error)) throw error
      logger.warn('The answer to a grant was lost', error)
      showErrorMessage('未收到服务器的答复，积分可能已经发放。请先核对下方的充值记录。', { duration: 6000 })
      void reload()
      return true
    }
    showSuccessMessage('积分发送成功！')
    void reload()
    return true
  }
  return openDialog(() => <GrantFields initial={grant} onChanged={next => (grant = next)} />, submit, {
    title: '增加积分',
  })
}

function GrantFields(props: { readonly initial: Grant; readonly onChanged: (grant: Grant) => void }) {
  const [grant, setGrant] = useState(props.initial)
  const change = (changes: Partial<Grant>) => {
    const next = { ...grant, ...changes }
    setGrant(next)
    props.onChanged(next)
  }
  const number = (field: 'quota' | 'days', label: string, unit: string) => (
    <EnhancedTextField
      labelText={label}
      labelWidth={60}
      inputMode="numeric"
      inputFormatter={digitsOnly}
      withBackground
      value={grant[field]}
      onChanged={digits => change({ [field]: digits })}
      suffixIcon={unit}
    />
  )
  return (
    <div className={styles.grant}>
      {number('quota', '数量', '积分')}
      {number('days', '过期', '天')}
      <EnhancedTextField
        labelText="备注"
        labelWidth={60}
        hintText="选填"
        maxLines={1}
        withBackground
        value={grant.note}
        onChanged={note => change({ note })}
      />
    </div>
  )
}
