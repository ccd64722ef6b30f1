/** How a feature names the screens that its paths open. */
import type { ComponentType } from 'react'
import type { Path, PathParameters } from './links'
import { Page } from './page'

export interface Screen<P extends Path> {
  /** Shown in the app bar while the screen is being loaded. */
  readonly title: string
  /** Loads the screen when its path opens. It takes no other properties than the path has parameters. */
  readonly load: () => Promise<ComponentType<PathParameters<P>>>
}

/** A feature lists its own with `satisfies Partial<Screens>`. */
export type Screens = { readonly [P in Path]: Screen<P> }

/** An empty page with a title, in the place of a screen that is still to come. */
export function coming(title: string) {
  return { title, load: async () => () => <Page title={title}>{null}</Page> }
}
