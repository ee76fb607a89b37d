/*
 * Hands money to an employee, taken from the user's own register or from a wallet. useGiveCash
 * decides who may do so and puts the receiver into the store, which opens the dialog. That reads
 * the balances afresh before the form appears, and the form sends the transfer by one of two
 * routes, depending on the source.
 */
import { HandCoins } from "lucide-react"
import { useState } from "react"
import { addMoney } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { WalletRecord } from "../../../common/treasury/bank-accounts.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { api } from "../../shell/http/api.ts"
import { Choices, RadioCards } from "../../shell/kit/fields/choices.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useProfile } from "../../shell/profile/profile.ts"
import { getWallets, transferBetweenAccounts } from "../account-service.ts"
import { fetchBalance, fetchEmployeeBalance } from "./cash-register-queries.ts"

const FAILED = "No se pudo entregar el dinero"

/** An employee with a register. */
interface Receiver {
  /**
   * Finds the register whose balance is read, whereas the transfer itself is addressed to userId.
   */
  id: number
  /**
   * Null leaves the transfer without a destination, so useGiveCash offers no dialog for such an
   * employee.
   */
  userId: number | null
  name: string
}

/** `openFor` takes whose register gets the money. */
const useGiveCashStore = createFormStore<unknown, Receiver>()

/**
 * The type is compared too, because the id of another kind of profile may happen to equal that of
 * an employee.
 */
export const useIsOwnEmployee = (id: number | undefined) =>
  useProfile(({ userProfile: me }) => me?.type === "employee" && me.id === id)

/** Opens the dialog that moves money into the employee's register; undefined for who may not do that. */
export function useGiveCash(receiver: Receiver | undefined) {
  const { canViewAllSales } = usePermissions()
  const isOwn = useIsOwnEmployee(receiver?.id)
  // The caller gets undefined rather than a function that does nothing, so it can leave its button
  // out. An employee's own register is excluded, as source and receiver would be the same.
  if (!receiver || !canViewAllSales || isOwn || receiver.userId === null) return undefined
  return () => useGiveCashStore.getState().openFor(receiver)
}

/** Money for an employee's drawer comes out of another one: as a correction it would be counted twice. */
export function GiveCashDialog() {
  const store = useGiveCashStore()
  // Without this permission the wallets are not even requested, and the user's own register
  // remains the one source.
  const { canAccessWallets } = usePermissions()
  const receiver = store.subject
  // Until useGiveCash has named a receiver there is no register to read. The hooks stand above
  // this return because they must run on every render.
  if (!receiver) return null
  return (
    <FormDialog
      store={store}
      icon={HandCoins}
      title={`Entregar dinero a ${receiver.name}`}
      description="Sale de donde lo tomas y entra a su caja."
      className="w-[28rem]"
    >
      <FreshRead
        text="No se pudieron cargar los saldos."
        read={() =>
          Promise.all([
            fetchEmployeeBalance(receiver.id),
            fetchBalance(),
            canAccessWallets ? getWallets() : [],
          ])
        }
      >
        {([{ balance, baseAmount }, own, wallets]) => (
          <GiveForm
            receiver={receiver}
            missing={Math.max(addMoney(baseAmount, -balance), 0)}
            ownBalance={own.balance}
            wallets={wallets}
          />
        )}
      </FreshRead>
    </FormDialog>
  )
}

function GiveForm({
  receiver,
  missing,
  ownBalance,
  wallets,
}: {
  receiver: Receiver
  /** What the register lacks of its base. */
  missing: number
  /**
   * What the register of the logged-in user holds, not that of the receiver.
   */
  ownBalance: number
  wallets: WalletRecord[]
}) {
  const store = useGiveCashStore()
  // Starts with what brings the register up to its base: with a base of 100 and a balance of 30,
  // that is 70. If nothing is lacking the field starts empty, and an empty field counts as 0 in
  // the checks below.
  const [amount = 0, setAmount] = useState<number | undefined>(missing || undefined)
  const [origin, choose] = useState("")
  // "own" can't clash with a wallet, whose value is its numeric id as text. The balance travels
  // along for both the hint and the check of the amount.
  const sources = [
    { value: "own", label: "De mi caja", balance: ownBalance },
    ...wallets.map(({ id, name, balance }) => ({ value: String(id), label: `De ${name}`, balance })),
  ]
  const source = sources.find(({ value }) => value === origin)
  // A source may be emptied to the last peso: 50 out of 50 passes, 50.01 does not. The base of the
  // user's own register is not held back here.
  const isShort = source !== undefined && source.balance < amount

  const give = async () => {
    // The assertion holds because the dialog opens only through useGiveCash, which refuses a null
    // userId.
    const target = { destinationType: "user", destinationId: receiver.userId! } as const
    // There is no catch, so a failure still reaches store.save once the refresh is done.
    try {
      // The user's own cash leaves through the closing endpoint with reconcile off, so no count is
      // involved. A wallet goes through the transfer between accounts, and its id is turned back
      // from text into a number.
      await (origin === "own"
        ? api.post("/pos-data/close-cash", { reconcile: false, amount_to_transfer: amount, ...target })
        : transferBetweenAccounts({ sourceType: "wallet", sourceId: Number(origin), amount, ...target }))
    } finally {
      // Also after a failure: a reply may have been lost.
      await refresh("money")
    }
  }

  // The hint asks for the amount first and then for the source. A source with too little is
  // reported at the amount field instead. Submitting repeats the conditions of canSubmit, so
  // nothing is sent unless they hold.
  return (
    <DialogForm
      store={store}
      submitLabel="Entregar"
      canSubmit={amount > 0 && source !== undefined && !isShort}
      missing={amount <= 0 ? "Escribe el monto" : !source && "Elige de dónde sale"}
      onSubmit={() => amount > 0 && source && !isShort && store.save(give, FAILED)}
    >
      <Field
        label="¿Cuánto le entregas?"
        error={isShort && `Ahí solo hay ${formatCurrency(source.balance)}.`}
      >
        <NumericField
          className="lg"
          placeholder="$ 0"
          decimalScale={2}
          value={amount || undefined}
          onValueChange={({ floatValue }) => setAmount(floatValue)}
        />
      </Field>
      <Choices legend="¿De dónde sale el dinero?">
        <RadioCards
          name="origin"
          options={sources.map(({ balance, ...option }) => ({
            ...option,
            hint: `Hay ${formatCurrency(balance)}`,
          }))}
          value={origin}
          onChange={choose}
        />
      </Choices>
    </DialogForm>
  )
}
