/**
 * Screens whose code is loaded when they are first drawn, or ahead of it. React's own `lazy` keeps a screen back for up
 * to 300 ms after its code has come, even when it had come before; these are drawn at once.
 */
import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { logger } from '../../base'
import { errorText } from '../texts/errors'
import { RetryView } from './retry-view'

export interface OnDemand<P> {
  (props: P): ReactNode
  /** Loads the code ahead. */
  readonly prepare: () => void
}

interface Source<P> {
  screen: ComponentType<P> | undefined
  readonly load: () => Promise<void>
}

/** What stands in the place of a screen whose code did not come. */
interface FailureProps {
  readonly error: unknown
  readonly onRetry: () => void
}

const FailedPart = ({ error, onRetry }: FailureProps) => (
  <RetryView error={error} message={errorText(error)} onRetry={onRetry} />
)

/** A screen that is a page of its own names a `Failed` that can be left. */
export function onDemand<P extends object>(
  load: () => Promise<ComponentType<P>>,
  Failed: ComponentType<FailureProps> = FailedPart,
): OnDemand<P> {
  let loading: Promise<void> | undefined
  const source: Source<P> = {
    screen: undefined,
    // Drawn while it is loaded ahead, it stays one and the same screen.
    load: () => {
      loading ??= load().then(
        screen => {
          source.screen = screen
        },
        error => {
          loading = undefined
          throw error
        },
      )
      return loading
    },
  }
  const prepare = () => {
    if (!source.screen) source.load().catch(error => logger.warn('A screen could not be loaded ahead', error))
  }
  return Object.assign((props: P) => <Loading source={source} screenProps={props} Failed={Failed} />, {
    prepare,
  })
}

function Loading<P extends object>(props: {
  readonly source: Source<P>
  readonly screenProps: P
  readonly Failed: ComponentType<FailureProps>
}) {
  const { source, Failed } = props
  const { screen: Screen } = source
  const [failure, setFailure] = useState<unknown>()
  const [, redraw] = useState(0)
  const isWaiting = !Screen && failure === undefined
  useEffect(() => {
    if (isWaiting) source.load().then(() => redraw(count => count + 1), setFailure)
  }, [isWaiting, source])
  if (Screen) return <Screen {...props.screenProps} />
  return isWaiting ? null : <Failed error={failure} onRetry={() => setFailure(undefined)} />
}
