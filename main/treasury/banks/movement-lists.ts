import { sql } from "kysely"
import { readDay } from "../../../common/business-day.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { FinancialMovementRecord, TreasuryMovement } from "../../../common/treasury/bank-accounts.ts"
import { getDataSource } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { PERSON_NAME } from "../../identity/person-name.ts"
import { parseDateRange } from "../../service-access/rest/date-range.ts"
import { readCount, readId, readMoment } from "../../service-access/rest/request-values.ts"

type Query = Record<string, unknown>

function parseBound(value: unknown): Date | undefined {
  const moment = readMoment(value)
  if (value && !moment) throw invalidInput("from/to debe ser una fecha válida")
  return moment
}

/** Newest first, both bounds included; all of them unless `limit` and `offset` ask for a page. */
function selectMovements(query: Query) {
  const from = parseBound(query.from)
  // A day without a time ends the list with its last moment.
  const lastDay = readDay(query.to)?.toString()
  const to = lastDay ? parseDateRange(lastDay, lastDay).dateEnd : parseBound(query.to)
  return getDataSource()
    .selectFrom("financial_movements")
    .selectAll()
    .$if(from !== undefined, (rows) => rows.where("created_at", ">=", from!))
    .$if(to !== undefined, (rows) => rows.where("created_at", "<=", sql<Date>`${to}`))
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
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
    union all select 'cash_register:' || register.id, ${PERSON_NAME}
      from cash_register register join users on users.id = register.user_id
        left join employees on employees.user_id = users.id`.execute(getDataSource())
  const names = new Map(rows.map(({ account, name }) => [account, name]))
  return (type: string | null, id: number | null) =>
    id === null ? null : names.get(`${type}:${id}`) || UNNAMED.get(type) || null
}

export async function listTreasuryMovements(query: Query): Promise<TreasuryMovement[]> {
  const [movements, nameOf] = await Promise.all([selectMovements(query).execute(), buildNameResolver()])
  return movements.map((movement) => ({
    ...withIsoMoments(movement),
    source_name: nameOf(movement.source_type, movement.source_id),
    destination_name: nameOf(movement.destination_type, movement.destination_id),
  }))
}
