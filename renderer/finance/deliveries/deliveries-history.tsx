/*
 * Lists the registered deliveries and lets the user void one. The filters live in the component's
 * state; a copy with a delayed search text is what the query asks for, and its rows go into the
 * table. Voiding asks first, then archives the delivery and tells the outcome, while a shared flag
 * blocks the other buttons.
 */
import { Ban, Package } from "lucide-react"
import { useState } from "react"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatPesos } from "../../../common/formats/numbers.ts"
import type { DeliveryView } from "../../../common/treasury/deliveries.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useDebouncedValue } from "../../shell/use-debounced-value.ts"
import { returnedCashNote } from "../sources/returned-cash.ts"
import { DeliveriesFilters } from "./deliveries-filters.tsx"
import { archiveDelivery, NO_FILTERS, useDeliveries } from "./delivery-service.ts"
import { PAYMENT_MODES } from "./payment-modes.ts"

/**
 * Only a delivery paid from the register changes its balance when voided, as the expense is
 * reversed, so the user is told of that beforehand. Whose register it is gets named only if the
 * creator is known.
 */
const voidWarning = ({ payment_method, created_by }: DeliveryView) =>
  payment_method === "cash_register"
    ? `Este domicilio se pagó de la caja. Al anularlo se revertirá el egreso y el saldo de caja aumentará. ${returnedCashNote(created_by && `Caja de ${created_by}`)} ¿Continuar?`
    : "Se anulará el domicilio. Esta acción no se puede deshacer. ¿Continuar?"

/**
 * Kept apart from the text for an empty history, so that nobody takes a filter without matches for
 * missing data.
 */
const NOTHING_FOUND = { title: "No hay domicilios que coincidan con los filtros." }
const NONE_YET = {
  title: "Aún no se han registrado domicilios.",
  hint: "Se registran en el P.O.S, justo después de cobrar o al abrir el ticket de la venta.",
}

/**
 * Its columns have a maximum width of zero, so a long text is cut to the room the column gets
 * instead of widening the table.
 */
const cut = (text: string) => <Cut className="block" text={text} />

/**
 * These columns need nothing from the component and are built once. The one with the button
 * depends on its state and is added at render.
 */
const COLUMNS: DataColumn<DeliveryView>[] = [
  {
    id: "date",
    header: "Fecha",
    width: "hug",
    // Day and hour are both converted to Bogotá time, so a delivery shows the same date whatever
    // the time zone of the machine.
    cell: ({ created_at }) => (
      <>
        {formatInBogota(created_at, "D MMM YYYY")}
        <small className="quiet block text-xs">{formatInBogota(created_at, "h:mm a")}</small>
      </>
    ),
  },
  {
    id: "company",
    header: "Empresa",
    className: "w-[20%] min-w-44 max-w-0",
    // A voided delivery stays in the list and is told apart by this badge and by its quieter row.
    cell: ({ delivery_company_name, is_archived }) => (
      <span className="flex items-center gap-2 font-semibold">
        {cut(delivery_company_name)}
        {is_archived && <Badge tone="bad">Anulado</Badge>}
      </span>
    ),
  },
  {
    id: "recipient",
    header: "Recibe",
    className: "w-[13%] min-w-28 max-w-0",
    cell: (row) => cut(row.recipient_name),
  },
  {
    id: "address",
    header: "Destino",
    className: "min-w-40 max-w-0",
    cell: (row) => cut(row.destination_address),
  },
  { id: "ticket", header: "Ticket", width: "hug", cell: ({ ticket_number }) => ticket_number ?? "—" },
  {
    id: "mode",
    header: "Modalidad",
    width: "hug",
    cell: ({ payment_method }) => {
      // Each payment method must have an entry in PAYMENT_MODES; for one without, taking it apart
      // would throw while the table renders.
      const { tone, label } = PAYMENT_MODES[payment_method]
      return <Badge tone={tone}>{label}</Badge>
    },
  },
  { id: "amount", header: "Monto", width: "hug", align: "right", cell: ({ amount }) => formatPesos(amount) },
]

export function DeliveriesHistory() {
  const [filters, setFilters] = useState(NO_FILTERS)
  // Only the search waits for a pause in typing; companies, modes and days take effect at once.
  // Trimming comes before the delay, so a space typed at the end doesn't count as a new question.
  const asked = { ...filters, search: useDebouncedValue(filters.search.trim()) }
  const query = useDeliveries(asked)
  // Looks at the filters as typed, not at the delayed ones, so the button to clear them appears
  // with the first letter. Empty strings count as no filter.
  const hasActiveFilters = Object.values(filters).some(Boolean)
  // One flag serves the whole table: while a delivery is being voided, the buttons of all rows are
  // disabled.
  const [isArchiving, run] = useRunning()

  async function handleArchive(delivery: DeliveryView) {
    const { dialog } = bridge()
    // Nothing has been sent or blocked up to here, so declining simply ends it.
    if (!(await dialog.confirm(voidWarning(delivery), "Anular domicilio"))) return
    // The promise given to run includes the closing message, so the buttons stay disabled until
    // that is dismissed. Both handlers go into one then, so a message that fails to open isn't
    // reported as a failed voiding.
    await run(() =>
      archiveDelivery(delivery.id).then(
        () => dialog.alert("Domicilio anulado.", "info", "Listo"),
        (failure) => alertFailure(failure, "No se pudo anular el domicilio", "Error al anular"),
      ),
    )
  }

  // Built on each render, because its cells need the current isArchiving and the handler.
  const actions: DataColumn<DeliveryView> = {
    id: "actions",
    header: "Acciones",
    width: "hug",
    align: "center",
    // What is voided already can't be voided again, so a dash takes the place of the button.
    cell: (delivery) =>
      delivery.is_archived ? (
        "—"
      ) : (
        <Button
          variant="ghost"
          size="sm"
          className="-mx-2"
          disabled={isArchiving}
          onClick={() => handleArchive(delivery)}
        >
          <Ban aria-hidden />
          Anular
        </Button>
      ),
  }

  // A function because it is used twice: with no rows while waiting for the first answer, and with
  // the rows that Loaded passes in. Placeholder rows belong to an earlier question, so they count
  // as loading too.
  const table = (deliveries: DeliveryView[]) => (
    <DataTable
      columns={[...COLUMNS, actions]}
      rows={deliveries}
      rowId={({ id }) => id}
      pageSize={25}
      hasTwoLines
      question={asked}
      isLoading={query.isPending || query.isPlaceholderData}
      rowClassName={({ is_archived }) => joinClasses("h-12 text-sm", is_archived && "quiet")}
      empty={
        <ReportEmptyState
          icon={Package}
          // A search that was just wiped still filters what is shown.
          {...(hasActiveFilters || asked.search ? NOTHING_FOUND : NONE_YET)}
        />
      }
    />
  )

  // A change is merged over the current filters, so picking a company keeps the days and the
  // search text.
  return (
    <section>
      <header>
        <div>
          <h2>Historial de domicilios</h2>
          <p>Consulta todos los domicilios registrados y filtra por empresa, modalidad o fecha.</p>
        </div>
      </header>
      <DeliveriesFilters
        filters={filters}
        hasActiveFilters={hasActiveFilters}
        onChange={(change) => setFilters({ ...filters, ...change })}
      />
      <Loaded
        query={query}
        text="No se pudo cargar el historial de domicilios. Revisa la conexión con el servidor."
        tellsStale
        waiting={table([])}
      >
        {table}
      </Loaded>
    </section>
  )
}
