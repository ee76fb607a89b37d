import { normalizeName } from "../../../../common/catalogue/names.ts"
import type { PackagingPayload } from "../../../../common/catalogue/product-requests.ts"
import { getDataSource, type Tx } from "../../../database/data-source.ts"
import type { CurrentUser } from "../../../identity/acting-user.ts"
import { insertCategory } from "../categories.ts"
import { insertPackaging } from "../packagings.ts"

interface Named {
  id: number
  name: string
}

/** Rows by their folded names. "Café" and "Cafe" can both exist, so the one spelt as asked comes first. */
class NameIndex<Row extends Named> {
  readonly #groups: Map<string, Row[]>

  constructor(rows: Row[] = []) {
    this.#groups = Map.groupBy(rows, (row) => normalizeName(row.name))
  }

  find(name: string): Row[] {
    const group = this.#groups.get(normalizeName(name)) ?? []
    return group.toSorted((a, b) => Number(b.name === name) - Number(a.name === name))
  }

  add(row: Row) {
    this.#groups.set(normalizeName(row.name), [...this.find(row.name), row])
  }
}

/**
 * What the rows of one import name. A category or a packaging that is not known is looked for in its table once
 * more before it is created, and is not remembered then: the row that creates it may still be rolled back.
 */
export class ImportLookups {
  readonly #products: NameIndex<Named>
  #categories = new NameIndex<Named>()
  #packagings = new NameIndex<Named & { value: number; is_archived: boolean }>()

  private constructor(products: Named[]) {
    this.#products = new NameIndex(products)
  }

  /** Folds the names of the whole catalogue once, for all rows. */
  static async load(): Promise<ImportLookups> {
    const products = getDataSource().selectFrom("products").select(["id", "name"])
    return new ImportLookups(await products.orderBy("archived").orderBy("id").execute())
  }

  /** Tells of a name that a finished row has given. */
  noteProduct({ id, name }: Named) {
    this.#products.add({ id, name })
  }

  /** The products that bear a name now, best match first: an earlier row may have renamed one. */
  async #productsNamed(tx: Tx, name: string) {
    const ids = this.#products.find(name).map((product) => product.id)
    if (ids.length === 0) return []
    const rows = await tx
      .selectFrom("products")
      .select(["id", "name", "parent_id", "product_type", "archived"])
      .where("id", "in", ids)
      .execute()
    return new NameIndex(rows.sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id))).find(name)
  }

  /** By SKU, else by bar code, else by name; archived products and combos are found too. */
  async findExistingByCode(tx: Tx, row: { sku_code: string | null; bar_code: string | null; name: string }) {
    for (const column of ["sku_code", "bar_code"] as const) {
      if (row[column] === null) continue
      const found = await tx
        .selectFrom("products")
        .select(["id", "parent_id"])
        .where(column, "=", row[column])
        .executeTakeFirst()
      if (found) return found
    }
    return (await this.#productsNamed(tx, row.name))[0]
  }

  /** A presentation's own base serves though archived. */
  async findBaseByName(tx: Tx, name: string, storedId?: number | null): Promise<number | undefined> {
    return (await this.#productsNamed(tx, name)).find(
      (product) =>
        product.parent_id === null &&
        product.product_type === "SIMPLE" &&
        (!product.archived || product.id === storedId),
    )?.id
  }

  async resolveCategoryIdByName(tx: Tx, name: string, user: CurrentUser) {
    const find = () => this.#categories.find(name)[0]
    if (!find()) {
      const categories = tx
        .selectFrom("categories")
        .select(["id", "name"])
        .orderBy("is_archived")
        .orderBy("id")
      this.#categories = new NameIndex(await categories.execute())
    }
    return (find() ?? (await insertCategory(tx, { name }, user))).id
  }

  /** Name and value must both match: a box of 24 is not the box of 12. The product's own serves though archived. */
  async resolvePackagingIdByName(
    tx: Tx,
    wanted: PackagingPayload,
    storedId: number | null,
    user: CurrentUser,
  ) {
    const find = () => {
      const same = this.#packagings.find(wanted.name).filter(({ value }) => value === wanted.value)
      return same.find(({ id }) => id === storedId) ?? same.find(({ is_archived }) => !is_archived)
    }
    if (!find()) {
      const packagings = tx
        .selectFrom("packagings")
        .select(["id", "name", "value", "is_archived"])
        .orderBy("id")
      this.#packagings = new NameIndex(await packagings.execute())
    }
    return (find() ?? (await insertPackaging(tx, wanted, user))).id
  }
}
