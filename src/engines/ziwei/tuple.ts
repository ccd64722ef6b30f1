/** Small value records: equal when they are of the same kind and equal member for member. */
abstract class Tuple {
  protected abstract members(): readonly unknown[]

  equals(other: unknown): boolean {
    if (!(other instanceof Tuple) || other.constructor !== this.constructor) return false
    const theirs = other.members()
    return this.members().every((member, i) =>
      member instanceof Tuple ? member.equals(theirs[i]) : Object.is(member, theirs[i]),
    )
  }

  toString(): string {
    return `[${this.members().map(String).join(', ')}]`
  }
}

export class Tuple2<A, B> extends Tuple {
  constructor(
    readonly item1: A,
    readonly item2: B,
  ) {
    super()
  }
  protected members(): readonly unknown[] {
    return [this.item1, this.item2]
  }
}

export class Tuple3<A, B, C> extends Tuple {
  constructor(
    readonly item1: A,
    readonly item2: B,
    readonly item3: C,
  ) {
    super()
  }
  protected members(): readonly unknown[] {
    return [this.item1, this.item2, this.item3]
  }
}
