/**
 * Names the files of the first screen in the start page, so that a slow line brings them side by side: otherwise each
 * would be asked for only when the one before it had come and been read.
 */
import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'

/** What the start page's own script loads when it runs, and the page of the home that everybody sees first. */
const SCREENS = ['src/app/application.tsx', 'src/app/index-page.tsx', 'src/casting/calendar/index.ts']

export function nameFirstScreen(): Plugin {
  return {
    name: 'tamso-first-screen',
    transformIndexHtml: {
      order: 'post',
      // While developing there is no bundle.
      handler: (_html, { bundle }) => bundle && links(bundle),
    },
  }
}

function links(bundle: Rolldown.OutputBundle): HtmlTagDescriptor[] {
  const chunks = Object.values(bundle).filter(file => file.type === 'chunk')
  const scripts = new Set<Rolldown.OutputChunk>()
  const styles = new Set<string>()
  const add = (chunk: Rolldown.OutputChunk) => {
    if (scripts.has(chunk)) return
    scripts.add(chunk)
    for (const file of chunk.imports) {
      const imported = chunks.find(({ fileName }) => fileName === file)
      if (imported) add(imported)
    }
    // As in the modules, those of the parts come first.
    for (const style of chunk.viteMetadata?.importedCss ?? []) styles.add(style)
  }
  for (const screen of SCREENS) {
    const chunk = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(`/${screen}`))
    if (!chunk) throw new Error(`${screen} has no file of its own: is it still loaded on demand?`)
    add(chunk)
  }
  return [
    ...[...scripts].filter(({ isEntry }) => !isEntry).map(({ fileName }) => link('modulepreload', fileName)),
    // Not yet as style sheets: until those have come, a page shows nothing, nor that it is loading.
    ...[...styles].map(fileName => link('preload', fileName, { as: 'style' })),
  ]
}

const link = (rel: string, file: string, more?: HtmlTagDescriptor['attrs']): HtmlTagDescriptor => ({
  tag: 'link',
  attrs: { rel, ...more, crossorigin: true, href: `./${file}` },
  injectTo: 'head',
})
