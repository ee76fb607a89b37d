/*
 * Shows the controls that narrow down the list of deliveries: text, company, payment mode and a
 * range of days. It keeps no filter itself: the values come from the parent, and a control reports
 * just the field it changed, for the parent to merge. Clearing sends the complete empty set
 * through the same callback.
 */
import { X } from "lucide-react"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DayField } from "../../shell/kit/fields/day-input.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { type DeliveryFilters, NO_FILTERS, useDeliveryCompanies } from "./delivery-service.ts"
import { PAYMENT_MODES } from "./payment-modes.ts"

/**
 * Marks the entry for no restriction inside the select. Outside it, that state is the empty
 * string, so this value must not reach the filters.
 */
const ALL_VALUE = "all"

export function DeliveriesFilters({
  filters,
  hasActiveFilters,
  onChange,
}: {
  filters: DeliveryFilters
  hasActiveFilters: boolean
  /**
   * Gets only the changed fields. A parent that replaced its filters with them would lose the
   * others.
   */
  onChange: (change: Partial<DeliveryFilters>) => void
}) {
  // Archived companies are included so that their past deliveries can still be picked out. Until
  // the read succeeds the list is empty and offers only the entry for all companies.
  const { data: companies = [], error, refetch } = useDeliveryCompanies({ includeArchived: true })
  // The name serves both to read the value and as the key of the change, so the two day fields
  // can't get mixed up.
  const dayField = (name: "dateFrom" | "dateTo", label: string) => (
    <Field label={label} className="w-36">
      <DayField value={filters[name]} onDayChange={(day) => onChange({ [name]: day })} />
    </Field>
  )
  // A failed read of the companies adds a message with a retry below the filters; the other
  // controls go on working.
  return (
    <>
      <search className="delivery-filters">
        <div className="field min-w-52 flex-1">
          <span className="label">Buscar</span>
          <SearchField
            value={filters.search}
            onChange={(search) => onChange({ search })}
            placeholder="Cliente, dirección, ticket..."
            ariaLabel="Buscar"
            className="max-w-none"
          />
        </div>
        <OneOrAll
          label="Empresa"
          all="Todas las empresas"
          options={companies.map(({ id, name }) => [String(id), name])}
          value={filters.companyId}
          onChange={(companyId) => onChange({ companyId })}
        />
        <OneOrAll
          label="Modalidad de pago"
          all="Todas las modalidades"
          options={Object.entries(PAYMENT_MODES).map(([mode, { label }]) => [mode, label])}
          value={filters.paymentMethod}
          onChange={(paymentMethod) => onChange({ paymentMethod })}
        />
        {dayField("dateFrom", "Desde")}
        {dayField("dateTo", "Hasta")}
        {hasActiveFilters && (
          <Button variant="ghost" size="sm" onClick={() => onChange(NO_FILTERS)}>
            <X aria-hidden />
            Limpiar filtros
          </Button>
        )}
      </search>
      {error && <LoadFailure text="No se pudieron cargar las empresas." error={error} onRetry={refetch} />}
    </>
  )
}

/**
 * A select with one extra entry for no restriction. It translates both ways: an empty value
 * selects that entry, and choosing it reports an empty string. An option whose own value was "all"
 * could therefore never be reported.
 */
const OneOrAll = ({
  label,
  all,
  options,
  value,
  onChange,
}: {
  label: string
  all: string
  /**
   * Values are text, which is why numeric company ids are converted before they get here.
   */
  options: [value: string, text: string][]
  value: string
  onChange: (value: string) => void
}) => (
  <Field label={label} className="w-50">
    <Select
      value={value || ALL_VALUE}
      onValueChange={(chosen) => onChange(chosen === ALL_VALUE ? "" : chosen)}
    >
      <SelectTrigger>
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        <SelectItem value={ALL_VALUE}>{all}</SelectItem>
        {options.map(([option, text]) => (
          <SelectItem key={option} value={option}>
            {text}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  </Field>
)
