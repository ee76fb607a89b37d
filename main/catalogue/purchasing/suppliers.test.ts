/*
 * Checks suppliers through their REST routes against a test database: the figures of the summary,
 * how a supplier is stored, replaced and archived, and which bodies are refused with which
 * message. Purchases come from the shared fixtures, since a supplier's debt arises from buying and
 * not from its own routes.
 */
import { expect, test } from "vitest"
import { businessToday, firstOfMonth, startOfDay } from "../../../common/business-day.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { line, openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { getDataSource } from "../../database/data-source.ts"

useTestDatabase()
const { send, refusal, addSupplier, buy, catalogue } = await openPurchasing()

const ACCOUNT = {
  entity_name: "Banco Andino",
  account_type: "Ahorros",
  account_number: "874-1",
  document_type: "NIT",
  document_number: "900",
}

test("the summary counts those in use, by the business's months", async () => {
  const ids = await Promise.all(Array.from({ length: 8 }, () => addSupplier()))
  // One millisecond before this month begins for the business, the latest moment that must still
  // count as last month.
  const lastMoment = new Date(startOfDay(firstOfMonth(businessToday())).getTime() - 1)
  await getDataSource()
    .updateTable("suppliers")
    .set({ created_at: lastMoment })
    .where("id", "in", ids.slice(0, 4))
    .execute()
  const product = await catalogue.create()
  // The last two suppliers are owed 500 each. Archiving the last one takes it out of every figure:
  // 7 of 8 remain, 3 of this month's 4, and 500 of 1000 owed. Against the 4 moved to last month, 3
  // new ones are a change of -25 percent.
  for (const supplier_id of ids.slice(-2)) await buy([line(product, 1, 500)], { supplier_id })
  expect(await send(`PUT /suppliers/${ids.at(-1)}/archive`)).toEqual({ archived: true })
  expect(await send("GET /suppliers/analytics")).toEqual({
    suppliers_count: 7,
    new_suppliers: 3,
    evolution: -25,
    total_debt: 500,
    total_credit_balance: 0,
  })
})

test("a supplier is stored tidily, overwritten whole, and gone once archived", async () => {
  // The first account has spaces to trim and a field that is not known, which is dropped. The
  // second has a number where text is expected, and that is stored as null without refusing the
  // account.
  const payment_accounts = [
    { ...ACCOUNT, account_number: " 874-1 ", agreement_number: " 123 ", pin: 1 },
    { ...ACCOUNT, agreement_number: 5 },
    ACCOUNT,
  ]
  const supplier = await send("POST /suppliers", {
    legal_name: " Granos SAS ",
    email: "a@b.co",
    broker: " ",
    payment_accounts,
  })
  expect(supplier).toMatchObject({
    legal_name: "Granos SAS",
    broker: null,
    accumulated_debt: 0,
    created_by: "Ana Ruiz",
  })
  expect(supplier.payment_accounts).toEqual(
    ["123", null, null].map((agreement_number) => ({ ...ACCOUNT, agreement_number })),
  )
  expect((await send("GET /suppliers"))[0]).toEqual(supplier)

  const path = `/suppliers/${supplier.id}` as const
  // What the body leaves out is emptied, not kept: the e-mail and the three accounts are gone.
  expect(await send(`PUT ${path}`, { legal_name: "Granos" })).toMatchObject({
    email: null,
    payment_accounts: [],
  })
  await send(`PUT ${path}/archive`)
  // The PUT carries no body and still gets 404, because the supplier is looked up before the body
  // is checked.
  for (const signature of [`GET ${path}`, `PUT ${path}`, `PUT ${path}/archive`] as const) {
    expect(await refusal(signature)).toBe("404 Proveedor no encontrado")
  }
})

test.each([
  [{ legal_name: " " }, "La razón social es requerida"],
  [{ payment_accounts: ACCOUNT }, "payment_accounts debe ser un arreglo"],
  [{ payment_accounts: [null] }, "Cuenta #1 inválida"],
  [
    { payment_accounts: [ACCOUNT, { ...ACCOUNT, account_number: " " }] },
    "Cuenta #2: número de cuenta requerido",
  ],
  [{ payment_accounts: [{ ...ACCOUNT, document_type: "cc" }] }, "Cuenta #1: document_type debe ser CC o NIT"],
])("%j is refused", async (fields, message) => {
  // The valid name comes first and the case's fields go over it, so each case breaks one thing
  // only.
  expect(await refusal("POST /suppliers", { legal_name: "X", ...fields })).toBe(`400 ${message}`)
})
