/*
 * Sends two changes to the same thing at once, as two different owners, and demands that exactly
 * one succeeds. Each case names the refusal the other must get and a function that prepares the
 * ground and returns one change or two. Where it returns one, both people send the same. After
 * every race the books are audited, so a change that was refused but half written would be found.
 */
import { randomUUID } from "node:crypto"
import { beforeAll, expect, test } from "vitest"
import { REGISTER_CHANGED } from "../../../common/treasury/cash-close.ts"
import { auditBooks } from "../../../tests/support/books.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { advance, cash, sell } from "../../../tests/support/fixtures/sales.ts"
import { addCustomer, addProduct, addUser, cart, item } from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { type CurrentUser, setCurrentUser } from "../../identity/acting-user.ts"

useTestDatabase()
const call = await startRestServer()
const shop = await openPurchasing()
const { send } = shop

/**
 * Two accounts, so that the requests come from different people. The first also acts in the
 * preparations.
 */
let people: CurrentUser[]
beforeAll(async () => {
  people = [await addUser("owner", "Ana"), await addUser("owner", "Berta")]
  setCurrentUser(people[0]!)
})

type Change = [signature: `${string} /${string}`, body?: object]

/**
 * A random name, since a second wallet of the same name is refused. Its 9000 is more than any case
 * takes out of it.
 */
const safe = async () => (await send("POST /wallets", { name: randomUUID(), initial_balance: 9000 })).id
const order = async () => (await send("POST /sales", cart([item(await addProduct())]))).invoice_id
const payment = { is_credit: false, credit_amount: 0, amount_due: 1000, payments: [cash(1000)] }

const OUTDATED = "409 Otra persona acaba de guardar cambios aquí: revisa y guarda de nuevo."

/** Twice the same change, unless the second person does another. */
const CASES: Record<string, [refusal: string, prepare: () => Promise<[Change, Change?]>]> = {
  "count an employee's drawer": [
    `409 ${REGISTER_CHANGED}`,
    async () => {
      // Both have seen 100 and count 100. The first close empties the drawer, so what the second
      // one saw no longer holds.
      const { employeeId } = await addStaff("Contada", [])
      const register = `/employees/${employeeId}/cash-register` as const
      await send(`POST ${register}/adjust`, { target_balance: 100 })
      const into = { destinationType: "wallet", destinationId: await safe() }
      return [
        [`POST ${register}/close`, { reconcile: true, counted_amount: 100, seen_balance: 100, ...into }],
      ]
    },
  ],
  "take cash out of one drawer": [
    `409 ${REGISTER_CHANGED}`,
    async () => {
      // Twice 40 would fit into the 100. The second is therefore refused for its outdated
      // `seen_balance` and not for lack of cash.
      const { employeeId } = await addStaff("Vaciada", [])
      const register = `/employees/${employeeId}/cash-register` as const
      await send(`POST ${register}/adjust`, { target_balance: 100 })
      const into = { destinationType: "wallet", destinationId: await safe() }
      return [[`POST ${register}/close`, { amount_to_transfer: 40, seen_balance: 100, ...into }]]
    },
  ],
  "correct a drawer": [
    `409 ${REGISTER_CHANGED}`,
    async () => {
      // Two different targets, both based on a drawer seen at 0. Without the check the later one
      // would silently replace the earlier.
      const { employeeId } = await addStaff("Corregida", [])
      const path = `POST /employees/${employeeId}/cash-register/adjust` as const
      return [
        [path, { target_balance: 70, seen_balance: 0 }],
        [path, { target_balance: 90, seen_balance: 0 }],
      ]
    },
  ],
  "save what they have read of a product": [
    OUTDATED,
    async () => {
      // `made_for` carries the `updated_at` that both have read. The two edits touch different
      // fields, and the second is refused all the same.
      const path = `/inventory/${await addProduct()}` as const
      const { updated_at: made_for } = await send(`GET ${path}`)
      return [
        [`PUT ${path}`, { sku_code: "ARR", made_for }],
        [`PUT ${path}`, { prices: [{ sale_price: 2600 }], made_for }],
      ]
    },
  ],
  "save what they have read of a carrier": [
    OUTDATED,
    async () => {
      const { id, updated_at: made_for } = await send("POST /carriers", { name: "Rápido" })
      return [[`PUT /carriers/${id}`, { name: "Veloz", made_for }]]
    },
  ],
  "receive a purchase": [
    "422 Esta compra ya fue marcada como recibida",
    async () => [[`PUT /purchases/${(await shop.owe(500)).id}/receive`, { received_by: "Luis" }]],
  ],
  "pay a supplier": [
    "422 La compra ya fue pagada en su totalidad",
    async () => {
      // The wallet could pay the 500 twice, so it is the purchase that has to refuse the second
      // payment.
      const source = { source_type: "wallet", source_id: await safe() }
      return [[`POST /purchases/${(await shop.owe(500)).id}/payments`, { amount: 500, ...source }]]
    },
  ],
  "take what a customer owes": [
    "422 No se encontró un crédito pendiente para esta factura.",
    async () => {
      const sale = await sell([item(await addProduct())], { credit: 1000, customer_id: await addCustomer() })
      return [["POST /credits", { invoice_id: sale.id, amount: 1000, payment_method: "CASH" }]]
    },
  ],
  "use up one customer's advance": [
    "422 El anticipo del cliente es insuficiente. Disponible: $0.",
    async () => {
      const customer_id = await addCustomer({ advance_balance: 1000 })
      // Sells and then removes the payment, which leaves a sale open to be collected. The two
      // requests concern different sales and share only the customer, whose 1000 is enough for
      // one.
      const collectAgain = async (): Promise<Change> => {
        const { id, paymentIds } = await sell([item(await addProduct())], { customer_id })
        await send(`DELETE /sales/${id}/payments/${paymentIds[0]}`)
        return [`POST /sales/${id}/collect`, { payments: [advance(1000)] }]
      }
      return [await collectAgain(), await collectAgain()]
    },
  ],
  "collect an order": [
    "422 Solo se pueden procesar pagos de pedidos (ORDER)",
    async () => [["POST /payments", { invoice_id: await order(), ...payment }]],
  ],
  "void a sale": [
    "422 Esta venta ya fue anulada anteriormente",
    async () => [[`POST /sales/${(await sell([item(await addProduct())])).id}/void`]],
  ],
  "void and collect an order": [
    expect.stringMatching(/^422 /),
    async () => {
      // Either request may win, and the loser's message depends on which. The case therefore fixes
      // only the status, 422.
      const invoice_id = await order()
      return [
        [`POST /sales/${invoice_id}/void`, { ticket_type: "ORDER" }],
        ["POST /payments", { invoice_id, ...payment }],
      ]
    },
  ],
}

test.each(Object.entries(CASES))(
  "two people %s at the same moment: once, and the second is told",
  async (_, [refusal, prepare]) => {
    // A case that returns one change has it sent twice.
    const [first, second = first] = await prepare()
    // Both requests leave before either is answered. Awaiting the first would turn the race into a
    // plain repetition.
    const replies = await Promise.all(
      [first, second].map(([signature, body], index) =>
        call(signature, { as: people[index], body: body ?? {} }),
      ),
    )
    const told = replies.filter(({ reply }) => !reply.success).map(refusalOf)
    // Exactly one refusal: the list would be empty if both had passed, and hold two if both had
    // failed.
    expect(told).toEqual([refusal])
    expect(await auditBooks()).toEqual({})
  },
)
