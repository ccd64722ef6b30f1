/** Rows that show the chosen style and open the grid of all styles. */
import { PictureOutline } from 'antd-mobile-icons'
import type { CreativeIslandArtisticStyle, CreativeIslandImageFilter } from '../../servers'
import { CachedNetworkImageEnhanced, EnhancedInput, openModalBottomSheet, text } from '../../ui'
import styles from './pickers.module.css'

/**
 * Shows the chosen style in a row and opens a sheet with all of them, preceded by an automatic
 * choice. Two exported selectors supply that first entry in the shape of their own data, and a
 * generic component does the rest. The choice is kept by the form, which receives the whole style
 * and passes it back as selected.
 */
interface Style {
  readonly id: number | string
  readonly name: string
  readonly previewImage: string | null
}

interface StyleSelectorProps<S extends Style> {
  readonly title?: string
  readonly styles: readonly S[]
  readonly selected: S | undefined
  /**
   * Also called with the automatic entry, so a form must expect a style that is not in its own
   * list.
   */
  readonly onSelected: (style: S) => void
}

/** The first choice, which leaves the style to the server. */
const AUTOMATIC = { name: '自动', previewImage: '' }

export function ImageStyleSelector(props: StyleSelectorProps<CreativeIslandImageFilter>) {
  return <StyleSelector {...props} automatic={{ ...AUTOMATIC, id: 0, description: null }} />
}

/** Chooses fonts, too. */
export function ArtisticStyleSelector(props: StyleSelectorProps<CreativeIslandArtisticStyle>) {
  return <StyleSelector {...props} automatic={{ ...AUTOMATIC, id: '' }} />
}

/**
 * The automatic entry has to be a complete S, since it is listed, previewed and handed over like
 * the others. It also stands in the row while nothing is selected.
 */
function StyleSelector<S extends Style>(props: StyleSelectorProps<S> & { readonly automatic: S }) {
  const { title = text('style'), selected, automatic } = props
  const open = () =>
    openModalBottomSheet<void>(
      close => (
        <div className={styles.grid}>
          {[automatic, ...props.styles].map(style => (
            <button
              key={style.id}
              type="button"
              className={styles.cell}
              aria-pressed={style.id === selected?.id}
              onClick={() => {
                props.onSelected(style)
                close()
              }}
            >
              <Preview style={style} />
              {style.name}
            </button>
          ))}
        </div>
      ),
      { heightFactor: 0.8 },
    )
  return (
    <EnhancedInput
      title={title}
      value={
        <span className={styles.chosen}>
          <Preview style={selected ?? automatic} />
        </span>
      }
      onTap={() => void open()}
    />
  )
}

/**
 * An address loads its picture, an empty one shows the icon, and null leaves the frame blank.
 */
function Preview({ style: { previewImage } }: { readonly style: Style }) {
  return (
    <span className={styles.preview}>
      {previewImage ? (
        <CachedNetworkImageEnhanced url={previewImage} width="100%" height="100%" />
      ) : (
        previewImage === '' && <PictureOutline />
      )}
    </span>
  )
}
