const MOST_ENTRIES = 1000

/** Keeps the entries that were set last, so that it never grows with the life of the process. */
export class RecentMap<Key, Value> extends Map<Key, Value> {
  override set(key: Key, value: Value): this {
    this.delete(key)
    super.set(key, value)
    if (this.size > MOST_ENTRIES) this.delete(this.keys().next().value!)
    return this
  }
}
