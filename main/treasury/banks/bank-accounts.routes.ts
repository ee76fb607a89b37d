/*
 * Maps REST paths for banks, wallets, transfers and movement lists to the services that do the
 * work, and states who may call each. One factory builds the bank and wallet resources, so the two
 * differ only in path, key and the kind passed on. Bodies and queries are passed on as received,
 * because the services validate them.
 */
import { ownersOnly } from "../../identity/rights.ts"
import { pathId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { fetchCashAccounts } from "../accounts/cash-accounts.ts"
import { correctAccount } from "./account-correction.ts"
import { listAccountDestinations, transferBetweenAccounts } from "./account-transfer.ts"
import { type AccountKind, createAccount, listAccounts, updateAccount } from "./bank-accounts.ts"
import { listAccountMovements, listTreasuryMovements } from "./movement-lists.ts"

const KEYS = { bank: "canAccessBanks", wallet: "canAccessWallets" } as const
/**
 * Used where the request does not settle which kind of account is meant.
 */
const EITHER_KEY = Object.values(KEYS)

const accountsOf = (kind: AccountKind) =>
  resource(`/${kind}s`, {
    "GET /": { access: "signed-in", run: () => listAccounts(kind) },
    "POST /": { access: KEYS[kind], status: 201, run: ({ body }) => createAccount(kind, body) },
    "PUT /:id": { access: KEYS[kind], run: (request) => updateAccount(kind, pathId(request), request.body) },
    "POST /:id/adjustments": {
      access: ownersOnly("Solo un administrador puede crear correcciones de caja."),
      status: 201,
      run: (request) => correctAccount({ type: kind, id: pathId(request) }, request.body),
    },
  })

export const banks = accountsOf("bank")
export const wallets = accountsOf("wallet")

/**
 * The access rule runs on a body that is not validated yet. A `sourceType` of "bank" asks for
 * `canAccessBanks`; an unknown one gets both keys here and is refused later by the transfer itself
 * with "sourceType inválido".
 */
export const accounts = resource("/accounts", {
  "GET /transfer-destinations": { access: "signed-in", run: ({ query }) => listAccountDestinations(query) },
  "POST /transfer": {
    // The key of the account that the money leaves.
    access: ({ body: { sourceType } }) =>
      sourceType === "bank" || sourceType === "wallet" ? KEYS[sourceType] : EITHER_KEY,
    run: ({ body }) => transferBetweenAccounts(body),
  },
})

export const financialMovements = resource("/financial-movements", {
  "GET /": { access: EITHER_KEY, run: ({ query }) => listAccountMovements(query) },
})

export const treasury = resource("/treasury", {
  "GET /accounts": { access: KEYS.bank, run: () => fetchCashAccounts() },
  "GET /movements": { access: EITHER_KEY, run: ({ query }) => listTreasuryMovements(query) },
})
