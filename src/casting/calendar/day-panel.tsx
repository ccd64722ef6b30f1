/** The almanac of the selected day, below the calendar. */
import { memo } from 'react'
import { MyTheme } from '../../ui'
import type { AlmanacBody, CalendarEvent, DateBody, PentadBody, TermBody } from './day-events'
import styles from './day-panel.module.css'

/**
 * The memo helps only as long as events is the same array; the calendar keeps it until the minute,
 * the selected day or the pentads change. Turning pages can still redraw the panel through month,
 * which appears once the selected day is out of view.
 */
export const DayPanel = memo(function DayPanel(props: {
  readonly events: readonly CalendarEvent[]
  /** The month of the day, where the calendar above shows another one. */
  readonly month: string | undefined
}) {
  // The index in the key keeps entries apart even if two should bear the same title.
  return props.events.map((event, i) => (
    <section key={`${i}${event.title}`} className={styles.card} aria-label={event.title}>
      {event.body ? (
        <Body body={event.body} month={props.month} />
      ) : (
        <p className={styles.festival}>{event.title}</p>
      )}
    </section>
  ))
})

function Body(props: {
  readonly body: NonNullable<CalendarEvent['body']>
  readonly month: string | undefined
}) {
  // The body stays one value here, because checking body.kind narrows it to the shape whose fields
  // each card takes.
  const { body } = props
  switch (body.kind) {
    case 'date':
      return <DateCard {...body} month={props.month} />
    case 'almanac':
      return <AlmanacCard {...body} />
    case 'term':
      return <TextCard name={body.name} text={body.text} />
    case 'pentad':
      // The heading is fixed, and the pentad's own name becomes the first line of the text, with
      // the meaning after the line break.
      return <TextCard name="物候" text={`${body.name}\n${body.meaning}`} />
  }
}

/**
 * The month is no part of the day's facts but comes in from the panel; when undefined, only the
 * day's number is shown. The pillars use their labels as keys, which differ from one another.
 */
function DateCard(date: DateBody & { readonly month: string | undefined }) {
  return (
    <div className={styles.date}>
      <div className={styles.facts}>
        <div className={styles.day}>
          <b>
            {date.month && <small>{date.month}</small>}
            {date.dayOfMonth}
          </b>
          <span>{date.weekday}</span>
          <span>{date.lunarDate}</span>
        </div>
        <hr />
        <div className={styles.pillars}>
          {date.pillars.map(([label, stem, branch]) => (
            <div key={label}>
              <span className={styles.label}>{label}</span>
              <span style={{ color: MyTheme.getGanColor(stem) }}>{stem}</span>
              <span style={{ color: MyTheme.getZhiColor(branch) }}>{branch}</span>
            </div>
          ))}
        </div>
        <hr />
        <div className={styles.terms}>
          <span className={styles.label}>节气</span>
          {date.terms.map(term => (
            <span key={term}>{term}</span>
          ))}
        </div>
      </div>
      <p className={styles.activities}>
        <b>宜：</b>
        {date.suitable}
      </p>
      <p className={styles.activities} data-avoided>
        <b>忌：</b>
        {date.avoided}
      </p>
    </div>
  )
}

/**
 * A row is keyed by the label of its first pair, so no row may be empty and no two may begin with
 * the same label. The row for the earth period appears only when there is one.
 */
function AlmanacCard({ rows, earthPeriod, taboos }: AlmanacBody) {
  return (
    <div className={styles.almanac}>
      {rows.map(row => (
        <div key={row[0]![0]} className={styles.row}>
          {row.map(([label, value]) => (
            <span key={label}>
              <span className={styles.label}>{label} </span>
              {value}
            </span>
          ))}
        </div>
      ))}
      {earthPeriod && (
        <div className={styles.row}>
          <span>
            <span className={styles.label}>土王用事日{'  '}</span>
            {earthPeriod}
          </span>
        </div>
      )}
      <div className={styles.row}>
        <span>
          <span className={styles.label}>彭祖百忌</span>
          <br />
          {taboos}
        </span>
      </div>
    </div>
  )
}

/**
 * Only name and text are read, so a term's body fits as it is, while a pentad has to bring a text
 * put together beforehand.
 */
function TextCard({ name, text }: TermBody | (Pick<PentadBody, 'name'> & { readonly text: string })) {
  return (
    <div className={styles.text}>
      <b>{name}</b>
      <p>{text}</p>
    </div>
  )
}
