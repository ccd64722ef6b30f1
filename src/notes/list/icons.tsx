/** Pictures that the ready-made icons lack, or draw with more parts than a long list can bear. */

import { LineIcon } from '../../ui'

const BOOK =
  'M12 6.2C10 4.6 7 4 3.2 4.2v14C7 18 10 18.6 12 20.2c2-1.6 5-2.2 8.8-2v-14C17 4 14 4.6 12 6.2v14' +
  'M6 8.2c1.3.1 2.4.3 3.4.7M6 11.4c1.3.1 2.4.3 3.4.7M18 8.2c-1.3.1-2.4.3-3.4.7M18 11.4c-1.3.1-2.4.3-3.4.7'

/** Stands on pages that have nothing else to show. */
export const BookPicture = () => <LineIcon path={BOOK} size={100} lineWidth={1.3} />

export function TagMark() {
  return (
    <svg viewBox="0 0 14 14" width="1em" height="1em" fill="none" stroke="currentColor" aria-hidden>
      <path d="M3.5 1.5h7v11L7 9.9l-3.5 2.6z" />
    </svg>
  )
}
