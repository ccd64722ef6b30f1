/** Markdown, which comes with the first text that needs it: this door is not part of the user interface's own. */
export { Markdown, type MarkdownProps } from './markdown'
export { MarkdownWords } from './markdown-text'
