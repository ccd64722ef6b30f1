/** Paths of the icons that only the chat's screens use. */
export const TEXT_ICON = 'M5 6V4h14v2M12 4v16M9 20h6'
export const SELECT_ICON =
  'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM8 12l3 3 5-6'
export const LEAVE_ICON = 'M6 6l12 12M18 6 6 18'
export const REFRESH_ICON = 'M20 11a8 8 0 1 0-2.3 6.3M20 5v6h-6'
export const MICROPHONE_ICON =
  'M12 3a3 3 0 0 1 3 3v5a3 3 0 0 1-6 0V6a3 3 0 0 1 3-3zM6 11a6 6 0 0 0 12 0M12 17v4M9 21h6'
export const SEND_ICON = 'M12 19V6M6.5 11 12 5.5 17.5 11'
export const STOP_ICON = 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM9.5 9.5h5v5h-5z'
export const LIST_ICON = 'M8 6h12M8 12h12M8 18h12M4 6h.01M4 12h.01M4 18h.01'
export const BUBBLES_ICON = 'M4 4h11v8H8l-4 3zM20 9v11l-4-3H9v-2'
