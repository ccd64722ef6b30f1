/** Enumerations whose members carry the text that a board shows. */

export interface Member<Name extends string = string> {
  readonly name: Name
  readonly text: string
  readonly value: number
  /** The enumeration and the member, such as TianShi.wang. */
  toString(): string
}

/** Members from their texts; their values count on from `first`. */
export function enumeration<Name extends string>(
  type: string,
  texts: Readonly<Record<Name, string>>,
  first = 0,
): { readonly [Key in Name]: Member<Key> } {
  const members = Object.entries<string>(texts).map(([name, text], index) => [
    name,
    { name, text, value: first + index, toString: () => `${type}.${name}` },
  ])
  return Object.fromEntries(members)
}
