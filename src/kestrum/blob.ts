/** A byte string, one of the two value types that JSON does not know. */
const BASE64 = /^(?:[A-Za-z0-9+/]{4})*(?:[A-Za-z0-9+/]{2}==|[A-Za-z0-9+/]{3}=)?$/

export class Blob {
  readonly bytes: Uint8Array

  constructor(bytes: Uint8Array | readonly number[]) {
    // A copy, so that the caller's later changes do not reach a stored value.
    this.bytes = Uint8Array.from(bytes)
  }

  static fromBase64(text: string): Blob {
    if (!BASE64.test(text)) throw new SyntaxError('This is not base64 text.')
    return new Blob(Uint8Array.from(atob(text), character => character.charCodeAt(0)))
  }

  toBase64(): string {
    let binary = ''
    for (const byte of this.bytes) binary += String.fromCharCode(byte)
    return btoa(binary)
  }

  compareTo(other: Blob): number {
    const different = this.bytes.findIndex((byte, index) => byte !== other.bytes[index])
    return different < 0 || different >= other.bytes.length
      ? this.bytes.length - other.bytes.length
      : this.bytes[different]! - other.bytes[different]!
  }

  equals(other: unknown): boolean {
    return other instanceof Blob && this.compareTo(other) === 0
  }

  toString(): string {
    return `Blob(len: ${this.bytes.length})`
  }
}
