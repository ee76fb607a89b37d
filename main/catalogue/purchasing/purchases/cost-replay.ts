import { sql } from "kysely"
import { Decimal, sum } from "../../../../common/amounts.ts"
import type { InventoryMovementReason } from "../../../../common/enumerations.ts"
import { unitsByProduct } from "../../../../common/purchasing/lines.ts"
import type { Tx } from "../../../database/data-source.ts"
import type { Product, Purchase } from "../../../database/tables.ts"
import { type Arrival, type Intake, intakesOf, type Weighing } from "./cost-engine.ts"
import { readLines } from "./lines.ts"

// A product's cost is an average: 10 units at 1.000 and 10 at 2.000 make 1.500. That figure alone doesn't tell what it
// would be without the second purchase. So a correction works the cost out anew: from the cost that somebody typed last,
// or else the first, through every purchase since, as each reads now.

/** What a purchase did to a product's stock. */
interface Move {
  product_id: number
  purchase_id: number
  reason: InventoryMovementReason
  stock_before: number
  change: number
  /** On a product's first row, what a package cost before it; null where the cost never changed since. */
  cost_before: number | null
}

/** The moves since the product's cost was last typed, or taken from its base. */
async function readMoves(tx: Tx, productIds: readonly number[]): Promise<Move[]> {
  const { rows } = await sql<Move>`
    select product_id, reference_id as purchase_id, reason, stock_before, stock_after - stock_before as change,
      case when lag(movement.id) over (partition by product_id order by movement.id) is null then (
        select cost_before from product_cost_history as later
        where later.product_id = movement.product_id and later.created_at >= movement.created_at
        order by created_at limit 1
      ) end as cost_before
    from unnest(${productIds}::integer[]) as wanted (id)
    left join lateral (
      select created_at from product_cost_history
      where product_id = wanted.id and derived_from <> 'PURCHASE' order by created_at desc limit 1
    ) typed on true
    join inventory_movements as movement
      on product_id = wanted.id and movement.created_at > coalesce(typed.created_at, '-infinity')
    where reason in ('PURCHASE_RECEIVE', 'PURCHASE_EDIT', 'PURCHASE_ARCHIVE')
    order by movement.id`.execute(tx)
  return rows
}

interface Contents {
  units: Map<number, Decimal>
  intakes: Map<number, Intake>
}

const NOTHING: Contents = { units: new Map(), intakes: new Map() }

/** What each purchase holds today. The corrected one's row is not written yet; an archived one holds nothing. */
async function readContents(tx: Tx, ids: readonly number[], corrected: Correction) {
  const stored = await tx
    .selectFrom("purchases")
    .select(["id", "transport_cost", "is_deleted"])
    .where("id", "=", sql<number>`any(${ids}::integer[])`)
    .execute()
  const live = stored
    .map((purchase) => (purchase.id === corrected.id ? corrected : purchase))
    .filter((purchase) => !purchase.is_deleted)
  const lines = Map.groupBy(
    await readLines(
      tx,
      live.map(({ id }) => id),
    ),
    (line) => line.purchase_id,
  )
  return new Map(
    live.map(({ id, transport_cost }): [number, Contents] => {
      const own = lines.get(id) ?? []
      return [id, { units: unitsByProduct(own), intakes: intakesOf(own, transport_cost) }]
    }),
  )
}

type Correction = Pick<Purchase, "id" | "transport_cost" | "is_deleted">

/**
 * The arrivals of one product, each with the stock that it would have met had every purchase been right from the start.
 * One purchase brought 10 units and the next 5; then the first is corrected to 8. So the 5 met a stock of 8, not of 10.
 * A purchase that was received before the cost was typed, or imported, is in that cost already: of it only the units
 * count that edits have added or taken back since.
 */
function arrivalsOf(productId: number, moves: readonly Move[], contents: Map<number, Contents>): Arrival[] {
  const purchases = new Map(
    [...Map.groupBy(moves, (move) => move.purchase_id)].map(([id, own]) => {
      const { units, intakes } = contents.get(id) ?? NOTHING
      const bought = units.get(productId) ?? new Decimal(0)
      const isWhole = own.some(({ reason }) => reason === "PURCHASE_RECEIVE")
      const came = isWhole ? bought : Decimal.min(bought, sum(own.map(({ change }) => change)))
      return [id, { first: own[0], bought, came, intake: intakes.get(productId) }]
    }),
  )
  const arrivals: Arrival[] = []
  /** What must be added to the stock that a move has noted: -2 at the second purchase of the example. */
  let missing = sum([...purchases.values()].map(({ came }) => Decimal.min(came, 0)))
  for (const move of moves) {
    const { first, bought, came, intake } = purchases.get(move.purchase_id)!
    if (move === first && came.gt(0)) {
      if (intake) {
        const subtotal = intake.subtotal.times(came).div(bought)
        arrivals.push({
          stock: missing.plus(move.stock_before),
          intake: { ...intake, units: came, subtotal },
        })
      }
      missing = missing.plus(came)
    }
    missing = missing.minus(move.change)
  }
  return arrivals
}

/** How the costs of these products come about, the purchase being `corrected`. They are locked, and its stock has moved. */
export async function replayReceipts(
  tx: Tx,
  products: ReadonlyMap<number, Product>,
  ids: readonly number[],
  corrected: Correction,
): Promise<Weighing[]> {
  const moves = await readMoves(tx, ids)
  const contents = await readContents(tx, [...new Set(moves.map((move) => move.purchase_id))], corrected)
  const byProduct = Map.groupBy(moves, (move) => move.product_id)
  return ids
    .flatMap((id) => products.get(id) ?? [])
    .map((product) => {
      const own = byProduct.get(product.id) ?? []
      return {
        product,
        arrivals: arrivalsOf(product.id, own, contents),
        costBefore: own[0]?.cost_before ?? undefined,
      }
    })
}
