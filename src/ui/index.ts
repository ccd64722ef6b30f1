/** The door of the user interface. */
export * from './controls'
export * from './look'
export * from './overlays'
export * from './pages'
export * from './texts'
