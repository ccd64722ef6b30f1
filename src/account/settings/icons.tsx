/** The pictures beside the entries of the settings, drawn in one line. */
import { LineIcon } from '../../ui'

const PATHS = {
  palette:
    'M12 3.5a8.5 8.5 0 1 0 0 17c1.3 0 2-.9 2-1.9 0-1.1-.8-1.5-.8-2.5 0-.9.7-1.6 1.6-1.6h2.1a3.6 3.6 0 0 0 3.6-3.7c0-4.2-3.8-7.3-8.5-7.3ZM7.6 12v.01M9.4 8.2v.01M14 7.6v.01',
  options: 'M4 4.5h16v4.5H4ZM4.5 13v.01M8.5 13H20M4.5 16.5v.01M8.5 16.5H20M4.5 20v.01M8.5 20H20',
  grid: 'M4.5 4.5h6v6h-6ZM13.5 4.5h6v6h-6ZM4.5 13.5h6v6h-6ZM13.5 13.5h6v6h-6Z',
  tag: 'M12 3.5a8.5 8.5 0 1 1 0 17a8.5 8.5 0 0 1 0-17ZM8.4 8.4h3.7l3.7 3.7-3.7 3.7-3.7-3.7ZM10.4 10.4v.01',
  at: 'M15.4 12a3.4 3.4 0 1 1-6.8 0a3.4 3.4 0 0 1 6.8 0ZM15.4 8.6v4.8a2.55 2.55 0 0 0 5.1 0V12a8.5 8.5 0 1 0-3.4 6.8',
  chats:
    'M5.5 4h8.5a2 2 0 0 1 2 2v4.5a2 2 0 0 1-2 2H8.8L6 15v-2.5h-.5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2ZM18.7 9a1.9 1.9 0 0 1 1.8 1.9v4.7a1.9 1.9 0 0 1-1.9 1.9H18V20l-2.8-2.5h-3.4',
  gear: 'M12 5.6a6.4 6.4 0 1 1 0 12.8a6.4 6.4 0 0 1 0-12.8ZM12 9.7a2.3 2.3 0 1 1 0 4.6a2.3 2.3 0 0 1 0-4.6ZM12 5.6V3.3M12 18.4v2.3M5.6 12H3.3M18.4 12h2.3M7.5 7.5 5.9 5.9M16.5 16.5l1.6 1.6M7.5 16.5l-1.6 1.6M16.5 7.5l1.6-1.6',
  cart: 'M3.5 4.5h2.3l2.4 10.5h9.6l2.2-7.5H6.6M9.5 19v.01M16.5 19v.01',
  chart: 'M4 20h16M6.5 16.5v-5M12 16.5v-11M17.5 16.5v-8',
  shield: 'M12 3.5 5 6v5.5c0 4.2 2.9 7.5 7 9c4.1-1.5 7-4.8 7-9V6ZM9 12l2.2 2.2L15.2 10',
  logout: 'M13.5 4.5h-7a1.5 1.5 0 0 0-1.5 1.5v12a1.5 1.5 0 0 0 1.5 1.5h7M10 12h10M16.5 8.5 20 12l-3.5 3.5',
  bin: 'M4.5 6.5h15M9 6.5v-2h6v2M6.5 6.5l.8 13h9.4l.8-13M10.3 10.5v5M13.7 10.5v5',
  person: 'M12 4a4 4 0 1 1 0 8a4 4 0 0 1 0-8ZM4.5 20c.4-3.2 3.6-5 7.5-5s7.1 1.8 7.5 5',
} as const

export type SettingsIconName = keyof typeof PATHS

export function SettingsIcon(props: { readonly name: SettingsIconName; readonly size?: number }) {
  return <LineIcon path={PATHS[props.name]} size={props.size ?? 22} lineWidth={1.5} />
}
