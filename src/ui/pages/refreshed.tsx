/** Loads anew when it is pulled down. What is shown stays, and a load that failed says so above it. */
import { PullToRefresh } from 'antd-mobile'
import type { ReactNode } from 'react'
import { FailedView, type Loaded, LoadedView } from './loaded'

/** It lies in the element that scrolls, such as the body of a `Page`. */
export function Pulled(props: {
  readonly onRefresh: () => Promise<unknown>
  /** Whether the last load failed. */
  readonly hasFailed: boolean
  readonly children: ReactNode
}) {
  const texts = {
    pulling: '下拉进行刷新',
    canRelease: '松开进行刷新',
    refreshing: '正在刷新',
    complete: props.hasFailed ? '刷新失败！' : '刷新完成',
  }
  return (
    <PullToRefresh onRefresh={props.onRefresh} renderText={status => texts[status]}>
      {props.children}
    </PullToRefresh>
  )
}

export function RefreshedView<T>(props: {
  readonly loaded: Loaded<T>
  /** Shown in place of an empty list. */
  readonly empty?: ReactNode
  readonly children: (data: T) => ReactNode
}) {
  const { data, failure, reload } = props.loaded
  return (
    <Pulled onRefresh={reload} hasFailed={failure !== undefined}>
      {data !== undefined && failure !== undefined && <FailedView error={failure} onRetry={reload} />}
      <LoadedView data={data} failure={failure} onRetry={reload} empty={props.empty}>
        {props.children}
      </LoadedView>
    </Pulled>
  )
}
