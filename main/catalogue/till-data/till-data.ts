import type { CashDestinations } from "../../../common/treasury/cash-close.ts"
import type { PosCustomer, PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { getDataSource } from "../../database/data-source.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { PERSON_NAME } from "../../identity/person-name.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { selectActiveAccounts } from "../../treasury/register/payment-sources.ts"

/** Archived ones too: a ticket that is being edited may name one. */
export const listPosCustomers = (): Promise<PosCustomer[]> =>
  getDataSource()
    .selectFrom("customers")
    .select((row) => row.fn.coalesce("address", row.val("")).as("address"))
    .select(["id", "name", "advance_balance", "phone", "is_archived"])
    .orderBy("name")
    // Of two with the same name, Enter takes the first.
    .orderBy("is_archived")
    .orderBy("id")
    .execute()

export async function listPaymentBanks(): Promise<PosPaymentBank[]> {
  const banks = await selectActiveAccounts("banks").where("available_in_pos", "=", true).execute()
  return banks.map(({ id, name }) => ({ id, name }))
}

/** `from` names the register that the cash leaves: "own", or by its employee. It is no destination itself. */
export async function listCashDestinations({ from }: Record<string, unknown>): Promise<CashDestinations> {
  const [users, wallets, banks] = await Promise.all([
    getDataSource()
      .selectFrom("users")
      .leftJoin("employees", "employees.user_id", "users.id")
      .select(["users.id", PERSON_NAME.as("name"), "users.balance"])
      .where("employees.is_archived", "is not", true)
      .$if(from === "own", (others) => others.where("users.id", "!=", getCurrentUser().user_id))
      .$if(from !== "own", (others) => others.where("employees.id", "is distinct from", readId(from) ?? 0))
      .orderBy(PERSON_NAME)
      .execute(),
    selectActiveAccounts("wallets").execute(),
    selectActiveAccounts("banks").execute(),
  ])
  return {
    destinations: {
      users: users.map((user) => ({ ...user, type: "user" })),
      wallets: wallets.map((wallet) => ({ ...wallet, type: "wallet" })),
      banks: banks.map((bank) => ({ ...bank, type: "bank" })),
    },
  }
}
