/** The credits used: by day, and each use of one day. */
import { ExclamationCircleOutline } from 'antd-mobile-icons'
import { AiApi, type QuotaUsageInDay } from '../../servers'
import {
  ContentPage,
  LoadedView,
  linkTo,
  MessageBox,
  navigator,
  type PathParameters,
  text,
  useLoaded,
} from '../../ui'
import styles from './credits.module.css'

/** Stands in the place of a day's credits until they have been counted. */
const UNBILLED = -1

export function QuotaUsageStatisticsScreen() {
  const { data, failure, reload } = useLoaded(async () => {
    const days = await AiApi.quotaUsedStatistics()
    return days.filter(({ used }) => used >= 1 || used === UNBILLED)
  })
  return (
    <ContentPage>
      <div className={styles.notice}>
        <MessageBox type="info" message={text('credit-usage-tips')} />
      </div>
      <LoadedView
        data={data}
        failure={failure}
        onRetry={reload}
        empty={<NoRecords message="No records yet" />}
      >
        {days => (
          <ul className={styles.list}>
            {days.map(day => (
              <Day key={day.date} day={day} />
            ))}
          </ul>
        )}
      </LoadedView>
    </ContentPage>
  )
}

function Day({ day: { date, used } }: { readonly day: QuotaUsageInDay }) {
  return (
    <li>
      <button
        type="button"
        className={styles.card}
        onClick={() => void navigator.push(linkTo('/quota-usage-daily-details', { date }))}
      >
        <b>{date}</b>
        <span>{used === UNBILLED ? text('unbilled') : `-${text('credit-unit')}${used} 积分`}</span>
      </button>
    </li>
  )
}

export function QuotaUsageDetailScreen({ date }: PathParameters<'/quota-usage-daily-details'>) {
  const { data, failure, reload } = useLoaded(async () => {
    const uses = await AiApi.quotaUsedDetails(date)
    return uses.filter(({ used }) => used >= 1)
  }, [date])
  return (
    <ContentPage title={date}>
      <LoadedView data={data} failure={failure} onRetry={reload} empty={<NoRecords message="暂无使用记录" />}>
        {uses => (
          <ul className={styles.list}>
            {uses.map(({ createdAt, type, used }, index) => (
              <li key={index} className={styles.card}>
                <b className={styles.moment}>{createdAt}</b>
                <span className={styles.use}>
                  使用 {type} 消耗 {used} 个积分
                </span>
              </li>
            ))}
          </ul>
        )}
      </LoadedView>
    </ContentPage>
  )
}

const NoRecords = ({ message }: { readonly message: string }) => (
  <>
    <ExclamationCircleOutline fontSize={50} />
    {message}
  </>
)
