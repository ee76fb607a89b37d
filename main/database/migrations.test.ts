/*
 * Runs the database's migrations against PostgreSQL and compares what comes out, in schema and in
 * rows, with literal expectations. The public schema is emptied before each test, so tests share a
 * connection but no tables, and generated ids start again at 1, which many of the planted rows
 * rely on. The first tests cover a fresh start, a failing step, a database from a newer version
 * and the reversal of the whole chain. The rest go through `upgrade`, which stops just before a
 * named migration, plants rows in the schema of that moment and then runs what remains.
 */
import { sql } from "kysely"
import { beforeEach, describe, expect, test, vi } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { getDataSource } from "./data-source.ts"
import { initDataSource } from "./init-data-source.ts"
import { plainSql } from "./migration.ts"
import { migrations } from "./migrations/index.ts"
import { applyMigrations } from "./migrator.ts"
import { buildSyntheticEmail } from "./shop/synthetic-email.ts"

useTestDatabase({ empty: true })

/**
 * The order of the keys is the order of the migrations, and `upgrade` and the reversing test both
 * index into it. The cast is needed because `Object.keys` returns plain strings.
 */
const names = Object.keys(migrations) as (keyof typeof migrations)[]

/**
 * Sends the text as it is, without parameters, so values have to be written into the SQL. `Row` is
 * the caller's claim about the result and nothing checks it. Callers that send several statements
 * ignore what comes back.
 */
async function query<Row = Record<string, unknown>>(text: string): Promise<Row[]> {
  return (await sql.raw<Row>(text).execute(getDataSource())).rows
}

/** Tables, columns, constraints, indexes and types as they stand. */
async function describeSchema(): Promise<string[]> {
  // Each fact becomes one line of text and `order by 1` sorts the whole union, so two snapshots
  // can be compared without regard to the order of creation. A column's position isn't part of its
  // line, so one that is dropped and added again at the end counts as the same. Not-null
  // constraints (`contype` 'n') are left out because `is_nullable` already tells them. Enum labels
  // are joined in their sort order, so a changed order shows as a difference.
  const rows = await query<{ line: string }>(`
    select concat_ws(' ', table_name, column_name, format_type(atttypid, atttypmod), is_nullable, column_default) as line
    from information_schema.columns join pg_attribute on attrelid = table_name::regclass and attname = column_name
    where table_schema = 'public'
    union all
    select concat_ws(' ', conrelid::regclass, pg_get_constraintdef(oid)) from pg_constraint
    where connamespace = 'public'::regnamespace and contype <> 'n'
    union all
    select indexdef from pg_indexes where schemaname = 'public'
    union all
    select concat_ws(' ', typname, string_agg(enumlabel, ' ' order by enumsortorder))
    from pg_enum join pg_type on pg_type.oid = enumtypid group by typname
    order by 1`)
  return rows.map(({ line }) => line)
}

beforeEach(async () => {
  // The cascade takes tables, sequences and enum types along, and `schema_migrations` too, so the
  // next run finds no step recorded as applied.
  await query("drop schema public cascade; create schema public")
})

test("an empty database gets the whole schema and the essential rows; a current one stays as it is", async () => {
  // Keeps the output quiet and collects the calls, which are compared below.
  const log = vi.spyOn(console, "log").mockReturnValue()
  await initDataSource()
  // The last 13 characters of a name are its number. As they all have the same length, sorting
  // them as text gives the same order as sorting them as numbers, so this fails when a migration
  // is listed out of turn.
  expect(names.map((name) => name.slice(-13))).toEqual(names.map((name) => name.slice(-13)).toSorted())
  expect(log.mock.calls).toEqual([
    [`[DB] ${names.length} migración(es) aplicada(s): ${names.join(", ")}`],
    ["[DB] Seeds esenciales verificados"],
  ])
  // `keys` counts the permissions of each role. A migration that adds or removes a permission key
  // for one of these roles has to change the number here.
  expect(
    await query(
      "select name, jsonb_array_length(permissions) as keys, is_editable, is_system from roles order by name",
    ),
  ).toEqual([
    { name: "Administrador", keys: 22, is_editable: false, is_system: true },
    { name: "Cajero", keys: 12, is_editable: true, is_system: true },
    { name: "Vendedor", keys: 2, is_editable: true, is_system: true },
  ])

  // Puts both tables into one list of pairs. The enum has to be cast to text, because a union
  // needs matching types in each column.
  const stored = () =>
    query(
      "select key as name, value from app_settings union all select prefix, ticket_type::text from ticket_settings",
    )
  expect(await stored()).toHaveLength(10)
  // Changes one row of each table as a shop would, so that a second start that wrote its defaults
  // again would be caught.
  await query(`
    update app_settings set value = 'true' where key = 'pos_margins_enabled';
    update ticket_settings set prefix = 'PEDIDO' where ticket_type = 'ORDER'`)
  const edited = await stored()
  // Forgets the calls of the first start, so that index 0 below is the first line of the second.
  log.mockClear()
  await initDataSource()
  expect(log.mock.calls[0]).toEqual(["[DB] Esquema al día — sin migraciones pendientes"])
  expect(await stored()).toEqual(edited)
})

// The three steps here are made up, so the outcome doesn't depend on the real migrations. The
// second creates its table before it fails, which leaves something to roll back.
test("a failing migration leaves no trace, and the next start goes on from there", async () => {
  const create = (table: string, then = "") => plainSql(`create table ${table} (id int); ${then}`, "")
  const [first, second, third] = ["First1000000000001", "Second1000000000002", "Third1000000000003"] as const
  const broken = { [first]: create("a"), [second]: create("b", "select no_such_thing"), [third]: create("c") }
  await expect(applyMigrations(broken)).rejects.toThrow("no_such_thing")
  // Table "a" stays because the first step was committed before the second began. "b" is gone
  // although its `create table` had succeeded, and "c" was never reached.
  expect(await query("select tablename from pg_tables where schemaname = 'public' order by 1")).toEqual([
    { tablename: "a" },
    { tablename: "schema_migrations" },
  ])
  // With the second step mended, the run returns just the names it applied. Running the first
  // again would fail, as table "a" exists.
  expect(await applyMigrations({ ...broken, [second]: create("b") })).toEqual([second, third])
})

test("what a newer version has written is left to that version", async () => {
  await applyMigrations()
  // Records a step that this list of migrations doesn't have, as a later version would have left
  // it. The start must refuse instead of working on a schema it doesn't know.
  await query("insert into schema_migrations values ('AddColours2000000000000', 2000000000000)")
  await expect(initDataSource()).rejects.toThrow("Los datos son de una versión más nueva de Tendalix.")
})

test("every reversing step gives back the schema of before", async () => {
  // What a step leaves on purpose: enum values that rows may hold, and columns that older databases had or lacked.
  const essence = async () =>
    (await describeSchema()).filter(
      (line) => !/^ticket_setting_type |is_weighted|is_editable|schema_migrations/.test(line),
    )
  // A stack of snapshots, each taken before its migration runs. With steps A, B and C it holds the
  // empty schema, the one after A and the one after B, so undoing C must give back the one after
  // B.
  const stages: string[][] = []
  for (const name of names) {
    stages.push(await essence())
    // One migration is applied at a time, since a snapshot is needed between each two.
    await applyMigrations({ [name]: migrations[name] })
  }
  for (const name of names.toReversed()) {
    // Calls `down` directly in its own transaction, newest first, because a step can be undone
    // only from the schema that it left. The record in `schema_migrations` plays no part, and the
    // filter above keeps that table out of the comparison.
    await getDataSource().transaction().execute(migrations[name].down)
    expect(await essence(), `after reversing ${name}`).toEqual(stages.pop())
  }
})

describe("an older database keeps its data", () => {
  /** Stores the rows just before the migration runs, then brings the database up to date. */
  async function upgrade(before: keyof typeof migrations, rows: string) {
    const position = names.indexOf(before)
    // The slice ends before `position`, so the named migration hasn't run when the rows go in. The
    // SQL in `rows` must therefore fit the tables and columns of that moment, not today's.
    await applyMigrations(Object.fromEntries(Object.entries(migrations).slice(0, position)))
    await query(rows)
    // The second run must return exactly the remaining names, starting with `before`. This shows
    // that the migration under test ran after the rows were there and that no earlier one was
    // repeated.
    expect(await applyMigrations()).toEqual(names.slice(position))
  }

  // ORDER becomes PENDING and PURCHASE becomes RECEIVED. The first purchase was made at 03:04:05,
  // so an `invoice_date` cut down to the day would not equal `created_at`.
  test("purchases keep their state under its new name and take their date from their creation", async () => {
    await upgrade(
      "PurchaseReceiveAndPayments1782000000000",
      `insert into suppliers (legal_name) values ('Lácteos');
      insert into purchases (purchase_number, supplier_id, supplier_name, status, created_at) values
        ('C-1', 1, 'Lácteos', 'ORDER', '2024-01-02 03:04:05Z'), ('C-2', 1, 'Lácteos', 'PURCHASE', '2024-02-02Z')`,
    )
    expect(
      await query("select status, invoice_date = created_at as dated from purchases order by id"),
    ).toEqual([
      { status: "PENDING", dated: true },
      { status: "RECEIVED", dated: true },
    ])
  })

  test("settings that belong to each machine go", async () => {
    // Four of the five keys must be deleted and `pos_margins` must stay. The default settings
    // don't appear in the result because `upgrade` applies migrations without the seeds of
    // `initDataSource`.
    await upgrade(
      "CleanLegacyAppSettings1785000000000",
      `insert into app_settings (key, value) values
        ('mode_red', 'x'), ('is_server', 'x'), ('server_ip', 'x'), ('app_color_mode', 'x'), ('pos_margins', 'x')`,
    )
    expect(await query("select key from app_settings")).toEqual([{ key: "pos_margins" }])
  })

  test("employees who may sign in get an account, or the one that has their address", async () => {
    // Luz already has a user with the address made from her username, so she must be linked to it
    // and not get a second one. Iván has none and gets a new one. Each of the other four lacks one
    // condition: sign-in enabled, not archived, a username or a password.
    await upgrade(
      "EmployeeUserLinkAndCashBase1789000000000",
      `insert into users (name, lastname, email, password, type)
        values ('Luz', '', '${buildSyntheticEmail("luz")}', 'hash', 'employee');
      insert into employees (name, username, password, login_enabled, is_archived, created_by, created_by_id) values
        ('Luz', 'luz', 'hash', true, false, 'Ana', 1), ('Iván', 'ivan', 'secret', true, false, 'Ana', 1),
        ('Sin acceso', 'a', 'hash', false, false, 'Ana', 1), ('Archivada', 'b', 'hash', true, true, 'Ana', 1),
        ('Sin usuario', null, 'hash', true, false, 'Ana', 1), ('Sin clave', 'c', null, true, false, 'Ana', 1);
      insert into cash_register (balance) values (10)`,
    )
    // The left join keeps employees without an account, whose user columns are then all null.
    // Iván's password arrives as it was stored, which shows that the step copies the value and
    // doesn't hash it again.
    expect(
      await query(
        `select users.* from employees left join users on users.id = user_id order by employees.id`,
      ),
    ).toMatchObject([
      { id: 1 },
      {
        name: "Iván",
        lastname: "",
        email: buildSyntheticEmail("ivan"),
        password: "secret",
        type: "employee",
        balance: 0,
      },
      ...Array(4).fill({ id: null }),
    ])
    // Luz's earlier user and Iván's new one make two; a third would mean that Luz got a duplicate.
    expect(await query("select count(*) from users")).toEqual([{ count: 2 }])
    // The opening base starts at 0 and isn't taken from the register's balance of 10.
    expect(await query("select base_amount from cash_register")).toEqual([{ base_amount: 0 }])
  })

  test("periods of fixed expenses get their balance, and expenses their period", async () => {
    // A paid period counts its whole amount as paid, so 100 gives 100 and 0. A pending one still
    // owes it all, so 100 gives 0 and 100. A pending period of amount 0 owes nothing.
    await upgrade(
      "AddFixedExpensePeriodBalance1790100000000",
      `insert into fixed_expenses (name, amount, period_unit, period_quantity, start_date, created_by)
        values ('Arriendo', 100, 'month', 1, now(), 'Ana');
      insert into fixed_expense_periods (fixed_expense_id, period_number, due_at, amount, status) values
        (1, 1, now(), 100, 'PAID'), (1, 2, now(), 100, 'PENDING'), (1, 3, now(), 0, 'PENDING')`,
    )
    expect(await query("select paid_amount, balance from fixed_expense_periods order by id")).toEqual([
      { paid_amount: 100, balance: 0 },
      { paid_amount: 0, balance: 100 },
      { paid_amount: 0, balance: 0 },
    ])
  })

  test("payments of fixed expenses are told apart and linked to their period", async () => {
    // Two payments, 40 and 60, make up the 100 of one period, but the period stores a single
    // `expense_id`, here 2. So the first payment is marked as fixed and yet gets no period. The
    // third, in lower case and without a period number in its text, is taken for an ordinary
    // expense.
    await upgrade(
      "AddIsFixedToExpenses1790300000000",
      `insert into expenses (amount, description, source_type, source_id, created_by, created_by_id) values
        (40, 'Gasto fijo: Arriendo — periodo 1', 'bank', 1, 'Ana', 1),
        (60, 'Gasto fijo: Arriendo — periodo 1', 'bank', 1, 'Ana', 1), (5, 'gasto fijo: café', 'bank', 1, 'Ana', 1);
      insert into fixed_expenses (name, amount, period_unit, period_quantity, start_date, created_by)
        values ('Arriendo', 100, 'month', 1, now(), 'Ana');
      insert into fixed_expense_periods
        (fixed_expense_id, period_number, due_at, amount, paid_amount, balance, status, expense_id)
        values (1, 1, now(), 100, 100, 0, 'PAID', 2)`,
    )
    expect(await query("select is_fixed, fixed_expense_period_id from expenses order by id")).toEqual([
      { is_fixed: true, fixed_expense_period_id: null },
      { is_fixed: true, fixed_expense_period_id: 1 },
      { is_fixed: false, fixed_expense_period_id: null },
    ])
  })

  test("products that share a code are told apart, and combos without a recipe become simple", async () => {
    // The lowest id keeps the shared code and the others get the first free number from 2 on.
    // Product 9 would become A2, but product 10 holds that, so it becomes A3 and product 11
    // becomes A4. Bar code 77 turns into 772 for product 11. Empty and null codes are no
    // duplicates and stay as they are.
    await upgrade(
      "AddProductCodeUniqueIndexes1790500000000",
      `insert into products (id, name, sku_code, bar_code, product_type, created_by) values
        (4, 'a', 'A', '', 'SIMPLE', 'Ana'), (9, 'b', 'A', '', 'COMBO', 'Ana'), (10, 'c', 'A2', '77', 'SIMPLE', 'Ana'),
        (11, 'd', 'A', '77', 'SIMPLE', 'Ana'), (12, 'e', null, null, 'SIMPLE', 'Ana')`,
    )
    expect(await query("select id, sku_code, bar_code, product_type from products order by id")).toEqual([
      { id: 4, sku_code: "A", bar_code: "", product_type: "SIMPLE" },
      { id: 9, sku_code: "A3", bar_code: "", product_type: "SIMPLE" },
      { id: 10, sku_code: "A2", bar_code: "77", product_type: "SIMPLE" },
      { id: 11, sku_code: "A4", bar_code: "772", product_type: "SIMPLE" },
      { id: 12, sku_code: null, bar_code: null, product_type: "SIMPLE" },
    ])
  })

  test("tickets get back their timeline and the moment of their sale", async () => {
    // The four tickets cover a sale on credit, a voided sale with credit notes, a voided order
    // without any, and a sale without payments. Every `updated_at` lies on the 9th, so a date
    // taken from there can be told from the others.
    await upgrade(
      "AddProductCodeUniqueIndexes1790500000000",
      `insert into sale_invoices
        (id, ticket_type, ticket_number, total, cost, profit, margin, is_deleted, created_by, created_at, updated_at)
      values
        (1, 'SALE', 'V-1', 100, 0, 100, 100, false, 'Ana', '2025-01-01 08:00:00.123456Z', '2025-01-09Z'),
        (2, 'SALE', 'V-2', 100, 0, 100, 100, true, 'Ana', '2025-01-02Z', '2025-01-09Z'),
        (3, 'ORDER', 'P-3', 100, 0, 100, 100, true, null, '2025-01-03Z', '2025-01-09Z'),
        (4, 'SALE', 'V-4', 100, 0, 100, 100, false, 'Ana', '2025-01-04Z', '2025-01-09Z');
      insert into sale_payments (invoice_id, payment_method, amount_due, amount_paid, created_by, created_at) values
        (1, 'CASH', 30, 50, 'Luz', '2025-01-01 09:00Z'), (1, 'TRANSFER', 70, 70, 'Iván', '2025-01-05Z'),
        (2, 'CASH', 100, 100, 'Luz', '2025-01-02 10:00Z');
      insert into sale_credits (invoice_id, total_amount, paid_amount, balance, due_date, status, created_at, updated_at)
        values (1, 70, 70, 0, '2025-02-01', 'PAID', '2025-01-01 09:00Z', '2025-01-05Z');
      insert into credit_notes (note_number, note_type, operation_type, original_invoice_id, total, created_at) values
        ('NC-1', 'CREDIT', 'PARTIAL_VOID', 2, 10, '2025-01-05Z'), ('NC-2', 'CREDIT', 'FULL_VOID', 2, 90, '2025-01-06Z')`,
    )
    // The time is formatted in the database because a JavaScript `Date` keeps milliseconds only
    // and would lose the .123456. Fixing the zone to UTC makes the text independent of the
    // session.
    const events = await query(`
      select concat_ws(' ', sale_invoice_id, event_type, amount, created_by,
        to_char(created_at at time zone 'UTC', 'DD HH24:MI:SS.US')) as event
      from sale_status_history order by id`)
    // The first payment counts with the 30 that were due, not the 50 handed over. Payments are
    // installments on ticket 1, which has a credit, and a collection on ticket 2, which has none.
    // Ticket 1 is PAID when its credit was last updated. Ticket 2 is voided on the 6th, the date
    // of the full void and not of the partial one; ticket 3 has no note and falls back to its
    // `updated_at`. Missing authors and amounts simply leave no word in the line.
    expect(events.map(({ event }) => event)).toEqual([
      "1 CREATED Ana 01 08:00:00.123456",
      "1 INSTALLMENT 30.00 Luz 01 09:00:00.000000",
      "1 INSTALLMENT 70.00 Iván 05 00:00:00.000000",
      "1 CREDIT_OPENED 70.00 Ana 01 09:00:00.000000",
      "1 PAID Ana 05 00:00:00.000000",
      "2 CREATED Ana 02 00:00:00.000000",
      "2 COLLECTED 100.00 Luz 02 10:00:00.000000",
      "2 VOIDED Ana 06 00:00:00.000000",
      "3 CREATED 03 00:00:00.000000",
      "3 VOIDED 09 00:00:00.000000",
      "4 CREATED Ana 04 00:00:00.000000",
    ])
    // A sale dates from its first payment, so ticket 1 gets 09:00 and not its creation at 08:00.
    // Being voided doesn't take the date from ticket 2. An order was never sold and gets null, and
    // a sale without payments falls back to its creation.
    expect(await query("select sold_at from sale_invoices order by id")).toEqual([
      { sold_at: new Date("2025-01-01T09:00Z") },
      { sold_at: new Date("2025-01-02T10:00Z") },
      { sold_at: null },
      { sold_at: new Date("2025-01-04T00:00Z") },
    ])
  })

  test("a reversed payment doesn't date a sale, and a timeline that exists isn't rebuilt", async () => {
    // The sale's single payment is voided, so `sold_at` must be the creation on the 1st and not
    // the payment's date on the 2nd.
    await upgrade(
      "AddSoldAtToSaleInvoices1791700000000",
      `insert into sale_invoices (ticket_type, ticket_number, total, cost, profit, margin, created_at)
        values ('SALE', 'V-1', 100, 0, 100, 100, '2025-01-01Z');
      insert into sale_payments (invoice_id, payment_method, amount_due, amount_paid, is_voided, created_at)
        values (1, 'CASH', 100, 100, true, '2025-01-02Z');
      insert into sale_status_history (sale_invoice_id, event_type) values (1, 'CREATED')`,
    )
    expect(await query("select sold_at from sale_invoices")).toEqual([
      { sold_at: new Date("2025-01-01T00:00Z") },
    ])
    // Runs the step by hand, since `applyMigrations` would pass over it as already applied. The
    // ticket has an event, so no second CREATED may appear.
    await getDataSource().transaction().execute(migrations.AddSaleStatusHistory1791600000000.up)
    expect(await query("select event_type from sale_status_history")).toEqual([{ event_type: "CREATED" }])
  })

  const formerCajero =
    '["canAccessPOS", "canAccessCustomers", "canAccessExpenses", "canAccessClientsReport", "canAccessSalesReport"]'
  // The step replaces the permissions only when they are the five former keys, in whatever order,
  // and the role then has 12. One key appended twice gives 5 + 1 = 6 entries, which is no longer
  // that set, so it stays at 6, just as a list of one stays at 1.
  test.each([
    { held: "the former keys in another order", permissions: `'${formerCajero}'`, keys: 12 },
    { held: "one of them twice", permissions: `'${formerCajero}'::jsonb || '["canAccessPOS"]'`, keys: 6 },
    { held: "keys of the user's choice", permissions: `'["canAccessPOS"]'`, keys: 1 },
  ])("a Cajero with $held ends with $keys keys", async ({ permissions, keys }) => {
    // Besides the Cajero, the shop has its own seller's role, written with spaces and in lower
    // case, which must be recognised so that no second Vendedor appears. The Inventarista is held
    // by nobody and must be gone afterwards.
    await upgrade(
      "AddRoleIsEditable1791300000000",
      `update roles set permissions = ${permissions} where name = 'Cajero';
      update roles set name = ' vendedor ', is_system = false where name = 'Vendedor';
      insert into roles (name, is_system) values ('Inventarista', true)`,
    )
    expect(
      await query("select name, jsonb_array_length(permissions) as keys from roles order by name"),
    ).toEqual([
      { name: " vendedor ", keys: 2 },
      { name: "Administrador", keys: 22 },
      { name: "Cajero", keys },
    ])
  })

  test("an Inventarista that an employee holds stays", async () => {
    // Here an employee holds the role, so deleting it would take the role from her. Spaces and
    // capitals in the name make sure that the match doesn't depend on spelling.
    await upgrade(
      "AddRoleIsEditable1791300000000",
      `insert into roles (id, name, is_system) values (50, ' INVENTARISTA', true);
      insert into employees (name, created_by, created_by_id, role_id) values ('Luz', 'Ana', 1, 50)`,
    )
    expect(await query("select role_id from employees")).toEqual([{ role_id: 50 }])
  })

  // `rows` changes the roles before the step that picks the default, and `keeps` is the name it
  // must then pick. A renamed factory role wins over a role that the shop itself called
  // "vendedor", so the name alone doesn't decide.
  test.each([
    { held: "its first name", rows: "", keeps: "Vendedor" },
    {
      held: "another name",
      rows: "update roles set name = 'Mesero' where name = 'Vendedor'",
      keeps: "Mesero",
    },
    {
      held: "another name, beside one of the shop's own",
      rows: `update roles set name = 'Mesero' where name = 'Vendedor'; insert into roles (name) values ('vendedor')`,
      keeps: "Mesero",
    },
    {
      held: "been the shop's own since before the factory's roles",
      rows: `update roles set is_system = false where name = 'Vendedor';
        insert into roles (name, is_system) values ('Inventarista', true)`,
      keeps: "Vendedor",
    },
    { held: "never been there", rows: "delete from roles where name = 'Vendedor'", keeps: undefined },
  ])("the seller's role that has $held stays the one for new employees", async ({ rows, keeps }) => {
    await upgrade("AddIsDefaultToRoles1793600000000", rows)
    // Comparing the whole list also proves that no second role is marked. Without a seller's role,
    // none becomes the default and the step still succeeds.
    expect((await query("select name from roles where is_default")).map(({ name }) => name)).toEqual(
      keeps ? [keeps] : [],
    )
  })

  test("who saw profits goes on seeing those of products", async () => {
    // The old permission is copied into both new columns, for true as well as for false, so nobody
    // gains or loses a view by upgrading.
    await upgrade(
      "AddProductProfitSubpermsToEmployees1792000000000",
      `insert into employees (name, created_by, created_by_id, can_view_profit)
        values ('Luz', 'Ana', 1, true), ('Iván', 'Ana', 1, false)`,
    )
    expect(
      await query(
        "select can_view_product_margin as margin, can_view_product_profit as profit from employees order by id",
      ),
    ).toEqual([
      { margin: true, profit: true },
      { margin: false, profit: false },
    ])
  })

  test("what came back of a purchase's payments stays off the days on which it was", async () => {
    // What came back is what was paid beyond the credit's `paid_amount`. Purchase 1 paid 100 + 30
    // + 40 = 170 against 120, so 50 came back; its freight paid 20 against 5, so 15 did. Purchase
    // 2 matches its credit. Purchase 3 is deleted, so all its 70 came back, while its payment of 0
    // gives no row. Purchase 4 has no credit and gets no refund.
    await upgrade(
      "AddPurchaseRefunds1793400000000",
      `insert into suppliers (legal_name) values ('Lácteos');
      insert into carriers (name) values ('Rápido');
      insert into wallets (name, created_by, created_by_id) values ('Fuerte', 'Ana', 1);
      insert into purchases (purchase_number, supplier_id, supplier_name, is_deleted)
        select 'C-' || n, 1, 'Lácteos', n = 3 from generate_series(1, 4) n;
      insert into purchase_credits (purchase_id, total_amount, paid_amount, balance)
        values (1, 120, 120, 0), (2, 50, 50, 0), (3, 70, 70, 0);
      insert into purchase_payments (purchase_id, payment_number, payment_method, amount, created_at) values
        (1, 'A-1', 'CASH', 100, '2025-01-01 20:00Z'), (1, 'A-2', 'CASH', 30, '2025-01-02 20:00Z'),
        (1, 'A-3', 'TRANSFER', 40, '2025-01-03 03:00Z'), (2, 'A-4', 'CASH', 50, '2025-01-02 20:00Z'),
        (3, 'A-5', 'TRANSFER', 70, '2025-01-02 20:00Z'), (3, 'A-7', 'CASH', 0, '2025-01-03 20:00Z'), (4, 'A-6', 'CASH', 9, '2025-01-02 20:00Z');
      insert into carrier_credits (carrier_id, purchase_id, total, paid_amount, balance) values (1, 1, 5, 5, 0);
      insert into financial_movements (amount, movement_type, concept, created_by, created_by_id)
        values (20, 'EXPENSE', 'CARRIER_PAYMENT', 'Ana', 1);
      insert into carrier_payments
        (carrier_credit_id, amount, payment_method, wallet_id, financial_movement_id, created_at)
        values (1, 20, 'WALLET', 1, 1, '2025-01-02 20:00Z')`,
    )
    const refunds = await query(`
      select concat_ws(' ', purchase_id, is_freight, payment_method, amount, to_char(created_at at time zone 'UTC', 'DD HH24'))
        as refund from purchase_refunds order by 1`)
    // The 50 of purchase 1 is taken from the latest day backwards: 30 from the cash payment and
    // the missing 20 from the transfer of 40. The 100 paid on the day before isn't touched.
    expect(refunds.map(({ refund }) => refund)).toEqual([
      // Both came on the second of January in Bogota; of one day the oldest goes first.
      "1 f CASH 30.00 02 20",
      "1 f TRANSFER 20.00 03 03",
      "1 t CASH 15.00 02 20",
      "3 f TRANSFER 70.00 02 20",
    ])
  })

  test("a fixed expense whose periods had another length owes none of them again, and goes on at once", async () => {
    // The periods are generated with the length in `days`, while the expense carries its present
    // unit. The two disagree for the first two expenses. The third has a start later than its
    // first periods, the fourth is consistent and the fifth has no periods at all.
    await upgrade(
      "AddNumbersAheadToFixedExpenses1793500000000",
      `insert into fixed_expenses (name, amount, period_unit, period_quantity, start_date, created_by) values
        ('Meses, ahora semanas', 1, 'week', 1, '2025-01-01 05:00Z', 'Ana'),
        ('Días, ahora meses', 1, 'end_of_month', 1, '2025-01-01 05:00Z', 'Ana'),
        ('Semanas, desde más tarde', 1, 'week', 1, '2025-02-01 05:00Z', 'Ana'),
        ('Semanas', 1, 'week', 1, '2025-01-01 05:00Z', 'Ana'), ('Sin cortes', 1, 'day', 1, '2025-01-01 05:00Z', 'Ana');
      insert into fixed_expense_periods (fixed_expense_id, period_number, due_at, amount, paid_amount, balance)
        select id, n, timestamptz '2025-01-01 05:00Z' + n * days * interval '1 day', 1, 0, 1
        from (values (1, 3, 30), (2, 70, 1), (3, 6, 7), (4, 6, 7)) made (id, periods, days), generate_series(1, periods) n`,
    )
    // Ninety days are thirteen weeks, all but a day; seventy are two months.
    const ahead = await query<{ numbers_ahead: number | null }>(
      "select numbers_ahead from fixed_expenses order by id",
    )
    // The number is the last period's number less the periods of the new length that fit the same
    // time: 3 - 13 = -10 and 70 - 2 = 68. Null marks an expense whose numbering needs no shift.
    expect(ahead.map((expense) => expense.numbers_ahead)).toEqual([-10, 68, null, null, null])
  })

  test("the history of a price outlives the price, and is not given up by a reversing step", async () => {
    await upgrade(
      "AllowPriceLevelDeleteKeepingHistory1792700000000",
      `insert into products (name, created_by) values ('Arroz', 'Ana');
      insert into product_prices (product_id, sale_price, created_by) values (1, 10, 'Ana');
      insert into product_cost_history (product_id, event_type, derived_from, cost_before, cost_after)
        values (1, 'EDIT', 'MANUAL', 1, 2);
      insert into product_price_history (product_price_id, product_id, cost_history_id, sale_price, profit_before,
        margin_before, profit_after, margin_after) values (1, 1, 1, 10, 9, 90, 8, 80)`,
    )
    // The price has a history row, so this also shows that the foreign key no longer blocks the
    // deletion. The row stays and just loses its reference.
    await query("delete from product_prices")
    expect(await query("select product_price_id from product_price_history")).toEqual([
      { product_price_id: null },
    ])
    // Reversing must come after the deletion, since it is the history row without a price that the
    // former schema can't hold. The step then throws, and the transaction rolls back instead of
    // losing the row.
    const reversing = getDataSource()
      .transaction()
      .execute(migrations.AllowPriceLevelDeleteKeepingHistory1792700000000.down)
    await expect(reversing).rejects.toThrow("No se puede revertir: hay 1 snapshots")
  })
})
