/** The line pictures of the app bar and its menu, as large as the text beside them. */
import { LineIcon } from '../../ui'

const Icon = ({ path }: { readonly path: string }) => <LineIcon path={path} size="1.25em" />

const BOX = 'M7 4h10a3 3 0 0 1 3 3v10a3 3 0 0 1-3 3H7a3 3 0 0 1-3-3V7a3 3 0 0 1 3-3Z'

export const ShareIcon = () => <Icon path="M12 15V3.5M8 7l4-3.5L16 7M7 10.5H5v10h14v-10h-2" />
export const DownloadIcon = () => <Icon path="M12 3.5V15M8 11.5l4 3.5 4-3.5M5 15.5v5h14v-5" />
export const MoreIcon = () => (
  <Icon path="M12 3a9 9 0 0 1 0 18a9 9 0 0 1 0-18ZM7.6 12h.01M12 12h.01M16.4 12h.01" />
)
export const PaletteIcon = () => (
  <Icon path="M12 3.5a8.5 8.5 0 0 0 0 17c1.6 0 2.1-1 1.9-1.9-.3-1.4-.8-1.6-.5-2.7.2-.8 1-1.2 1.9-1.2h2a3.2 3.2 0 0 0 3.2-3.3c0-4.5-3.9-7.9-8.5-7.9ZM7.5 12.5h.01M9.5 8h.01M14.5 8h.01" />
)
export const LayoutIcon = () => <Icon path={`${BOX}M4 9.5h16M10 9.5V20`} />
export const CopyIcon = () => <Icon path="M9 8.5h11V20H9ZM15.5 8V4H4v11.5h4.5" />
export const PictureIcon = () => <Icon path={`${BOX}M4 16l4.5-4 4 4 3-2.5L20 17M15 8.5h.01`} />
export const DeleteIcon = () => (
  <Icon path="M4 6.5h16M9.5 6.5V4h5v2.5M6 6.5 7 20h10l1-13.5M10 10.5v5.5M14 10.5v5.5" />
)
export const TickBox = ({ ticked }: { readonly ticked: boolean }) => (
  <Icon path={ticked ? `${BOX}M8 12.2l2.8 2.8L16.2 9.2` : BOX} />
)
