/*
 * Offers the main business's accounts as transfer destinations and carries out the transfers that
 * name them. The listing puts the server's own accounts first, marked "self", and then the ones
 * held in `state`, marked "main". A transfer without `destinationScope` goes on to the server
 * untouched. One with it takes the money out of a database account in a transaction, and once that
 * has succeeded adds it to the destination in memory.
 */
import { z } from "zod"
import { plainMoney, sum } from "../../../../../common/amounts.ts"
import { operationFailed } from "../../../../../common/business-error.ts"
import type { TransferDestination } from "../../../../../common/treasury/cash-close.ts"
import { inTransaction } from "../../../../../main/database/transaction.ts"
import { changeBalance, lockAccounts } from "../../../../../main/treasury/accounts/accounts.ts"
import { writeFinancialMovement } from "../../../../../main/treasury/accounts/ledger.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

const kind = z.enum(["bank", "wallet"])

/**
 * The accounts of the main business, to which a branch can send money. They live here: the one database is the
 * branch's, and its ledger gets only the half of the transfer that leaves.
 */
export default function mainBusiness(cloud: Cloud) {
  const state = {
    companyName: "Mercado El Laurel",
    /** While there are none, the business is no branch. */
    accounts: [] as TransferDestination[],
    // Both samples have id 1, so an account is known only by its type and id together.
    addSamples() {
      state.accounts.push(
        { type: "bank", id: 1, name: "Banco de la sede", balance: 12_400_000 },
        { type: "wallet", id: 1, name: "Caja fuerte", balance: 3_150_000 },
      )
    },
  }

  cloud.around<{ destinations: TransferDestination[] }>(
    "GET /accounts/transfer-destinations",
    async (_, next) => ({
      destinations: [
        ...(await next()).destinations.map((own) => ({ ...own, scope: "self" as const })),
        ...state.accounts.map((account) => ({
          ...account,
          scope: "main" as const,
          company_name: state.companyName,
        })),
      ],
    }),
  )

  cloud.around("POST /accounts/transfer", async ({ body, user }, next) => {
    // Only a missing scope is passed on. Any other value is held to the literal "main" below.
    if (body.destinationScope === undefined) return next()
    const { sourceType, sourceId, destinationType, destinationId, amount } = strictly(body, {
      ...{ sourceType: kind, sourceId: z.int(), destinationType: kind, destinationId: z.int() },
      ...{ amount: z.number().positive(), destinationScope: z.literal("main") },
    })
    const destination = state.accounts.find(
      ({ type, id }) => type === destinationType && id === destinationId,
    )
    // Checked before the transaction opens, so an unknown destination touches no account.
    if (!destination) throw operationFailed("Cuenta destino no encontrada")
    await inTransaction(async (tx) => {
      // The balance compared below is the one that came back with the lock, not one read earlier.
      const [source] = await lockAccounts(tx, [{ type: sourceType, id: sourceId }])
      if (!source) throw operationFailed("Cuenta origen no encontrada")
      // Sending the whole balance is allowed: 500 out of 500 leaves 0, while 501 is refused.
      if (amount > source.balance)
        throw operationFailed(`Saldo insuficiente. Disponible: ${plainMoney(source.balance)}`)
      // The balance takes the signed change, while the movement below carries the positive amount
      // and says "EXPENSE". Both use `tx`, so they stand or fall together.
      await changeBalance(tx, source, -amount)
      const description = `Traslado a ${destination.name} (${state.companyName})`
      await writeFinancialMovement(
        tx,
        { amount, movementType: "EXPENSE", concept: "TRANSFER", source, description },
        user,
      )
    })
    // This stays after the awaited transaction because memory is not rolled back: a transfer that
    // throws must leave the destination as it was. Sending 50,000 to a balance of 3,150,000 makes
    // it 3,200,000.
    destination.balance = sum([destination.balance, amount]).toNumber()
    return { message: `Traslado de ${plainMoney(amount)} a ${destination.name} completado exitosamente` }
  })
  return state
}
