/**
 * Lends what lives as long as the application: its repositories and app-wide state machines. Start-up provides each
 * once; screens look it up by its class: `useBloc(provided(NotebookBloc))`.
 */
interface Class<T> {
  readonly name: string
  readonly prototype: T
}

const instances = new Map<Class<object>, object>()

/** Names the instance for all who ask for the class. Tests provide their own. */
export function provide<T extends object>(type: Class<T>, instance: T): T {
  instances.set(type, instance)
  return instance
}

export function provided<T extends object>(type: Class<T>): T {
  const instance = instances.get(type)
  if (!instance) throw new Error(`Nothing has been provided as ${type.name}.`)
  return instance as T
}
