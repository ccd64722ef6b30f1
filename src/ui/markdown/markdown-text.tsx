/** Reads one piece of Markdown. What comes from outside stays text: no HTML, and only addresses that are allowed. */
import {
  createContext,
  type ImgHTMLAttributes,
  memo,
  type ReactNode,
  type SyntheticEvent,
  type UIEvent,
  useContext,
} from 'react'
import ReactMarkdown, { type Components, type Options } from 'react-markdown'
import { logger, PathHelper } from '../../base'
import { ImageProviderPreviewer, NetworkImagePreviewer, StoredPicturePreviewer } from '../controls/pictures'
import { externalAddress } from '../pages/open-link'
import { easeChinese } from './chinese'
import { Code } from './code'
import styles from './markdown.module.css'
import { remarkPlugins } from './reading'

/** What a tap on a link does; without it, links are text. */
export const LinkTap = createContext<((target: string) => void) | undefined>(undefined)

/** A longer piece, in which there is no place to cut, would keep its reader busy for seconds. */
const LONGEST = 6000
const DEEPEST = 40

const EMBEDDED_PICTURE = /data:image\/[\w.+-]+;base64,[\w+/=]+/g

const IsGrowing = createContext(false)

export const MarkdownText = memo(function MarkdownText(props: {
  readonly text: string
  readonly isGrowing?: boolean | undefined
}) {
  const { text, isGrowing = false } = props
  return (
    <IsGrowing value={isGrowing}>
      {readMarkdown(text, { components: COMPONENTS }) ?? <PlainText text={text} />}
    </IsGrowing>
  )
})

/** What a text says, without its marks: for a line that reminds of it. */
export const MarkdownWords = memo(function MarkdownWords({ text }: { readonly text: string }) {
  return readMarkdown(text, WORDS) ?? text
})

interface Reading extends Options {
  /** So many characters are read. */
  readonly length?: number
}

const WORDS: Reading = {
  length: 500,
  allowedElements: ['img'],
  unwrapDisallowed: true,
  components: { img: () => '[图片]' },
}

/** Nothing for a text that the reader fails at. It is shown as it is: the rest of a conversation stays legible. */
function readMarkdown(text: string, { length, ...options }: Reading): ReactNode {
  // Pictures that travel within the text can be millions of characters long; the reader is given their numbers.
  const pictures: string[] = []
  const source = text
    .replace(EMBEDDED_PICTURE, picture => `data:image/${pictures.push(picture) - 1}`)
    .slice(0, length)
  if (isTooHard(source)) return undefined
  try {
    // It is a plain function without hooks: called here, it fails here.
    return ReactMarkdown({
      children: easeChinese(source),
      remarkPlugins,
      urlTransform: address => pictures[Number(/^data:image\/(\d+)$/.exec(address)?.[1])] ?? address,
      ...options,
    })
  } catch (error) {
    logger.warn('A text cannot be read as Markdown', error)
    return undefined
  }
}

export const PlainText = ({ text }: { readonly text: string }) => (
  <p className={styles.plain}>{text.trim()}</p>
)

/** Every quote and every list in another one. */
const NESTING = /^(?:\s*(?:>|(?:[-*+]|\d{1,9}[.)])\s))+/
const CODE = /(`{3,}|~{3,})[\s\S]*?(?:\1|$)/g
const LEVEL = />|[-*+.)]\s/g

function isTooHard(source: string): boolean {
  // Code in lists and quotes is read at once, however long it is.
  if (source.replace(CODE, '').length > LONGEST) return true
  return source.split('\n').some(line => (NESTING.exec(line)?.[0].match(LEVEL)?.length ?? 0) > DEEPEST)
}

const APP_LINK = /^tamso-(app|command):\/\//

function Link({ href = '', children }: { readonly href?: string; readonly children?: ReactNode }) {
  const onTap = useContext(LinkTap)
  const isAllowed = APP_LINK.test(href) || externalAddress(href) !== undefined
  if (!onTap || !isAllowed) return children
  const follow = (event: SyntheticEvent) => {
    event.stopPropagation()
    onTap(href)
  }
  // No button: its address would stand on a line of its own, and the full stop behind it on the next.
  return (
    <span
      role="link"
      tabIndex={0}
      className={styles.link}
      title={href}
      onClick={follow}
      onKeyDown={event => event.key === 'Enter' && follow(event)}
    >
      {children}
    </span>
  )
}

const STORED_PICTURE = /^cache\/temp_[\w-]+\.png$/

function Picture({ src, alt = '' }: ImgHTMLAttributes<HTMLImageElement>) {
  const address = typeof src === 'string' ? src : ''
  if (/^https?:\/\//i.test(address)) return <NetworkImagePreviewer url={address} imageOnly />
  if (address.startsWith('data:image/')) return <ImageProviderPreviewer image={address} />
  if (STORED_PICTURE.test(address)) {
    return <StoredPicturePreviewer path={`${PathHelper.documentsPath}/${address}`} />
  }
  return alt
}

interface SourceNode {
  readonly value?: string
  readonly properties?: { readonly className?: unknown }
  readonly children?: readonly SourceNode[]
}

const textOf = (node: SourceNode): string => node.value ?? (node.children ?? []).map(textOf).join('')

/** The language is told by a class of the element within. */
function languageOf({ properties }: SourceNode): string {
  const classes = Array.isArray(properties?.className) ? properties.className.map(String) : []
  return classes.find(name => name.startsWith('language-'))?.slice('language-'.length) ?? ''
}

function CodeInText({ node }: { readonly node?: SourceNode }) {
  const [code = {}] = node?.children ?? []
  return <Code text={textOf(code)} language={languageOf(code)} isComplete isPlain={useContext(IsGrowing)} />
}

/** A long table stands in several pieces: whoever moves one to its last column moves them all. */
function moveTogether({ currentTarget: frame }: UIEvent) {
  const frames = [...frame.closest(`.${styles.markdown}`)!.querySelectorAll(`.${styles.tableFrame}`)]
  const goesOn = (index: number) => frames[index]?.parentElement?.dataset.continues !== undefined
  let [start, end] = [frames.indexOf(frame), frames.indexOf(frame) + 1]
  while (goesOn(start)) start--
  while (goesOn(end)) end++
  for (const other of frames.slice(start, end)) other.scrollLeft = frame.scrollLeft
}

const COMPONENTS: Components = {
  a: ({ href, children }) => <Link href={href}>{children}</Link>,
  img: Picture,
  pre: CodeInText,
  code: ({ children }) => <code className={styles.inlineCode}>{children}</code>,
  table: ({ children }) => (
    <div className={styles.tableFrame} onScroll={moveTogether}>
      <table>{children}</table>
    </div>
  ),
}
