/*
 * Registers a delivery from a window of its own, for the sale named in the window's parameters if
 * there is one. The sale's details and the companies are read side by side, and the form appears
 * once both reads have ended, even if they failed. A failed sale leaves fields to be typed, and
 * failed companies can be asked for again inside the form. Saving then either keeps the window
 * open with a notice, or shows a message and closes it.
 */
import { Bike } from "lucide-react"
import { type ReactNode, useState } from "react"
import { useController } from "react-hook-form"
import { z } from "zod"
import {
  DELIVERY_PAYMENT_METHODS,
  type DeliveryPrefill,
  MAX_ADDRESS,
  MAX_NAME,
  MAX_NOTES,
} from "../../../common/treasury/deliveries.ts"
import { bridge } from "../../shell/bridge.ts"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { CheckedForm, FormButtons } from "../../shell/forms/form-dialog.tsx"
import {
  AmountField,
  RadioField,
  TextAreaField,
  TextField,
  useSchemaForm,
} from "../../shell/forms/form-fields.tsx"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { IdField } from "../../shell/forms/id-field.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { failureText, mayClose } from "../../shell/http/api-error.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { useLoadProfile } from "../../shell/profile/profile.ts"
import { textUpTo } from "./bounded-text.ts"
import { createDelivery, getDeliveryPrefill, useDeliveryCompanies } from "./delivery-service.ts"
import { PAYMENT_MODES } from "./payment-modes.ts"

/**
 * The company starts at 0, meaning none chosen, which positive turns into the request to choose
 * one. The amount may stay 0.
 */
const deliveryEntrySchema = z.object({
  delivery_company_id: z.number().positive("Elige la empresa que lleva el pedido."),
  amount: z.number(),
  payment_method: z.enum(DELIVERY_PAYMENT_METHODS),
  destination_address: textUpTo(MAX_ADDRESS).min(1, "Escribe la dirección de destino."),
  recipient_name: textUpTo(MAX_NAME).min(1, "Escribe el nombre de quien recibe."),
  notes: textUpTo(MAX_NOTES),
})

/**
 * Built from the shared modes, so the form offers the same ones with the same texts as the other
 * users of that table.
 */
const PAYMENT_OPTIONS = Object.entries(PAYMENT_MODES).map(([value, texts]) => ({ value, ...texts }))

type EntryValues = z.infer<typeof deliveryEntrySchema>
/**
 * The query is passed down whole, since the field needs its error and its refetch besides the
 * rows.
 */
type CompaniesQuery = ReturnType<typeof useDeliveryCompanies>

const closeWindow = () => void bridge().delivery.closeWindow()

/** The window that registers the delivery of one sale. */
export function DeliveryEntry() {
  useLoadProfile()
  const invoiceId = useWindowParameters().id("invoiceId") ?? null
  // Starts at once instead of waiting for the sale. The check further down is isFetched, which
  // also turns true after a failed read; waiting for data would keep the spinner up and the form
  // out of reach.
  const companies = useDeliveryCompanies()
  const preparing = (
    <Frame>
      <div className="m-auto">
        <Spinner label="Cargando" />
      </div>
    </Frame>
  )
  // What the sale knows only saves typing: the form works without it.
  const readPrefill = async () => (invoiceId ? getDeliveryPrefill(invoiceId).catch(() => null) : null)
  return (
    <FreshRead what="la factura" read={readPrefill} waiting={preparing}>
      {(prefill) =>
        companies.isFetched ? (
          <Frame ticketNumber={prefill?.ticket_number}>
            <EntryForm invoiceId={invoiceId} prefill={prefill} companies={companies} />
          </Frame>
        ) : (
          preparing
        )
      }
    </FreshRead>
  )
}

const Frame = ({ ticketNumber, children }: { ticketNumber?: string | undefined; children: ReactNode }) => (
  <main className="delivery-entry">
    <header>
      <span className="tile info">
        <Bike aria-hidden />
      </span>
      <div>
        <h1>Registrar domicilio</h1>
        <p className="quiet text-sm">
          {ticketNumber ? `Factura ${ticketNumber}` : "Información del domicilio"}
        </p>
      </div>
    </header>
    {children}
  </main>
)

/**
 * React calls this when the notice mounts, and with null when it leaves. Being one constant
 * function, it does not scroll again at every render, such as while the user corrects a field.
 */
const bringIntoView = (notice: Element | null) => void notice?.scrollIntoView({ block: "end" })

function EntryForm({
  invoiceId,
  prefill,
  companies,
}: {
  invoiceId: number | null
  prefill: DeliveryPrefill | null
  companies: CompaniesQuery
}) {
  // The defaults are taken once, from a prefill already settled. The sale's customer name counts
  // only with has_customer: a sale under "Mostrador" without a customer leaves the recipient
  // empty, and the schema then asks for it.
  const form = useSchemaForm<EntryValues>(deliveryEntrySchema, {
    delivery_company_id: 0,
    amount: 0,
    payment_method: "on_delivery",
    destination_address: prefill?.customer_address ?? "",
    recipient_name: (prefill?.has_customer && prefill.customer_name) || "",
    notes: "",
  })
  const [isSaving, run] = useRunning()
  // The window takes a moment to close, and a second press would pay the courier twice.
  const [isStored, setStored] = useState(false)
  const [error, setError] = useState("")

  async function save(values: EntryValues) {
    // Takes the old notice away before sending, so a second refusal mounts a new one and scrolls
    // it into view even if the text is the same.
    setError("")
    // Covers the request alone, so trouble in showing the success message is not reported as a
    // failed registration.
    try {
      // Without a sale invoice_id goes out as null, and notes left empty do too.
      await createDelivery({ ...values, notes: values.notes || null, invoice_id: invoiceId })
    } catch (failure) {
      // Here the form stays open with what was typed and can be sent again.
      if (!mayClose(failure)) return setError(failureText(failure, "No se pudo registrar el domicilio"))
      // A failure that may close the window is treated like a success from here on: sending is
      // barred, the user is told, and the window closes.
      setStored(true)
      await alertFailure(failure)
      return closeWindow()
    }
    // Set before the message is awaited. Running ends when save returns, so this is what keeps the
    // button disabled until the window is gone.
    setStored(true)
    await bridge().dialog.alert("Domicilio registrado correctamente.", "info", "Listo")
    closeWindow()
  }

  return (
    <CheckedForm form={form} onSubmit={(values) => run(() => save(values))}>
      <div className="fields">
        {error && (
          <Alert ref={bringIntoView} variant="destructive">
            {error}
          </Alert>
        )}
        {invoiceId && !prefill && (
          <Alert>
            No pudimos cargar los datos de la factura. Puedes registrar el domicilio igualmente: completa la
            dirección de destino y el nombre de quien recibe manualmente.
          </Alert>
        )}
        <CompanyAutocomplete companies={companies} />
        <AmountField
          name="amount"
          label="Monto del domicilio"
          prefix="$ "
          separator=" "
          decimalScale={2}
          placeholder="$ 5 000"
        />
        <RadioField name="payment_method" legend="Modalidad de pago" options={PAYMENT_OPTIONS} />
        <TextField
          name="destination_address"
          label="Dirección de destino"
          required
          placeholder="Dirección donde se entrega"
        />
        <TextField name="recipient_name" label="Recibe" required placeholder="Nombre de quien recibe" />
        <TextAreaField
          name="notes"
          label="Detalles"
          rows={2}
          className="resize-none"
          placeholder="Notas del domicilio (opcional)"
        />
      </div>
      <footer>
        <FormButtons store={{ isSaving, close: closeWindow }} submitLabel="Guardar" canSubmit={!isStored} />
      </footer>
    </CheckedForm>
  )
}

function CompanyAutocomplete({ companies }: { companies: CompaniesQuery }) {
  // Read here to mark the chosen company as the current one and to set it back to 0 when the
  // choice is cleared.
  const { field } = useController({ name: "delivery_company_id" })
  const [search, setSearch] = useState("")
  // Gives the failure and the spinner the same label as the field, so the form keeps its shape
  // while the companies are missing.
  const labelled = (content: ReactNode) => (
    <Field label="Empresa" required>
      {content}
    </Field>
  )
  // The field takes the focus only if nothing else has it. When the companies arrive after a
  // retry, somebody typing the address is not pulled away.
  return (
    <Loaded
      query={companies}
      text="No se pudieron cargar las empresas."
      failed={labelled}
      waiting={labelled(<Spinner label="Cargando empresas" />)}
    >
      {(known) => (
        <IdField
          name="delivery_company_id"
          label="Empresa"
          required
          hint="También puede ser una persona: tu domiciliario."
          entries={known.map(({ id, name }) => ({
            id,
            name,
            icon: <Bike aria-hidden />,
            hint: id === field.value && "Actual",
          }))}
          autoFocus={document.activeElement === document.body}
          wraps={false}
          onClear={() => field.onChange(0)}
          onSearchChange={(text) => {
            // Kept for the empty text alone: with something typed it says that nothing matches,
            // and without it where companies are created.
            setSearch(text)
            // So it begins each time the list opens: a company may have been made meanwhile, on any machine.
            if (!text) void companies.refetch()
          }}
          placeholder="Selecciona una empresa"
          searchPlaceholder="Buscar empresa..."
          emptyText={search ? "Sin coincidencias" : "No hay empresas registradas. Créalas en Domiciliarios."}
        />
      )}
    </Loaded>
  )
}
