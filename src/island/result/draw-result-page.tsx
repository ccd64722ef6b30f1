/** Waits for one order, and shows what became of it. The wait belongs to the page and ends with it. */
import { ClockCircleOutline } from 'antd-mobile-icons'
import { useEffect, useState } from 'react'
import { type JsonRecord, SECOND } from '../../base'
import { type AsyncTaskResp, endedTask, type IslandResult } from '../../servers'
import {
  EnhancedButton,
  errorText,
  feel,
  navigator,
  openConfirmDialog,
  Page,
  text,
  useBackGuard,
} from '../../ui'
import { MY_CREATIONS } from '../my-creations'
import { CreativeIslandContentPreview } from './content-preview'
import { CountDownProgressBar } from './count-down'
import { FailedCreation } from './failed-creation'
import styles from './result.module.css'

const PATIENCE = { firstWait: 10 * SECOND, pause: 3 * SECOND, mostReads: 61 }

type Outcome =
  | { readonly kind: 'done'; readonly result: IslandResult }
  /** The server said so. */
  | { readonly kind: 'failed'; readonly reason: string }
  /** It may still be drawing. */
  | { readonly kind: 'unknown'; readonly reason: string }

export interface DrawResultPageProps {
  readonly taskId: string
  /** What was ordered. */
  readonly fields: JsonRecord
  /** How long such an order usually takes. */
  readonly waitSeconds: number
}

export function DrawResultPage({ taskId, fields, waitSeconds }: DrawResultPageProps) {
  const outcome = useOutcome(taskId, fields)
  useBackGuard(() => openConfirmDialog(text('generate-exit-confirm')), outcome === undefined)
  return (
    <Page title={text('generate-result')} withCross>
      <div className={styles.page}>
        {outcome ? <OutcomeView outcome={outcome} /> : <Waiting seconds={waitSeconds} />}
      </div>
    </Page>
  )
}

function useOutcome(taskId: string, fields: JsonRecord): Outcome | undefined {
  const [outcome, setOutcome] = useState<Outcome>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the fields belong to the task
  useEffect(() => {
    const page = new AbortController()
    const end = (outcome: Outcome) => {
      if (page.signal.aborted) return
      feel()
      setOutcome(outcome)
    }
    endedTask(taskId, PATIENCE, page.signal).then(
      task => end(outcomeOf(task, fields)),
      error => end({ kind: 'unknown', reason: errorText(error) }),
    )
    return () => page.abort()
  }, [taskId])
  return outcome
}

export function outcomeOf(task: AsyncTaskResp | undefined, fields: JsonRecord): Outcome {
  if (!task) return { kind: 'unknown', reason: text('generate-timeout') }
  if (task.status === 'failed') return { kind: 'failed', reason: (task.errors ?? []).join(';') }
  const { resources, originImage, width, height } = task
  const known = {
    ...(originImage && { image: originImage }),
    ...(width && { width }),
    ...(height && { height }),
  }
  return { kind: 'done', result: { resources: resources ?? [], arguments: { ...fields, ...known } } }
}

function Waiting({ seconds }: { readonly seconds: number }) {
  return (
    <div className={styles.state}>
      <CountDownProgressBar seconds={seconds} />
      <div>正在打造神奇...</div>
      <div className={styles.small}>如队列太长，将会有数分钟等待时间</div>
    </div>
  )
}

function OutcomeView({ outcome }: { readonly outcome: Outcome }) {
  if (outcome.kind === 'done') return <CreativeIslandContentPreview result={outcome.result} />
  if (outcome.kind === 'failed') return <FailedCreation reason={outcome.reason} />
  return (
    <div className={styles.state}>
      <ClockCircleOutline fontSize={50} />
      <div>{outcome.reason}</div>
      <div className={styles.small}>创作可能仍在进行，完成后可在「我的创作」中查看</div>
      <EnhancedButton title="我的创作" width={160} onPressed={() => void navigator.push(MY_CREATIONS)} />
    </div>
  )
}
