/** How a feature names the screens that its paths open. */
import type { ComponentType } from 'react'
import type { Path, PathParameters } from './links'

export interface Screen<P extends Path> {
  /** Shown in the app bar while the screen is being loaded. */
  readonly title: string
  /** Loads the screen when its path opens. It takes no other properties than the path has parameters. */
  readonly load: () => Promise<ComponentType<PathParameters<P>>>
}

/** A feature lists its own with `satisfies Partial<Screens>`. */
export type Screens = { readonly [P in Path]: Screen<P> }
