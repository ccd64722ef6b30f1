/** The Kai style font, in its one weight for text. Old formats are left out: they would double its size. */
import address from '@fontsource/lxgw-wenkai/files/lxgw-wenkai-latin-500-normal.woff2?url'

export async function loadKaiFont(): Promise<void> {
  const font = new FontFace('LXGW WenKai', `url("${address}") format("woff2")`, { display: 'swap' })
  document.fonts.add(font)
  await font.load()
}
