import { sql } from "kysely"
import { readDay } from "../../../common/business-day.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { FinancialMovementRecord, TreasuryMovement } from "../../../common/treasury/bank-accounts.ts"
import { getDataSource } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import type { FinancialMovement } from "../../database/tables.ts"
import { parseDateRange } from "../../service-access/rest/date-range.ts"
import { readCount, readId, readMoment } from "../../service-access/rest/request-values.ts"

type Query = Record<string, unknown>

function parseBound(value: unknown): Date | undefined {
  const moment = readMoment(value)
  if (value && !moment) throw invalidInput("from/to debe ser una fecha válida")
  return moment
}

/**
 * What a register's log alone tells of: cash that came or went for anything but a sale. Its rows without a payment are
 * few, and found by an index. The ids are below zero, for the ledger has the same ones.
 */
const CASH_BESIDE_SALES = sql<FinancialMovement>`
  select -log.id, log.amount, (case log.direction when 'IN' then 'INCOME' else 'EXPENSE' end)::movement_type,
    told.concept::movement_concept, log.description,
    case log.direction when 'OUT' then 'cash_register' end, case log.direction when 'OUT' then cash_register_id end,
    case log.direction when 'IN' then 'cash_register' end, case log.direction when 'IN' then cash_register_id end,
    null, coalesce(log.created_by, ''), coalesce(log.created_by_id, 0), log.created_at
  from cash_register_log log
  join (values ('PURCHASE_PAYMENT', 'PURCHASE_PAYMENT'), ('REFUND', 'REFUND'), ('EXPENSE', 'EXPENSE_PAYMENT'),
    ('VOID_EXPENSE', 'REFUND'), ('DELIVERY_PAYMENT', 'EXPENSE_PAYMENT'), ('VOID_DELIVERY_PAYMENT', 'REFUND'),
    ('CUSTOMER_ADVANCE', 'CUSTOMER_ADVANCE')) told (movement, concept) on log.movement_type = told.movement
  where log.payment_id is null`

const LEDGER = sql<FinancialMovement>`
  select id, amount, movement_type, concept, description, source_type, source_id, destination_type, destination_id,
    reference_code, created_by, created_by_id, created_at
  from financial_movements`

/** Newest first, both bounds included; all of them unless `limit` and `offset` ask for a page. */
function selectMovements(query: Query, movements = LEDGER) {
  const from = parseBound(query.from)
  // A day without a time ends the list with its last moment.
  const lastDay = readDay(query.to)?.toString()
  const to = lastDay ? parseDateRange(lastDay, lastDay).dateEnd : parseBound(query.to)
  return getDataSource()
    .selectFrom(sql<FinancialMovement>`(${movements})`.as("movement"))
    .selectAll()
    .$if(from !== undefined, (rows) => rows.where("created_at", ">=", from!))
    .$if(to !== undefined, (rows) => rows.where("created_at", "<=", sql<Date>`${to}`))
    .orderBy("created_at", "desc")
    .orderBy((row) => row.fn("abs", ["id"]), "desc")
    .limit(readCount(query.limit) ?? null)
    .offset(readCount(query.offset) ?? 0)
}

export async function listAccountMovements(query: Query): Promise<FinancialMovementRecord[]> {
  const type = query.account_type
  if (typeof type !== "string" || !type) throw invalidInput("account_type es requerido")
  // 0 is the register of a user who has none yet.
  const id = query.account_id === "0" ? 0 : readId(query.account_id)
  if (id === undefined) throw invalidInput("account_id debe ser un número válido")
  const movements = await selectMovements(query)
    .where((row) =>
      row.or([
        row.and({ source_type: type, source_id: id }),
        row.and({ destination_type: type, destination_id: id }),
      ]),
    )
    .execute()
  return movements.map(withIsoMoments)
}

const UNNAMED = new Map<string | null, string>([
  ["bank", "Banco"],
  ["wallet", "Billetera"],
  ["cash_register", "Caja de cajero"],
])

async function buildNameResolver() {
  const { rows } = await sql<{ account: string; name: string }>`
    select 'bank:' || id as account, name from banks
    union all select 'wallet:' || id, name from wallets
    union all select 'cash_register:' || register.id, btrim(users.name || ' ' || users.lastname)
      from cash_register register join users on users.id = register.user_id`.execute(getDataSource())
  const names = new Map(rows.map(({ account, name }) => [account, name]))
  return (type: string | null, id: number | null) =>
    id === null ? null : names.get(`${type}:${id}`) || UNNAMED.get(type) || null
}

export async function listTreasuryMovements(query: Query): Promise<TreasuryMovement[]> {
  const [movements, nameOf] = await Promise.all([
    selectMovements(query, sql`${LEDGER} union all ${CASH_BESIDE_SALES}`).execute(),
    buildNameResolver(),
  ])
  return movements.map((movement) => ({
    ...withIsoMoments(movement),
    // Freight that was paid in cash names no register: it came out of its payer's.
    source_name:
      movement.source_type === "cash_register" && movement.source_id === null
        ? movement.created_by
        : nameOf(movement.source_type, movement.source_id),
    destination_name: nameOf(movement.destination_type, movement.destination_id),
  }))
}
