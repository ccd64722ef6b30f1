/** The list of the models that draw, each with a tag that names its vendor. */
import { openListSelectDialog, type SelectorItem, Tag } from '../../ui'
import styles from './order.module.css'

export const modelTypeTagColors: Readonly<Record<string, string>> = {
  openai: '#2196F3',
  deepai: '#4CAF50',
  stabilityai: '#9C27B0',
  leapai: '#FF9800',
  fromston: '#448AFF',
  getimgai: '#FF4081',
}

export interface DrawingModel {
  readonly id: string
  readonly name: string
  readonly vendor: string | null
}

/** Lets the user choose a model, or leave the choice to the server: then nothing is chosen. */
export function chooseModel<M extends DrawingModel>(options: {
  readonly models: readonly M[]
  readonly chosen: M | undefined
  /** What the server's choice is called. */
  readonly automatic: string
  readonly onChosen: (model: M | undefined) => void
}): void {
  const { models, chosen, automatic, onChosen } = options
  const items: SelectorItem<string>[] = [
    { title: automatic, value: '' },
    ...models.map(({ id, name, vendor }) => ({
      title: <ModelName name={name} vendor={vendor} />,
      value: id,
      search: (keyword: string) => [name, vendor ?? ''].some(word => contains(word, keyword)),
    })),
  ]
  void openListSelectDialog(
    items,
    ({ value }) => {
      onChosen(models.find(({ id }) => id === value))
      return true
    },
    { heightFactor: 0.8, enableSearch: true, value: chosen?.id ?? '' },
  )
}

const contains = (word: string, keyword: string): boolean =>
  word.toLowerCase().includes(keyword.toLowerCase())

function ModelName({ name, vendor }: Omit<DrawingModel, 'id'>) {
  return (
    <span className={styles.model}>
      {vendor && (
        <span className={styles.vendor}>
          <Tag text={vendor} fontSize={9} backgroundColor={modelTypeTagColors[vendor]} />
        </span>
      )}
      {name}
    </span>
  )
}
