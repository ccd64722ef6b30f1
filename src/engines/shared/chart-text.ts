/** The layout that the chart texts for copying share. */

/** A list as the chart texts write it: [甲子, 丙寅]. */
export const listText = (items: readonly string[]) => `[${items.join(', ')}]`

/** Every line begins with a line feed; the entries of a line, and its end, stand three blanks apart. */
export const chartText = (lines: readonly (readonly string[])[]) =>
  lines.map(entries => `\n${entries.join('   ')}`).join('   ')
