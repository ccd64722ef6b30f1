/** Paths of the icons that texts and pictures are copied, shared and worked on with. */
export const COPY_ICON =
  'M9 9h10a1 1 0 0 1 1 1v10a1 1 0 0 1-1 1H9a1 1 0 0 1-1-1V10a1 1 0 0 1 1-1zM5 15H4a1 1 0 0 1-1-1V4a1 1 0 0 1 1-1h10a1 1 0 0 1 1 1v1'
export const SHARE_ICON =
  'M8.6 10.6 15.4 6.4M8.6 13.4l6.8 4.2M18 7.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5zM6 14.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5zM18 21.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5z'
export const ACTION_ICON =
  'M12 9.5a3 3 0 1 0-3-3M10.4 9.2 7 15M7 20.5a3 3 0 1 0-1.8-5.4M8 17.5h6.5M14.5 17.5a3 3 0 1 0 1.6-2.7M13.5 9l3.2 5.6'
export const OPEN_ICON = 'M14 4h6v6M20 4l-9 9M10 5H5a1 1 0 0 0-1 1v13a1 1 0 0 0 1 1h13a1 1 0 0 0 1-1v-5'
