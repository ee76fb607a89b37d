/*
 * Exercises payments of purchases against a test database, singly and in batches. The tests follow
 * the money on each side: the credit and debt of the purchase, the balance of the account that
 * pays, and the cash log or ledger that records it. They also pin down that a refusal leaves
 * nothing behind and that an operation id is booked once. All tests share one opened shop.
 */
import { randomUUID } from "node:crypto"
import { expect, test, vi } from "vitest"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { REPEAT_REFUSED } from "../../../../common/refusal-codes.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import {
  addCashier,
  archiveAccount,
  balanceOf,
  cashLogOf,
  cashOf,
  ledgerBy,
} from "../../../../tests/support/fixtures/money.ts"
import { openPurchasing } from "../../../../tests/support/fixtures/purchases.ts"
import { addBank, addWallet } from "../../../../tests/support/fixtures/shop.ts"
import { broadcast } from "../../../service-access/bridge/channels.ts"

// With `spy` the module keeps its real behaviour and only records its calls, which the first test
// counts.
vi.mock("../../../service-access/bridge/channels.ts", { spy: true })
useTestDatabase()
const { send, refusal, owe, read, debtOf, pay, catalogue } = await openPurchasing()

test("a purchase is paid from a bank, a wallet and the payer's own register, to the last cent", async () => {
  const purchase = await owe(100)
  const [cashier, bank, wallet] = [await addCashier(50), await addBank(70), await addWallet(10)]
  async function payFrom(source_type: string, source_id: number, amount: number): Promise<PurchaseView> {
    const body = { source_type, source_id, amount }
    return (await catalogue.call(`POST /purchases/${purchase.id}/payments`, { as: cashier, body })).reply
      .payload
  }
  await payFrom("bank", bank, 59.985)
  // A payment from a bank does not touch the register, so nothing is announced. The cash payment
  // that follows is announced once.
  expect(broadcast).not.toHaveBeenCalled()
  // The register is named by id 0, and the cash leaves the drawer of the cashier who makes the
  // call.
  expect((await payFrom("cash_register", 0, 40)).credit).toMatchObject({ balance: 0.01, status: "PARTIAL" })
  expect(vi.mocked(broadcast).mock.calls).toEqual([["cash-register:updated"]])
  const { credit, payments } = await payFrom("wallet", wallet, 0.005)
  expect(credit).toMatchObject({ paid_amount: 100, balance: 0, status: "PAID" })
  expect(payments).toMatchObject([
    {
      payment_number: "APC-KVR-1",
      amount: 59.99,
      payment_method: "TRANSFER",
      bank_id: bank,
      bank_name: expect.stringMatching(/^Banco .* - 1$/),
    },
    { payment_number: "APC-KVR-2", payment_method: "CASH", source_type: "cash_register", bank_id: null },
    { payment_number: "APC-KVR-3", payment_method: "CASH", source_type: "wallet", source_id: wallet },
  ])
  // 70 − 59.99, 50 − 40 and 10 − 0.01: the accounts lose the rounded amounts, not the ones sent.
  expect([await balanceOf("banks", bank), await cashOf(cashier), await balanceOf("wallets", wallet)]).toEqual(
    [10.01, 10, 9.99],
  )
  expect(await debtOf(purchase)).toBe(0)
  // Cash from the register shows up in the cashier's log, while the bank and wallet payments are
  // in the ledger.
  expect(await cashLogOf(cashier)).toEqual(["PURCHASE_PAYMENT 40 Abono APC-KVR-2 - Compra COMP-KVR-1"])
  expect(await ledgerBy(cashier)).toEqual([
    "EXPENSE/PURCHASE_PAYMENT 59.99 bank> Abono APC-KVR-1 - Compra COMP-KVR-1",
    "EXPENSE/PURCHASE_PAYMENT 0.01 wallet> Abono APC-KVR-3 - Compra COMP-KVR-1",
  ])
})

test("a refused payment changes nothing, and a repeated one is booked once", async () => {
  const purchase = await owe(100)
  const [wallet, closed] = [await addWallet(100), await addBank(100)]
  await archiveAccount("banks", closed)
  const path = `POST /purchases/${purchase.id}/payments` as const
  // A payment that would succeed as it stands, so that each case below fails through the fields it
  // replaces.
  const body = { source_type: "wallet", source_id: wallet, amount: 100, client_operation_id: randomUUID() }
  // A request that is wrong in itself gets 400, and one that the state of the books forbids gets
  // 422. An amount of 0.004 is among the former, as it rounds to nothing.
  const cases = [
    [{ source_type: "cash" }, "400 Fuente del abono inválida. Usa wallet, bank o cash_register."],
    [{ source_id: 0 }, "400 Debe seleccionarse una caja, banco o billetera."],
    [{ amount: 0.004 }, "400 El monto del abono debe ser mayor a cero"],
    [{ amount: 100.01 }, "422 El monto del abono supera el saldo pendiente"],
    [{ source_type: "bank", source_id: closed }, "422 Banco no encontrado"],
    [{ source_id: await addWallet(99.99) }, "422 Saldo insuficiente en la billetera"],
  ] as const
  for (const [fields, expected] of cases) expect(await refusal(path, { ...body, ...fields })).toBe(expected)
  // This and the cases above send the same operation id that is accepted below, which shows that a
  // refused payment does not use it up.
  expect(await refusal("POST /purchases/9999/payments", body)).toBe("422 Compra no encontrada")
  expect(await read(purchase)).toEqual(purchase)

  await send(path, body)
  expect(await refusal(path, body)).toBe(`422 ${REPEAT_REFUSED}`)
  // Without an operation id it is no longer taken for a repeat, and is refused because nothing is
  // owed any more.
  expect(await refusal(path, { ...body, client_operation_id: null })).toBe(
    "422 La compra ya fue pagada en su totalidad",
  )
  expect(await balanceOf("wallets", wallet)).toBe(0)
})

test("a batch is booked in its order, all or none, and once", async () => {
  const [first, second, paid] = [await owe(100), await owe(50), await owe(1)]
  // After the payment of 1 below, the wallet holds 90, just enough for the 50 and the 40 that the
  // good batch takes from it.
  const [wallet, bank] = [await addWallet(91), await addBank(60)]
  await pay(paid, 1, wallet)
  const fromWallet = ({ id }: PurchaseView, amount: number) => ({
    purchase_id: id,
    amount,
    source_type: "wallet",
    source_id: wallet,
  })
  const good = fromWallet(first, 40)
  // Each batch has one fault, and some put a good payment first to show that it is not booked
  // alone. 40 and 60.01 for the same purchase add up to 100.01 against 100 owed; 41 and 50 fit
  // their purchases but exceed the 90 in the wallet.
  const cases = [
    [[], "400 Debe enviarse al menos un abono"],
    [[good, 7], "400 Abono #2: payload inválido"],
    [[{ ...good, purchase_id: 0 }], "400 Abono #1: purchase_id inválido"],
    [[{ ...good, source_id: null }], "400 Abono #1: debe seleccionarse una caja, banco o billetera."],
    [[{ ...good, amount: 0.004 }], "400 Abono #1: el monto del abono debe ser mayor a cero"],
    [[good, { ...good, purchase_id: 9999 }], "400 Compra 9999 no encontrada o archivada"],
    [[good, fromWallet(paid, 1)], `400 Compra ${paid.purchase_number} ya está pagada en su totalidad`],
    [
      [good, fromWallet(first, 60.01)],
      `400 La suma de abonos para la compra ${first.purchase_number} ($100.01) excede el saldo disponible ($100.00)`,
    ],
    [[fromWallet(first, 41), fromWallet(second, 50)], "422 Saldo insuficiente en la billetera"],
  ] as const
  for (const [payments, expected] of cases)
    expect(await refusal("POST /purchases/bulk-payments", { payments })).toBe(expected)
  expect(await read(first)).toEqual(first)

  // The second purchase goes first, and the first is paid in two parts, so the answer can show
  // both the order and the balance after each payment: 100 − 40 leaves 60, and the bank then
  // clears it.
  const payments = [
    fromWallet(second, 50),
    good,
    { ...fromWallet(first, 60), source_type: "bank", source_id: bank },
  ]
  const body = { payments, client_operation_id: randomUUID() }
  expect(await send("POST /purchases/bulk-payments", body)).toMatchObject({
    processed: 3,
    payments: [
      { purchase_id: second.id, credit_status: "PAID", credit_balance: 0 },
      { purchase_id: first.id, credit_status: "PARTIAL", credit_balance: 60 },
      { purchase_id: first.id, credit_status: "PAID", credit_balance: 0 },
    ],
  })
  expect(await refusal("POST /purchases/bulk-payments", body)).toBe(`422 ${REPEAT_REFUSED}`)
  // Both debts and both accounts end at exactly 0, which a batch booked twice could not give.
  expect([
    await debtOf(first),
    await debtOf(second),
    await balanceOf("wallets", wallet),
    await balanceOf("banks", bank),
  ]).toEqual([0, 0, 0, 0])
})
