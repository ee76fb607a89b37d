import { useMutation, useQuery } from "@tanstack/react-query"
import { Archive, Eye, Pencil, Plus, Truck } from "lucide-react"
import { useMemo, useState } from "react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { Carrier, CarriersAnalytic } from "../../../common/purchasing/carriers.ts"
import { bridge } from "../../shell/bridge.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { StatCard } from "../../shell/kit/figures/summary.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { textFinder } from "../../shell/text-finder.ts"
import { CarrierDetail, useCarrierDetailStore } from "./carrier-detail.tsx"
import { CarrierForm, useCarrierFormStore } from "./carrier-form.tsx"
import { archiveCarrier, CARRIER_QUERY_KEYS, getCarriersAnalytic, useCarriers } from "./carrier-service.ts"
import { DebtAmount } from "./debt-amount.tsx"

const NO_CARRIERS: Carrier[] = []

const carrierFinder = textFinder<Carrier>(({ name, identification, email, phone }) => [
  name,
  identification,
  email,
  phone,
])

/** Who brings the purchases, and the freight that they are owed. */
export function Carriers() {
  const [search, setSearch] = useState("")
  const list = useCarriers()
  const find = useMemo(() => carrierFinder(list.data ?? NO_CARRIERS), [list.data])
  const carriers = useMemo(() => find(search), [find, search])
  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Transportistas"
        subtitle="Administra los transportistas, sus deudas pendientes y abonos"
        actions={
          <Button onClick={() => useCarrierFormStore.getState().openCreate()}>
            <Plus aria-hidden />
            Nuevo Transportista
          </Button>
        }
      />
      <Figures />
      <div className="toolbar">
        <SearchField
          className="w-[420px] max-w-none"
          value={search}
          onChange={setSearch}
          placeholder="Buscar por nombre, identificación, teléfono o correo..."
          ariaLabel="Buscar transportista por nombre, identificación, teléfono o correo"
        />
      </div>
      <Loaded query={list} what="la lista de transportistas" tellsStale>
        <CarriersTable carriers={carriers} isLoading={list.isLoading} search={search.trim()} />
      </Loaded>
      <CarrierForm />
      <CarrierDetail />
    </div>
  )
}

function Figures() {
  const analytics = useQuery({ queryKey: CARRIER_QUERY_KEYS.analytics, queryFn: getCarriersAnalytic })
  const cards = (data?: CarriersAnalytic) => (
    <div className="grid grid-cols-3 gap-3">
      <StatCard
        title="Transportistas activos"
        value={data && formatNumber(data.total_active)}
        description="Registros disponibles"
      />
      <StatCard
        title="Deuda pendiente total"
        value={data && formatCurrency(data.total_pending_debt)}
        description="Saldo por pagar a transportistas"
      />
      <StatCard
        title="Abonado hoy"
        value={data && formatCurrency(data.total_paid_today)}
        description="Pagos registrados en el día, menos lo devuelto"
      />
    </div>
  )
  return (
    <Loaded query={analytics} what="el resumen" waiting={cards()}>
      {cards}
    </Loaded>
  )
}

const COLUMNS: DataColumn<Carrier>[] = [
  {
    id: "name",
    header: "Nombre",
    width: "fill",
    className: "min-w-48",
    cell: ({ name }) => <Cut className="block font-semibold" text={name} />,
  },
  {
    id: "identification",
    header: "Identificación",
    width: "hug",
    cell: ({ identification }) => identification || "—",
  },
  { id: "phone", header: "Teléfono", width: "hug", cell: ({ phone }) => phone || "—" },
  {
    id: "purchases",
    header: "Compras",
    align: "right",
    cell: ({ total_purchases }) => formatNumber(total_purchases ?? 0),
  },
  {
    id: "debt",
    header: "Deuda pendiente",
    align: "right",
    width: "hug",
    cell: ({ pending_balance }) => <DebtAmount balance={pending_balance ?? 0} />,
  },
]

const open = ({ id }: Carrier) => useCarrierDetailStore.getState().openFor(id)

function CarriersTable({
  carriers,
  isLoading,
  search,
}: {
  carriers: readonly Carrier[]
  isLoading: boolean
  search: string
}) {
  const archive = useMutation({
    mutationFn: archiveCarrier,
    onError: (failure) => toastFailure(failure, "No se pudo archivar el transportista"),
  })
  const askToArchive = async (id: number) => {
    const question =
      "Esta acción archivará el transportista y dejará de aparecer en el listado. No se puede deshacer. ¿Deseas continuar?"
    if (await bridge().dialog.confirm(question, "¿Archivar transportista?")) archive.mutate(id)
  }
  return (
    <DataTable
      columns={COLUMNS}
      rows={carriers}
      rowId={({ id }) => id}
      question={search}
      isLoading={isLoading}
      empty={
        <ReportEmptyState
          icon={Truck}
          title="Sin transportistas"
          hint={
            search
              ? "Ninguno coincide con la búsqueda."
              : "Crea tu primer transportista con el botón Nuevo Transportista."
          }
        />
      }
      onOpen={open}
      actions={(carrier) => (
        <>
          <IconButton icon={Eye} label="Ver detalle" onClick={() => open(carrier)} />
          <IconButton
            icon={Pencil}
            label="Editar transportista"
            onClick={() => useCarrierFormStore.getState().openEdit(carrier.id)}
          />
          <IconButton
            icon={Archive}
            label="Archivar transportista"
            disabled={archive.isPending}
            onClick={() => askToArchive(carrier.id)}
          />
        </>
      )}
    />
  )
}
