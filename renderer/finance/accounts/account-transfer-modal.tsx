/*
 * Moves money from one account to a destination that the user picks. Opening the store with a
 * source account shows the dialog, which first reads that account and its possible destinations,
 * and only then renders the form. The form works out what would remain and lets through only a
 * positive amount that the balance covers. After a transfer, made or failed, the money data is
 * refreshed; some failures also restart the dialog, so that the next try begins from newly read
 * balances.
 */
import { useState } from "react"
import { sum } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { TransferDestination } from "../../../common/treasury/cash-close.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { InfoRow } from "../../shell/kit/sections/section-header.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import {
  type AccountKind,
  getAccountTransferDestinations,
  readAccount,
  transferBetweenAccounts,
} from "../account-service.ts"
import { DestinationSelect } from "../sources/destination-select.tsx"
import type { Account } from "./account-kinds.ts"
import { destinationKind, groupDestinations } from "./transfer-destinations.ts"

const TRANSFER_FAILED = "Error al procesar el traslado"

/** The owner's drawer is no destination. */
const OWN_DRAWER =
  "¿A tu propia caja? Baja este saldo con «Corregir caja» y sube el de tu caja en Configuraciones → Mi cuenta."

/** `openFor` takes the account that the money leaves. */
export const useAccountTransferStore = createFormStore<
  unknown,
  { kind: AccountKind; id: number; name: string }
>()

/** Moves money out of a bank or a wallet. */
export function AccountTransferModal() {
  const store = useAccountTransferStore()
  // After a failure the dialog starts anew: the balances show whether a transfer without a reply was made.
  const [failures, setFailures] = useState(0)
  // The subject is the source account, and without it there is no dialog. The hooks must stay
  // above this return, since React needs the same hooks in each render.
  if (!store.subject) return null
  const { kind, id, name } = store.subject
  // `failures` is the key of `FreshRead`, so raising it mounts the reading and the form again, and
  // the chosen destination and the typed amount are dropped. `Promise.all` rejects when either
  // read fails, so the form does not appear with a balance but no destinations, or the reverse.
  return (
    <FormDialog
      store={store}
      title="Mover Saldo"
      description={`Transfiere saldo desde ${name} a otra cuenta`}
      className="w-[28rem]"
    >
      <FreshRead
        key={failures}
        text="No se pudieron cargar los destinos."
        read={() => Promise.all([readAccount(kind, id), getAccountTransferDestinations(kind, id)])}
      >
        {([source, destinations]) => (
          <TransferForm
            kind={kind}
            source={source}
            destinations={destinations}
            onFailed={() => setFailures(failures + 1)}
          />
        )}
      </FreshRead>
    </FormDialog>
  )
}

/**
 * Works on the balances read when the dialog opened: the limit and the preview are reckoned from
 * them, not from a live query.
 */
function TransferForm({
  kind,
  source,
  destinations,
  onFailed,
}: {
  kind: AccountKind
  source: Account
  destinations: TransferDestination[]
  onFailed: () => void
}) {
  const store = useAccountTransferStore()
  const { userType } = usePermissions()
  const [destination, setDestination] = useState<TransferDestination>()
  // Undefined is an empty field, which shows the placeholder; for reckoning it counts as 0.
  const [typed, setTyped] = useState<number>()
  const amount = typed ?? 0
  // With a balance of 50000, an amount of 60000 leaves -10000 and is short, while moving all 50000
  // leaves 0 and is allowed.
  const remaining = sum([source.balance, -amount]).toNumber()
  const isShort = amount > 0 && remaining < 0
  // Besides guarding the button, this narrows `destination` for the submit handler and the
  // preview. The preview depends on it, so it cannot show a negative balance for the source.
  const canSubmit = destination !== undefined && amount > 0 && !isShort

  // Runs inside `store.save`. It resolves to undefined after a success, and to `false` once the
  // form has been told to start anew.
  async function transfer({ type, id, scope }: TransferDestination) {
    try {
      // `destinationScope` is sent only for the scope `main`; in other cases `false` is spread,
      // which adds no key.
      const { message } = await transferBetweenAccounts({
        sourceType: kind,
        sourceId: source.id,
        destinationType: type,
        destinationId: id,
        amount,
        ...(scope === "main" && { destinationScope: scope }),
      })
      // Comes before the message, because the awaited alert would hold the refresh back until it
      // is answered.
      refresh("money")
      await bridge().dialog.alert(message, "info", "Traslado Exitoso")
    } catch (failure) {
      // A failure refreshes as well, since the money may have moved although the reply was lost.
      refresh("money")
      // A truthy result ends here with undefined, as a success does, and the form is left as it
      // is. Otherwise `onFailed` makes the balances be read again.
      if (await alertFailure(failure, TRANSFER_FAILED)) return
      onFailed()
      return false
    }
  }

  // `missing` names one thing at a time, first the destination and then the amount. A shortfall is
  // not named there, as the amount field shows it as its own error.
  return (
    <DialogForm
      store={store}
      submitLabel="Transferir"
      canSubmit={canSubmit}
      missing={!destination ? "Elige el destino" : amount <= 0 && "Escribe el monto"}
      onSubmit={() => canSubmit && store.save(() => transfer(destination), TRANSFER_FAILED)}
    >
      <dl className="lead-figure money-box">
        <dt>Saldo Disponible</dt>
        <dd>
          {formatCurrency(source.balance)}
          <Cut as="small" text={source.name} />
        </dd>
      </dl>
      <DestinationSelect
        label="Destino"
        autoFocus
        groups={groupDestinations(destinations)}
        value={destination}
        onChange={setDestination}
        disabled={store.isSaving}
        missing={userType === "owner" ? OWN_DRAWER : undefined}
        hint={
          destination && (
            <>
              <Badge>{destinationKind(destination)}</Badge> · Saldo actual:{" "}
              {formatCurrency(destination.balance)}
            </>
          )
        }
      />
      <Field
        label="Monto a Transferir"
        error={isShort && `Saldo insuficiente. Disponible: ${formatCurrency(source.balance)}`}
      >
        <NumericField
          className={isShort ? "lg is-bad" : "lg"}
          placeholder="$ 0.00"
          decimalScale={2}
          disabled={store.isSaving}
          value={typed}
          onValueChange={({ floatValue }) => setTyped(floatValue)}
        />
      </Field>
      {canSubmit && (
        <section className="money-box">
          <h3>Vista Previa</h3>
          <dl>
            <InfoRow
              label={`Nuevo saldo en ${source.name}`}
              value={<b className="money">{formatCurrency(remaining)}</b>}
            />
            <InfoRow
              label={`Nuevo saldo en ${destination.name}`}
              value={
                <b className="money is-good">
                  {formatCurrency(sum([destination.balance, amount]).toNumber())}
                </b>
              }
            />
          </dl>
        </section>
      )}
    </DialogForm>
  )
}
