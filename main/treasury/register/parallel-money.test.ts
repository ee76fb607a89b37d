import { sql } from "kysely"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addCashier } from "../../../tests/support/fixtures/money.ts"
import { addBank, addCustomer, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"

useTestDatabase()
const call = await startRestServer()

const OPENING = 1000

/** What each account holds beyond what its log explains. The two rows of one account transfer count once. */
const UNEXPLAINED = sql<{ account: string; rest: number }>`
  with ledger as (select * from financial_movements where not (concept = 'TRANSFER' and movement_type = 'INCOME'))
  select 'register' as account, balance - (
    select coalesce(sum(case direction when 'IN' then amount else -amount end), 0)
    from cash_register_log where cash_register_id = register.id and affects_balance
  ) as rest from cash_register register
  union all
  select kind, balance
    - (select coalesce(sum(amount), 0) from ledger where destination_type = kind and destination_id = held.id)
    + (select coalesce(sum(amount), 0) from ledger where source_type = kind and source_id = held.id)
  from (select 'bank' as kind, id, balance from banks union all select 'wallet', id, balance from wallets) held
  order by 1, 2`

test("whatever several people do at once, every balance is its opening value plus its log", async () => {
  const people = [await addCashier(OPENING, 100), await addCashier(OPENING, 100), await addUser()]
  const [bank, wallet, customer] = [await addBank(OPENING), await addWallet(OPENING), await addCustomer()]
  const company = await call("POST /delivery-companies", {
    as: people[0],
    body: { name: "Motos", phones: [] },
  })
  const to = (destinationType: string, destinationId: number) => ({ destinationType, destinationId })

  const requests = [1, 2, 3, 4].flatMap((round) =>
    people.flatMap((as, index) => {
      const neighbour = to("user", people[(index + 1 + (round % 2)) % people.length]!.user_id)
      const amount = 7.005 * round + index
      const note = { amount, description: "x" }
      const delivery = {
        delivery_company_id: company.reply.payload.id,
        destination_address: "x",
        recipient_name: "x",
      }
      const operations: [string, object][] = [
        ["pos-data/transfer-cash", { amount, ...neighbour }],
        ["pos-data/transfer-cash", { amount, ...to("bank", bank) }],
        ["pos-data/close-cash", { reconcile: true, counted_amount: 300 + amount, ...neighbour }],
        ["pos-data/close-cash", { amount_to_transfer: amount, ...to("wallet", wallet) }],
        ["accounts/transfer", { amount, sourceType: "wallet", sourceId: wallet, ...neighbour }],
        ["accounts/transfer", { amount, sourceType: "wallet", sourceId: wallet, ...to("bank", bank) }],
        ["accounts/transfer", { amount, sourceType: "bank", sourceId: bank, ...to("wallet", wallet) }],
        [`customers/${customer}/advances`, { ...note, destination_type: "cash_register" }],
        [`customers/${customer}/advances`, { ...note, destination_type: "bank", destination_id: bank }],
        ["expenses", { ...note, source_type: "cash_register" }],
        ["expenses", { ...note, source_type: "wallet", source_id: wallet }],
        ["deliveries", { amount, payment_method: "cash_register", ...delivery }],
      ]
      return operations.map(([path, body]) => call(`POST /${path}`, { as, body }))
    }),
  )
  const refusals = (await Promise.all(requests)).filter(({ reply }) => !reply.success).map(refusalOf)
  expect(refusals.filter((refusal) => !/Saldo insuficiente|más del saldo/.test(refusal))).toEqual([])
  expect(refusals.length).toBeLessThan(requests.length / 2)

  const db = getDataSource()
  expect((await UNEXPLAINED.execute(db)).rows.map(({ account, rest }) => `${account} ${rest}`)).toEqual([
    `bank ${OPENING}`,
    "register 0",
    `register ${OPENING}`,
    `register ${OPENING}`,
    `wallet ${OPENING}`,
  ])
  const { rows } = await sql`
    select (select min(balance) >= 0 from cash_register) as covered,
      (select advance_balance from customers) = (select sum(amount) from customer_advances) as advanced`.execute(
    db,
  )
  expect(rows).toEqual([{ covered: true, advanced: true }])
})
