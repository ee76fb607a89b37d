/** Time that must pass between two sendings of one kind, for each key apart. */
export class Cooldown {
  readonly #length: number
  readonly #taken = new Map<string, number>()

  constructor(length: number) {
    this.#length = length
  }

  /**
   * Takes the place at once, before anything is awaited, so that two requests cannot both leave. Gives the milliseconds
   * that are left when it is taken already. A time far in the future comes from a wrong clock, and is over.
   */
  take(key = ""): number {
    const left = this.#length - Math.abs(Date.now() - (this.#taken.get(key) ?? Number.NEGATIVE_INFINITY))
    if (left > 0) return left
    this.start(key)
    return 0
  }

  /** From now on. */
  start(key = ""): void {
    this.#taken.set(key, Date.now())
  }

  giveBack(key = ""): void {
    this.#taken.delete(key)
  }
}
