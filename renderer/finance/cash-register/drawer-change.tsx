import { Coins } from "lucide-react"
import { useState } from "react"
import { addMoney } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { WalletRecord } from "../../../common/treasury/bank-accounts.ts"
import type { OwnBaseBody } from "../../../common/treasury/cash-register.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { isCloudService } from "../../shell/http/base-url.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Choices, RadioCards } from "../../shell/kit/fields/choices.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { getWallets } from "../account-service.ts"
import type { RegisterFigures } from "./cash-closure-plan.ts"
import { fetchBalance, putOwnBase } from "./cash-register-queries.ts"

const FAILED = "No se pudo guardar el sencillo"

/** `openFor` takes what somebody has said already of how much change there is. */
export const useDrawerChangeStore = createFormStore<unknown, { amount?: number }>()

/** An employee's base is set where employees are; the cloud service knows none of an owner. */
export const useKeepsChange = () => usePermissions().isAdmin && !isCloudService()

/** How much change the owner's own drawer keeps, and where that money comes from. */
export function DrawerChangeDialog({ onSaved }: { onSaved?: () => void }) {
  const store = useDrawerChangeStore()
  return (
    <FormDialog
      store={store}
      icon={Coins}
      title="Sencillo del cajón"
      description="El dinero para dar vueltas: se queda en la caja al cerrarla."
      className="w-[28rem]"
    >
      <FreshRead
        text="No se pudo obtener el saldo de caja."
        read={() => Promise.all([fetchBalance(), getWallets()])}
      >
        {([register, wallets]) => <ChangeForm register={register} wallets={wallets} onSaved={onSaved} />}
      </FreshRead>
    </FormDialog>
  )
}

const inWallet = ({ id, name, balance }: WalletRecord, label: string) => ({
  value: String(id),
  label: `${label} ${name}`,
  hint: `Billetera con ${formatCurrency(balance)}`,
})

/**
 * Where so much could come from. All of it lies in the drawer: the question is where the books have it, or else they would
 * count it a second time.
 */
const originsOf = (added: number, wallets: WalletRecord[], balance: number | undefined) => [
  ...wallets.filter((wallet) => wallet.balance >= added).map((wallet) => inWallet(wallet, "Sí, en")),
  ...(balance === undefined
    ? []
    : [{ value: "balance", label: "Sí, en esta caja", hint: `Está en los ${formatCurrency(balance)}` }]),
  { value: "drawer", label: "No, aún no", hint: "Se suma al dinero del negocio" },
]

/** Where it is when less is kept. Only what the register has can leave it. */
const placesOf = (removed: number, wallets: WalletRecord[], balance: number) => [
  { value: "balance", label: "Sigue en la caja", hint: "Sale cuando la cierres" },
  ...(balance < removed
    ? []
    : [
        ...wallets.map((wallet) => inWallet(wallet, "En")),
        { value: "drawer", label: "No existe", hint: "Había escrito mal el sencillo" },
      ]),
]

function ChangeForm({
  register,
  wallets,
  onSaved,
}: {
  register: RegisterFigures
  wallets: WalletRecord[]
  onSaved: (() => void) | undefined
}) {
  const store = useDrawerChangeStore()
  const told = store.subject?.amount
  const [amount, setAmount] = useState(register.baseAmount || told)
  const [chosen, choose] = useState<string>()
  const added = addMoney(amount ?? 0, -register.baseAmount)
  // What somebody counted too much, or was about to put into a wallet, is not in the balance.
  const mayBeInBalance = told === undefined && register.balance - register.baseAmount >= added
  const origins =
    added > 0
      ? originsOf(added, wallets, mayBeInBalance ? register.balance : undefined)
      : added < 0
        ? placesOf(-added, wallets, register.balance)
        : []
  const twin = wallets.find(({ balance }) => balance === added)
  const origin =
    origins.find(({ value }) => value === (chosen ?? String(twin?.id))) ??
    (origins.length === 1 ? origins[0] : undefined)

  const save = async () => {
    const body: OwnBaseBody = {
      base_amount: amount ?? 0,
      origin: "balance",
      seen_base: register.baseAmount,
    }
    if (origin?.value === "drawer") body.origin = "drawer"
    else if (origin && origin.value !== "balance") {
      body.origin = "wallet"
      body.wallet_id = Number(origin.value)
    }
    await putOwnBase(body)
    await refresh("money")
    onSaved?.()
  }

  return (
    <DialogForm
      store={store}
      onSubmit={() => added !== 0 && origin && store.save(save, FAILED)}
      submitLabel="Guardar"
      canSubmit={added !== 0}
      missing={added !== 0 && !origin && "Responde la pregunta"}
    >
      <Field label="¿Cuánto sencillo hay en el cajón?">
        <NumericField
          className="lg"
          placeholder="$ 0"
          decimalScale={2}
          value={amount}
          onValueChange={({ floatValue }) => {
            setAmount(floatValue)
            // It was the answer for another sum, and maybe to the other question.
            choose(undefined)
          }}
        />
      </Field>
      {origins.length > 1 && (
        <Choices
          legend={
            added > 0
              ? "¿Ya habías registrado este dinero?"
              : `¿Dónde están los ${formatCurrency(-added)} que quitas?`
          }
        >
          <RadioCards name="origin" options={origins} value={origin?.value ?? ""} onChange={choose} />
        </Choices>
      )}
    </DialogForm>
  )
}

/** What the drawer keeps, beside its movements. */
export function DrawerChange({ register }: { register: RegisterFigures }) {
  const { openFor } = useDrawerChangeStore()
  return (
    <div className="recap flex items-center justify-between gap-3">
      {register.baseAmount > 0 ? (
        <span>
          Sencillo que se queda en el cajón: <b className="money">{formatCurrency(register.baseAmount)}</b>
        </span>
      ) : (
        <strong className="font-semibold">¿Cuánto sencillo hay en el cajón?</strong>
      )}
      <Button variant={register.baseAmount > 0 ? "outline" : "default"} onClick={() => openFor({})}>
        {register.baseAmount > 0 ? "Cambiar" : "Registrar sencillo"}
      </Button>
    </div>
  )
}
