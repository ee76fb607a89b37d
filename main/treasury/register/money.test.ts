/*
 * Checks registers, banks, wallets and customer advances against the test database, through the
 * functions that the application itself calls. Each test starts with a new owner, employee, bank,
 * wallet and customer, moves money in transactions, then compares balances with what the logs and
 * ledgers say. Functions that look up the acting user run inside `runWithHttpUser`; the bank
 * functions get their actor as an argument.
 */
import { beforeEach, describe, expect, test } from "vitest"
import { roundMoney, sum } from "../../../common/amounts.ts"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { addBank, addCustomer, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { type CurrentUser, runWithHttpUser } from "../../identity/acting-user.ts"
import { lockAccounts } from "../accounts/accounts.ts"
import {
  applyManualAdjustment,
  registerBankMovement,
  registerCorrectionMovement,
} from "../accounts/bank-movements.ts"
import { adjustCurrentUserCashRegister, getCashRegisterLogs, registerCashMovement } from "./cash-register.ts"
import { consumeCustomerAdvance, createCustomerAdvance, restoreCustomerAdvance } from "./customer-advances.ts"

useTestDatabase()

let ana: CurrentUser
let luis: CurrentUser
let bankId: number
let walletId: number
let customerId: number

// Ana may adjust her register and Luis may not. Bank and wallet start at zero, which the sums
// expected below rely on.
beforeEach(async () => {
  ana = await addUser("owner")
  luis = await addUser("employee")
  bankId = await addBank()
  walletId = await addWallet()
  customerId = await addCustomer({ name: "Marta" })
})

/**
 * Each call opens its own transaction, so calls made together compete as separate requests would.
 * It must run inside `runWithHttpUser`, since the movement goes to the acting user's register.
 */
const cash = (amount: number, direction: "IN" | "OUT" = "IN") =>
  inTransaction((tx) =>
    registerCashMovement(tx, {
      movementType: direction === "IN" ? "CASH_TRANSFER_IN" : "CASH_TRANSFER_OUT",
      direction,
      amount,
      affectsBalance: true,
      description: "prueba",
    }),
  )

describe("cash register", () => {
  test("parallel first uses share one register and lose no movement", async () => {
    // Seven of the twenty amounts are -0.1 and thirteen are 0.7, so the register must end at 9.1 -
    // 0.7 = 8.4. Neither amount is exact in binary, so drift from unrounded sums would show.
    const amounts = Array.from({ length: 20 }, (_, i) => (i % 3 === 0 ? -0.1 : 0.7))
    await runWithHttpUser(luis, () =>
      Promise.all(amounts.map((amount) => cash(Math.abs(amount), amount < 0 ? "OUT" : "IN"))),
    )
    const registers = await getDataSource()
      .selectFrom("cash_register")
      .selectAll()
      .where("user_id", "=", luis.user_id)
      .execute()
    // Comparing the whole list proves two things at once: a second register would add an element,
    // and a lost movement would change the sum.
    expect(registers.map((register) => register.balance)).toEqual([roundMoney(sum(amounts))])
  })

  test("the owner sets the register to what was counted", async () => {
    await runWithHttpUser(ana, async () => {
      await cash(100)
      // 80.555 is rounded to 80.56 before the difference is taken: 80.56 - 100 = -19.44. The blank
      // reason is accepted and appears in the log as "Sin nota".
      expect(await adjustCurrentUserCashRegister(80.555, " ")).toEqual({
        previousBalance: 100,
        newBalance: 80.56,
        difference: -19.44,
        noChange: false,
      })
      // 80.5555 also rounds to 80.56, so the difference is zero and nothing is logged. That is why
      // the newest entry read next is still the first adjustment.
      expect(await adjustCurrentUserCashRegister(80.5555, "otra vez")).toMatchObject({ noChange: true })
      // The log keeps the amount positive; the direction says that the cash went missing.
      expect((await getCashRegisterLogs(1))[0]).toMatchObject({
        movementType: "ADMIN_ADJUSTMENT",
        direction: "OUT",
        amount: 19.44,
        description: "Ajuste manual del administrador. Sin nota",
      })
      await expect(adjustCurrentUserCashRegister(Number.NaN, "")).rejects.toThrow("mayor o igual a cero")
    })
    await expect(runWithHttpUser(luis, () => adjustCurrentUserCashRegister(5, ""))).rejects.toThrow(
      "propietario",
    )
  })
})

describe("banks and wallets", () => {
  // Reads the balance through the same locking call that money movements use; an account that is
  // not found gives undefined.
  const balanceOf = async (type: MoneySourceType, id: number) =>
    (await inTransaction((tx) => lockAccounts(tx, [{ type, id }])))[0]?.balance

  test("sales, notes and adjustments move the balance together with the ledger", async () => {
    const actor = ana
    await inTransaction(async (tx) => {
      await registerBankMovement(tx, {
        bankId,
        amount: 300,
        concept: "SALE_PAYMENT",
        description: "Pago",
        referenceCode: null,
        actor,
      })
      // The same note is booked both ways: as credit it leaves the bank, 300 - 120.5 = 179.5, and
      // as debit it enters the wallet, 0 + 120.5.
      const note = { amount: 120.5, noteNumber: "NC-1", saleLabel: "VEN-1", actor }
      await registerCorrectionMovement(tx, {
        ...note,
        noteType: "CREDIT",
        account: { type: "bank", id: bankId },
      })
      await registerCorrectionMovement(tx, {
        ...note,
        noteType: "DEBIT",
        account: { type: "wallet", id: walletId },
      })
    })
    expect(await balanceOf("bank", bankId)).toBe(179.5)
    expect(await balanceOf("wallet", walletId)).toBe(120.5)
    const missing = {
      bankId: 0,
      amount: 1,
      concept: "SALE_PAYMENT",
      description: "",
      referenceCode: null,
    } as const
    await expect(inTransaction((tx) => registerBankMovement(tx, { ...missing, actor }))).rejects.toThrow(
      "Cuenta no encontrada",
    )

    const adjust = (amount: number) =>
      inTransaction((tx) =>
        applyManualAdjustment(tx, {
          account: { type: "bank", id: bankId },
          movementType: "EXPENSE",
          amount,
          description: " cuadre ",
          actor,
        }),
      )
    // One cent above the balance is refused, while the exact balance may leave and brings the bank
    // to zero.
    await expect(adjust(179.51)).rejects.toThrow("El monto excede el saldo disponible del banco.")
    expect(await adjust(179.5)).toMatchObject({ newBalance: 0 })
    // Banks and wallets are numbered separately, so an id alone could also match a wallet's row;
    // the second condition asks for a bank.
    const ledger = await getDataSource()
      .selectFrom("financial_movements")
      .select(["movement_type", "concept", "amount", "source_id", "destination_id", "description"])
      .where((row) => row.or([row("source_id", "=", bankId), row("destination_id", "=", bankId)]))
      .where((row) => row.or([row("source_type", "=", "bank"), row("destination_type", "=", "bank")]))
      .orderBy("id")
      .execute()
    // The refused movements left no row, and the spaces around "cuadre" are gone.
    expect(ledger.map(({ concept, description }) => `${concept} ${description}`)).toEqual([
      "SALE_PAYMENT Pago",
      "REFUND Devolución por NC-1 - Venta #VEN-1",
      "ADJUSTMENT Corrección de caja: cuadre",
    ])
  })
})

describe("customer advances", () => {
  const advance = (destinationType: MoneySourceType, destinationId: number | null) =>
    runWithHttpUser(luis, () =>
      createCustomerAdvance({
        customerId,
        amount: 1000.5,
        description: "Bicicleta",
        destinationType,
        destinationId,
      }),
    )

  test("the money lies where it was handed over and pays later purchases", async () => {
    // No account id is needed for cash: the money lands in Luis's own register, as his log shows
    // below.
    const { advance: row, customer } = await advance("cash_register", null)
    expect(customer.advance_balance).toBe(1000.5)
    expect(row.description).toBe("Bicicleta")
    expect((await runWithHttpUser(luis, () => getCashRegisterLogs()))[0]?.description).toBe(
      "Anticipo cliente Marta: Bicicleta",
    )
    await advance("bank", bankId)
    // Two advances of 1000.5 make 2001, so 2001.01 is one cent too much. The message writes the
    // thousands with a dot.
    await expect(
      inTransaction((tx) => consumeCustomerAdvance(tx, customerId, 2001.01)),
    ).rejects.toMatchObject({
      message: "El anticipo del cliente es insuficiente. Disponible: $2.001.",
      code: "INSUFFICIENT_ADVANCE",
    })
    // The three amounts add up to exactly 2001, so in whatever order they get the customer's lock,
    // each is covered and nothing remains.
    await Promise.all(
      [700.25, 300.75, 1000].map((amount) =>
        inTransaction((tx) => consumeCustomerAdvance(tx, customerId, amount)),
      ),
    )
    // Restoring 50 onto an emptied balance must give exactly 50; a payment lost in the parallel
    // run would leave more.
    await inTransaction((tx) => restoreCustomerAdvance(tx, customerId, 50))
    const { advance_balance } = await getDataSource()
      .selectFrom("customers")
      .select("advance_balance")
      .where("id", "=", customerId)
      .executeTakeFirstOrThrow()
    expect(advance_balance).toBe(50)
  })

  test("an archived or missing account takes nothing", async () => {
    await getDataSource()
      .updateTable("wallets")
      .set({ is_archived: true })
      .where("id", "=", walletId)
      .execute()
    await expect(advance("wallet", walletId)).rejects.toMatchObject({
      status: 404,
      message: "La cuenta destino está archivada",
    })
    await expect(advance("bank", 999_999)).rejects.toMatchObject({
      status: 404,
      message: "Banco no encontrado",
    })
    // Both refusals come while the income is being booked, before the advance is inserted, so the
    // customer has none.
    const left = await getDataSource()
      .selectFrom("customer_advances")
      .select("id")
      .where("customer_id", "=", customerId)
      .execute()
    expect(left).toEqual([])
  })
})
