/*
 * Keeps the suppliers: request bodies come in through `parseSupplier`, and rows go out through
 * `toView`, which also turns a row that was not found into the 404. The reads, the summary and the
 * changes made by request pass over archived suppliers, so to a client archiving looks like
 * deletion while the row stays. `changeSupplierDebt` stands apart: it works inside the caller's
 * transaction and ignores the archive flag, since old purchases can still be paid.
 */
import { sql } from "kysely"
import { z } from "zod"
import { type Decimal, evolutionOf, roundMoney } from "../../../common/amounts.ts"
import { businessToday, firstOfMonth, startOfDay } from "../../../common/business-day.ts"
import { invalidInput, notFound } from "../../../common/business-error.ts"
import {
  ACCOUNT_DOCUMENT_TYPES,
  type SupplierAnalytics,
  type SupplierPaymentAccount,
  type SupplierView,
} from "../../../common/purchasing/suppliers.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { noteLocks } from "../../database/row-locks.ts"
import type { Filled, Supplier } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { optionalText, parseBody, requiredText } from "../../service-access/rest/request-values.ts"

/**
 * The accounts are left as unknown values here, so that `parseAccount` can check them one by one
 * and say which one is wrong. Null or no list at all is accepted and means no accounts.
 */
const supplierSchema = z.object({
  legal_name: requiredText("La razón social es requerida"),
  broker: optionalText("El asesor"),
  address: optionalText("La dirección"),
  phone: optionalText("El teléfono"),
  doc_number: optionalText("El documento"),
  email: optionalText("El correo"),
  payment_accounts: z.array(z.unknown(), "payment_accounts debe ser un arreglo").nullish(),
} satisfies Filled<Supplier, "accumulated_debt" | "credit_balance">)

/**
 * The agreement number is the one lenient field: a value that does not pass becomes null, while a
 * fault in another field refuses the whole supplier. Fields not named here are dropped.
 */
const accountSchema = z.object({
  entity_name: requiredText("entidad requerida"),
  account_type: requiredText("tipo de cuenta requerido"),
  account_number: requiredText("número de cuenta requerido"),
  document_type: z.enum(ACCOUNT_DOCUMENT_TYPES, "document_type debe ser CC o NIT"),
  document_number: requiredText("número de documento requerido"),
  agreement_number: optionalText("El convenio").catch(null),
})

function parseAccount(sent: unknown, place: number): SupplierPaymentAccount {
  const { data, error } = accountSchema.safeParse(sent)
  if (!error) return data
  // Only the first issue is told. An empty path means that the value itself is no object: null in
  // first place gives "Cuenta #1 inválida", whereas a blank number in the second account gives
  // "Cuenta #2: número de cuenta requerido".
  const { path, message } = error.issues[0]!
  throw invalidInput(`Cuenta #${place + 1}${path.length > 0 ? `: ${message}` : " inválida"}`)
}

function parseSupplier(body: unknown) {
  const { payment_accounts, ...texts } = parseBody(supplierSchema, body)
  // `map` hands over the index as `place`, counted from 0. The list is turned into JSON text for
  // the column, and a body without accounts yields an empty list, which on an update replaces the
  // stored one.
  return { ...texts, payment_accounts: JSON.stringify((payment_accounts ?? []).map(parseAccount)) }
}

function toView(supplier: Supplier | undefined): SupplierView {
  if (!supplier) throw notFound("Proveedor no encontrado")
  // The author's id and the time of the last change are taken out so that they do not travel with
  // the view.
  const { created_by_id: _author, updated_at: _updated, payment_accounts, created_at, ...columns } = supplier
  return {
    ...columns,
    payment_accounts: Array.isArray(payment_accounts) ? payment_accounts : [],
    created_at: created_at.toISOString(),
  }
}

const selectActive = () => getDataSource().selectFrom("suppliers").where("is_archived", "=", false)

export const listSuppliers = async (): Promise<SupplierView[]> =>
  (await selectActive().selectAll().orderBy("created_at", "desc").orderBy("id", "desc").execute()).map(toView)

export const getSupplier = async (id: number): Promise<SupplierView> =>
  toView(await selectActive().selectAll().where("id", "=", id).executeTakeFirst())

export async function createSupplier(body: unknown): Promise<SupplierView> {
  // The stamp comes from the acting user. The body cannot supply one, because the schema drops
  // fields that it does not name.
  const supplier = { ...parseSupplier(body), ...stampOf(getCurrentUser()) }
  return toView(
    await inTransaction((tx) =>
      tx.insertInto("suppliers").values(supplier).returningAll().executeTakeFirst(),
    ),
  )
}

/**
 * The archive flag is tested in the update itself. A supplier archived a moment earlier matches no
 * row, nothing is written, and `toView` throws the 404; a second archiving ends the same way.
 */
const changeSupplier = async (id: number, values: ReturnType<typeof parseSupplier> | { is_archived: true }) =>
  toView(
    await getDataSource()
      .updateTable("suppliers")
      .set({ ...values, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .where("is_archived", "=", false)
      .returningAll()
      .executeTakeFirst(),
  )

export async function updateSupplier(id: number, body: unknown): Promise<SupplierView> {
  // Looked up first so that an unknown or archived supplier is answered with 404 even when the
  // body is invalid too.
  await getSupplier(id)
  return changeSupplier(id, parseSupplier(body))
}

/** Whatever is owed to it: its purchases stay, and can still be paid. */
export async function archiveSupplier(id: number): Promise<{ archived: true }> {
  await changeSupplier(id, { is_archived: true })
  return { archived: true }
}

export async function getSupplierAnalytics(): Promise<SupplierAnalytics> {
  const first = firstOfMonth(businessToday())
  const thisMonth = startOfDay(first)
  // Going back from the first of the month gives a whole calendar month of whatever length: on 15
  // March the bounds are 1 February and 1 March.
  const lastMonth = startOfDay(Temporal.PlainDate.from(first).subtract({ months: 1 }).toString())
  // The two periods meet without overlap: a supplier created exactly at `thisMonth` is new and not
  // in `previous`. A sum over no rows is null, hence the `coalesce`. `previous` serves only for
  // the comparison and is not sent.
  const { previous, ...figures } = await selectActive()
    .select([
      sql<number>`count(*)`.as("suppliers_count"),
      sql<number>`count(*) filter (where created_at >= ${thisMonth})`.as("new_suppliers"),
      sql<number>`count(*) filter (where created_at >= ${lastMonth} and created_at < ${thisMonth})`.as(
        "previous",
      ),
      sql<number>`coalesce(sum(accumulated_debt), 0)`.as("total_debt"),
      sql<number>`coalesce(sum(credit_balance), 0)`.as("total_credit_balance"),
    ])
    .executeTakeFirstOrThrow()
  return { ...figures, evolution: evolutionOf(figures.new_suppliers, previous) }
}

/** Adds the (signed) amount to what a supplier is owed. A supplier is the last thing that a transaction locks. */
export async function changeSupplierDebt(tx: Tx, supplierId: number, change: Decimal.Value): Promise<void> {
  // Rounded before the test for zero, so a change of less than half a cent neither writes nor
  // locks the row.
  const amount = roundMoney(change)
  if (amount === 0) return
  noteLocks(tx, "suppliers", [supplierId])
  // The database does the adding, so two transactions that change the same supplier add up instead
  // of overwriting each other. A negative amount lowers the debt.
  await tx
    .updateTable("suppliers")
    .set({ accumulated_debt: sql<number>`accumulated_debt + ${amount}::numeric` })
    .where("id", "=", supplierId)
    .execute()
}
