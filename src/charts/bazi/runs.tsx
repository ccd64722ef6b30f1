/** Texts in the colours of the five elements; the colours stand in board-view.module.css. */
import type { Line } from './board'

export const Runs = ({ line }: { readonly line: Line }) =>
  line.map(({ text, color }, index) =>
    color ? (
      <span key={index} data-color={color}>
        {text}
      </span>
    ) : (
      text
    ),
  )
