/** A picture drawn in lines of the text's colour, on a square of 24. The ready-made icons lack many that are needed. */
export function LineIcon(props: {
  readonly path: string
  /** Left out, the style sheet of its place gives it. */
  readonly size?: number | string
  readonly lineWidth?: number
}) {
  const { path, size, lineWidth = 1.7 } = props
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      strokeWidth={lineWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden
    >
      <path d={path} />
    </svg>
  )
}
