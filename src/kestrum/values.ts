/** What a record may hold: how a value is checked and copied on its way in, and shown read-only on its way out. */
import type { JsonRecord } from '../base'
import { Blob } from './blob'
import { InvalidArgumentError, StateError } from './errors'
import { Timestamp } from './timestamp'

export type KestrumMap = JsonRecord

export function isMap(value: unknown): value is KestrumMap {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false
  const prototype = Object.getPrototypeOf(value)
  // Plain objects of any window or realm end one step up.
  return prototype === Object.prototype || prototype === null || Object.getPrototypeOf(prototype) === null
}

/** The file marks custom types and wrapped maps by a map with one entry whose key begins with "@". */
export function looksLikeCustomType(map: KestrumMap): boolean {
  const keys = Object.keys(map)
  return keys.length === 1 && keys[0]!.startsWith('@')
}

/** Sets a member whatever its name: assigning to "__proto__" would change the object's prototype instead. */
export function setMember(map: Record<string, unknown>, key: string, value: unknown): void {
  if (key === '__proto__') {
    Object.defineProperty(map, key, { value, configurable: true, enumerable: true, writable: true })
  } else {
    map[key] = value
  }
}

/**
 * Checks a value to be written and gives the database's own copy of it. It may be null, true or false, a finite number,
 * text, a `Timestamp`, a `Blob`, a list of values, or a plain object of values, whose undefined members count as missing.
 */
export function sanitizeInputValue(value: unknown): unknown {
  return copyOf(value, false)
}

function copyOf(value: unknown, plainOnly: boolean): unknown {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value
  if (typeof value === 'number') {
    // JSON has no word for these: they would come back as null.
    if (!Number.isFinite(value)) throw new InvalidArgumentError(`number ${value} not supported`, value)
    return value
  }
  if (Array.isArray(value)) return Array.from(value, entry => copyOf(entry ?? null, plainOnly))
  if (isMap(value)) {
    const copy: Record<string, unknown> = {}
    const keys = Object.keys(value).filter(key => value[key] !== undefined)
    // Such a map is written wrapped, as it stands, so its content must be plain JSON.
    const wrapped = plainOnly || (keys.length === 1 && keys[0]!.startsWith('@'))
    for (const key of keys) setMember(copy, key, copyOf(value[key], wrapped))
    return copy
  }
  if (!plainOnly && (value instanceof Timestamp || value instanceof Blob)) return value
  throw new InvalidArgumentError(`type ${typeName(value)} not supported`, value)
}

export function typeName(value: unknown): string {
  return typeof value === 'object' && value !== null ? (value.constructor?.name ?? 'object') : typeof value
}

function refuse(): never {
  throw new StateError('read only')
}

const READ_ONLY: ProxyHandler<object> = {
  get: (target, key) => immutableValueOrNull(Reflect.get(target, key)),
  set: refuse,
  defineProperty: refuse,
  deleteProperty: refuse,
  setPrototypeOf: refuse,
}

/** A read-only view of a map or list, without copying it; any other value as it is. */
export function immutableValueOrNull(value: unknown): unknown {
  return Array.isArray(value) || isMap(value) ? new Proxy(value, READ_ONLY) : value
}
