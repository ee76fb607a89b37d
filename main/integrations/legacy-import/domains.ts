/*
 * Describes, table by table, how rows of an older installation become rows of this one: which
 * columns are taken, what conversion each goes through and which are worked out from the result.
 * `domain` builds the entries and lets the compiler check their names against `Database`.
 * `ALL_DOMAINS` puts them in the order in which they have to be filled, so a new table belongs
 * after those it points to. Nothing here touches a database: the entries are data for the code
 * that runs the import.
 */
import type { Database } from "../../database/tables.ts"
import type { Row } from "../whole-rows.ts"
import { asRead, type Conversion, toBool, toDate, toDay, toNumber, toOptionalDate } from "./conversions.ts"

/** A table of an older installation, which fills ours of the same name. Columns that are not named here are left behind. */
export interface Domain {
  /**
   * Being a key of `Database`, it cannot name a table that this installation does not have.
   */
  name: keyof Database
  /**
   * The keys are plain strings here, because entries for different tables share one list; `domain`
   * has checked them by then.
   */
  columns: Record<string, Conversion>
  /** Columns that the older installation lacks, made from the converted row. */
  derived: Record<string, (row: Row) => unknown>
}

/**
 * `keyof` alone could also stand for numbers or symbols, which are no use as column names.
 */
type Column<Table extends keyof Database> = keyof Database[Table] & string

/**
 * Columns in `copied` go through `asRead`, which passes a value on unchanged but refuses bytes and
 * infinity; those in `converted` bring a conversion of their own. The type parameter ties both to
 * one table, so a misspelt column does not compile. The names in `derived` are plain strings and
 * get no such check. Its functions see converted values: `sold_at` of a `SALE` takes over the
 * `created_at` that `toDate` has already made, and is null for other ticket types.
 */
function domain<Table extends keyof Database>(
  name: Table,
  copied: Column<Table>[],
  converted: { [Name in Column<Table>]?: Conversion },
  derived: Domain["derived"] = {},
): Domain {
  // `id` is added for each table, so no entry lists it. `converted` is spread last and wins over
  // `copied` where both name a column. For `wallets` this gives `id`, `name` and the author's
  // columns `asRead`, and `balance` `toNumber`: an empty balance becomes 0, while an empty name
  // stays as it was stored.
  const columns = { ...Object.fromEntries(["id", ...copied].map((column) => [column, asRead])), ...converted }
  return { name, columns, derived }
}

/**
 * `as const` keeps the two names as literals; as a plain `string[]` they would not pass for
 * columns of a table.
 */
const AUTHOR = ["created_by", "created_by_id"] as const
/**
 * For tables that have both columns; one with `created_at` alone names it itself. `toDate` never
 * gives null: an empty time becomes the moment of the import, while `2024-03-05 23:30:00` is read
 * as 23:30 UTC.
 */
const TIMES = { created_at: toDate, updated_at: toDate }

/** An older installation kept no recipes, and a combo without one cannot be sold. */
const withoutCombos: Conversion = (type) => (type === "COMBO" ? "SIMPLE" : type)

/** The column is unique: it takes any number of nulls, but only one empty text. */
const textOrNull: Conversion = (text) => (typeof text === "string" && text) || null

/** Each after those that it refers to. */
export const ALL_DOMAINS: readonly Domain[] = [
  domain("app_settings", ["key", "value"], TIMES),
  domain("ticket_settings", ["prefix", "current_number", "ticket_type"], TIMES),
  domain("users", ["name", "lastname", "email", "password", "type"], { balance: toNumber, ...TIMES }),
  domain("companies", ["name", "owner_id", "document_number", "address", "email", "phone_number"], {
    balance: toNumber,
    ...TIMES,
  }),
  domain("banks", ["name", "account_number", "account_type", ...AUTHOR], {
    balance: toNumber,
    available_in_pos: toBool,
    is_archived: toBool,
    ...TIMES,
  }),
  domain("wallets", ["name", ...AUTHOR], { balance: toNumber, is_archived: toBool, ...TIMES }),
  domain("packagings", ["name", "value", ...AUTHOR], { is_archived: toBool, ...TIMES }),
  domain("employees", ["name", "phone", "email", "address", "username", "password", ...AUTHOR], {
    login_enabled: toBool,
    is_archived: toBool,
    ...TIMES,
  }),
  domain("customers", ["person_type", "name", "email", "phone", "doc_number", "address", ...AUTHOR], {
    balance: toNumber,
    ...TIMES,
  }),
  domain(
    "products",
    [
      "name",
      "bar_code",
      "sku_code",
      "description",
      "stock",
      "parent_id",
      "packaging_id",
      "hash",
      "updated_by",
      "updated_by_id",
      ...AUTHOR,
    ],
    { cost: toNumber, product_type: withoutCombos, show_in_pos: toBool, archived: toBool, ...TIMES },
  ),
  domain("cash_register", ["user_id"], { balance: toNumber, opened_at: toDate, updated_at: toDate }),
  domain("product_prices", ["product_id", "sale_price", ...AUTHOR], {
    profit: toNumber,
    margin: toNumber,
    ...TIMES,
  }),
  domain(
    "sale_invoices",
    [
      "ticket_type",
      "ticket_number",
      "total",
      "cost",
      "profit",
      "margin",
      "customer_id",
      "customer_name",
      "sale_number",
      ...AUTHOR,
    ],
    { is_deleted: toBool, ...TIMES },
    { sold_at: (row) => (row.ticket_type === "SALE" ? (row.created_at ?? toDate(null)) : null) },
  ),
  domain("expenses", ["amount", "description", "source_type", "source_id", "source_name", ...AUTHOR], {
    is_archived: toBool,
    ...TIMES,
  }),
  domain(
    "sale_invoice_lines",
    [
      "invoice_id",
      "item_id",
      "name",
      "cost",
      "price",
      "quantity",
      "total",
      "profit",
      "margin",
      "price_mode",
      "price_position",
    ],
    { created_at: toDate },
  ),
  domain(
    "sale_payments",
    ["invoice_id", "payment_method", "amount_due", "amount_paid", "bank_id", "bank_name", ...AUTHOR],
    { change_amount: toNumber, offline_created_at: toOptionalDate, uuid: textOrNull, created_at: toDate },
  ),
  domain("sale_credits", ["invoice_id", "total_amount", "balance", "status"], {
    paid_amount: toNumber,
    due_date: toDay,
    ...TIMES,
  }),
  domain(
    "credit_notes",
    ["note_number", "note_type", "operation_type", "original_invoice_id", "total", "reason", ...AUTHOR],
    { ...TIMES },
  ),
  domain(
    "financial_movements",
    [
      "amount",
      "movement_type",
      "concept",
      "description",
      "source_type",
      "source_id",
      "destination_type",
      "destination_id",
      "reference_code",
      ...AUTHOR,
    ],
    { created_at: toDate },
  ),
  domain(
    "cash_register_log",
    [
      "cash_register_id",
      "movement_type",
      "direction",
      "amount",
      "invoice_id",
      "payment_id",
      "credit_note_id",
      "description",
      ...AUTHOR,
    ],
    { affects_balance: toBool, is_credit_related: toBool, created_at: toDate },
  ),
  domain(
    "credit_note_lines",
    ["credit_note_id", "original_line_id", "item_id", "name", "cost", "price", "quantity", "total"],
    { created_at: toDate },
  ),
  domain("correction_sources", ["credit_note_id", "source_type", "source_id", "source_name", ...AUTHOR], {
    created_at: toDate,
  }),
]
