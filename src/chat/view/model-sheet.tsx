/** The sheet in which a model is chosen, and the button that stops an answer. */
import type { Model } from '../../servers'
import { feel, LineIcon, LoadedView, ModelItem, openModalBottomSheet, useLoaded } from '../../ui'
import type { LoadModels } from '../types'
import { STOP_ICON } from './icons'
import styles from './model-sheet.module.css'

export interface SelectModelOptions {
  readonly loadModels: LoadModels
  /** The id of the model chosen so far. */
  readonly currentModelId?: string | undefined
  /** Models that are offered although they are out of use. */
  readonly reservedModels?: readonly string[]
}

export function openSelectModelDialog(
  onSelected: (model: Model) => void,
  options: SelectModelOptions,
): Promise<void> {
  return openModalBottomSheet<void>(
    close => (
      <ModelList
        {...options}
        onSelected={model => {
          close()
          onSelected(model)
        }}
      />
    ),
    { heightFactor: 0.4 },
  )
}

function ModelList(props: SelectModelOptions & { readonly onSelected: (model: Model) => void }) {
  const { loadModels, reservedModels = [] } = props
  const { data, failure, reload } = useLoaded(async () => {
    const models = await loadModels({ cache: true })
    // The next opening finds what has changed meanwhile. A failure leaves things as they are.
    loadModels({ cache: false }).catch(() => undefined)
    return models
  })
  return (
    <LoadedView data={data} failure={failure} onRetry={reload}>
      {models => (
        <ModelItem
          models={models.filter(({ id, disabled }) => !disabled || reservedModels.includes(id))}
          currentModelId={props.currentModelId}
          onSelected={props.onSelected}
        />
      )}
    </LoadedView>
  )
}

/** Lets the user choose the model of the next questions. */
export function switchModel(
  loadModels: LoadModels,
  current: Model | undefined,
  onSelected: (model: Model) => void,
): Promise<void> {
  feel()
  return openSelectModelDialog(onSelected, { loadModels, currentModelId: current?.id })
}

export function StopButton({ label, onPressed }: { readonly label: string; readonly onPressed: () => void }) {
  return (
    <button type="button" className={styles.stop} onClick={onPressed}>
      <LineIcon path={STOP_ICON} size={13} />
      {label}
    </button>
  )
}
