/** The pictures of the three tabs: an outline, and a filled form for the chosen tab. */
export interface TabIconProps {
  readonly filled: boolean
}

function TabIcon({ filled, outline, inner }: TabIconProps & { outline: string; inner: string }) {
  const line = { fill: 'none', stroke: 'currentColor', strokeWidth: 1.7 } as const
  return (
    <svg viewBox="0 0 24 24" width="23" height="23" strokeLinecap="round" strokeLinejoin="round" aria-hidden>
      <path d={outline} {...line} fill={filled ? 'currentColor' : 'none'} />
      <path d={inner} {...line} stroke={filled ? 'var(--page-background)' : 'currentColor'} />
    </svg>
  )
}

export const HouseIcon = (props: TabIconProps) => (
  <TabIcon {...props} outline="M3.5 11.2 12 4l8.5 7.2M5.8 9.6V20h12.4V9.6" inner="M10 20v-5.4h4V20" />
)

export const NewspaperIcon = (props: TabIconProps) => (
  <TabIcon
    {...props}
    outline="M3.6 4.4h13.2v13.2a2.4 2.4 0 0 0 2.4 2.4H6a2.4 2.4 0 0 1-2.4-2.4ZM16.8 8.6h4.8v9a2.4 2.4 0 0 1-4.8 0Z"
    inner="M7 8.4h6.4M7 12h6.4M7 15.6h4"
  />
)

export const PersonIcon = (props: TabIconProps) => (
  <TabIcon
    {...props}
    outline="M12 3.6a4.2 4.2 0 1 1 0 8.4a4.2 4.2 0 0 1 0-8.4ZM4 20.4c0-3.6 3.4-5.6 8-5.6s8 2 8 5.6Z"
    inner=""
  />
)
