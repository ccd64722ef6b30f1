/** What can be made of a picture: the sheet that leads to the drawing screens. */
import type { ReactNode } from 'react'
import { AiApi, type CreativeIslandItemV2 } from '../../../servers'
import { LineIcon } from '../../look/line-icon'
import { openModalBottomSheet } from '../../overlays/sheet'
import { type Link, linkTo } from '../../pages/links'
import { LoadedView, useLoaded } from '../../pages/loaded'
import { navigator } from '../../pages/navigator'
import { type TextKey, text } from '../../texts'
import { Button } from '../buttons'
import styles from './pictures.module.css'

/**
 * One button of the sheet, matched by `id` with the items that the server offers.
 */
interface PictureAction {
  /** The kind of creation, as the server names it. */
  readonly id: string
  /**
   * A key, not the words: it is looked up when the buttons are drawn.
   */
  readonly label: TextKey
  readonly icon: string
  /**
   * Called only on a tap, since the note comes from the server's item and not from this table.
   */
  readonly link: (picture: { readonly initImage: string; readonly note: string | undefined }) => Link
}

/**
 * The order here is the order of the buttons; the server only decides which of them appear. An
 * item with an id that is missing here gets no button, so a new kind needs an entry.
 */
const PICTURE_ACTIONS: readonly PictureAction[] = [
  {
    id: 'image-to-image',
    label: 'image-to-image',
    icon: 'M7 3h13a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1H7a1 1 0 0 1-1-1V4a1 1 0 0 1 1-1zM3 7v13h14M8 14l3.5-4 2.5 3 1.7-1.8L19 14',
    // This path is told by `id` and `mode` what to make; the other entries have a path of their
    // own and pass the picture alone.
    link: picture =>
      linkTo('/creative-draw/create', { id: 'image-to-image', mode: 'image-to-image', ...picture }),
  },
  {
    id: 'image-to-video',
    label: 'image-to-video',
    icon: 'M4 6h11a1 1 0 0 1 1 1v10a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1zM16 10.5 21 7.5v9l-5-3',
    link: picture => linkTo('/creative-draw/create-video', picture),
  },
  {
    id: 'image-upscale',
    label: 'hd-restoration',
    icon: 'M4 5h16a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V6a1 1 0 0 1 1-1zM7 9v6M11 9v6M7 12h4M14 9v6h1.5a2 2 0 0 0 2-2v-2a2 2 0 0 0-2-2z',
    link: picture => linkTo('/creative-draw/create-upscale', picture),
  },
  {
    id: 'image-colorize',
    label: 'colorize-image',
    icon: 'M12 3a9 9 0 1 0 0 18c1.4 0 2-1 1.6-2.2-.5-1.4.4-2.8 2-2.8H18a3 3 0 0 0 3-3c0-5.5-4-10-9-10zM7.5 12.5v.01M9.5 8v.01M14.5 8v.01',
    link: picture => linkTo('/creative-draw/create-colorize', picture),
  },
]

/** Offers what can be made of the picture with that address. */
export function openImageWorkflowActionDialog(url: string): Promise<void> {
  // The wrapper drops any argument that a button's handler might pass on, so the sheet closes
  // without a value.
  return openModalBottomSheet<void>(close => <ActionList url={url} close={() => close()} />, {
    heightFactor: 0.5,
    title: text('select-shortcut-action'),
  })
}

/**
 * Asks the server for its items when the sheet's content is shown; the buttons, Cancel among them,
 * appear only once these have come. After a failure, `reload` serves as the retry.
 */
function ActionList({ url, close }: { readonly url: string; readonly close: () => void }) {
  const { data, failure, reload } = useLoaded(() => AiApi.creativeIslandItemsV2())
  return (
    <LoadedView data={data} failure={failure} onRetry={reload}>
      {items => <div className={styles.actions}>{actionsBuilder(items, url, close)}</div>}
    </LoadedView>
  )
}

/**
 * Offered "image-upscale", "image-to-image" and an unknown id, it draws image-to-image, then
 * image-upscale, then Cancel. An empty list leaves Cancel alone. Should an id come twice, the map
 * keeps the later item, and there is still one button.
 */
function actionsBuilder(items: readonly CreativeIslandItemV2[], url: string, close: () => void): ReactNode {
  const offered = new Map(items.map(item => [item.id, item]))
  return (
    <>
      {PICTURE_ACTIONS.filter(({ id }) => offered.has(id)).map(({ id, label, icon, link }) => (
        <Button
          key={id}
          title={text(label)}
          icon={<LineIcon path={icon} size={16} />}
          backgroundColor="#B7B7B722"
          textColor="var(--text)"
          onPressed={() => {
            // The sheet is told to close before the drawing screen is pushed.
            close()
            // A null note becomes undefined, as the link's type takes no null.
            const note = offered.get(id)?.note ?? undefined
            void navigator.push(link({ initImage: url, note }))
          }}
        />
      ))}
      <Button
        title={text('cancel')}
        backgroundColor="#DEDEDE24"
        textColor="var(--dialog-text)"
        onPressed={close}
      />
    </>
  )
}
