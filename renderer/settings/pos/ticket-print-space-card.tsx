import { NotebookPen, PenLine } from "lucide-react"
import type { PrintTicketType, TicketPrintSettings } from "../../../common/printing/ticket-print.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { ticketPrint, useAppSetting, useHasSetting } from "../../shell/settings/app-settings.ts"
import { CLOUD_ONLY, SwitchCard, type SwitchCardTexts, useSavedChoice } from "../switch-card.tsx"
import {
  ALL_TICKET_TYPES,
  buildTicketPrintToastTitle,
  holdsAll,
  nextTicketTypes,
  type PrintSpace,
  TICKET_TYPE_LABELS,
} from "./ticket-print.ts"

async function save(change: Partial<TicketPrintSettings>) {
  await ticketPrint.update(change)
  return buildTicketPrintToastTitle(change)
}

export const ObservationsSpaceCard = () => (
  <TicketPrintSpaceCard
    space="observations"
    icon={NotebookPen}
    title="Espacio para observaciones"
    label="Imprimir espacio para observaciones en el ticket"
    whenOn="Activo: el ticket impreso trae una sección «Observaciones: ____» con renglones para escribir a mano."
    whenOff="Inactivo: el ticket no incluye espacio para observaciones."
  />
)

export const SignatureSpaceCard = () => (
  <TicketPrintSpaceCard
    space="signature"
    icon={PenLine}
    title="Espacio para firma"
    label="Imprimir espacio para firma en el ticket"
    whenOn="Activo: el ticket impreso trae una línea para la firma del cliente."
    whenOff="Inactivo: el ticket no incluye espacio para firma."
  />
)

/** Room for handwriting on the printed ticket: whether there is any, and on which kinds of ticket. */
function TicketPrintSpaceCard({ space, ...texts }: SwitchCardTexts & { space: PrintSpace }) {
  const isOffered = useHasSetting(ticketPrint)
  const { data, isFetching, error, refetch } = useAppSetting(ticketPrint, { refetchOnMount: "always" })
  const stored = isOffered ? data : undefined
  return (
    <SwitchCard
      {...texts}
      eyebrow="Ticket impreso"
      isOn={stored?.[`${space}_enabled`] ?? false}
      isBusy={isFetching}
      unavailable={isOffered ? undefined : CLOUD_ONLY}
      failure={error && <LoadFailure what="este ajuste" error={error} onRetry={refetch} />}
      save={(isOn) => save({ [`${space}_enabled`]: isOn })}
    >
      <TicketTypeChips
        stored={stored?.[`${space}_ticket_types`] ?? ALL_TICKET_TYPES}
        disabled={!isOffered || isFetching}
        save={(types) => save({ [`${space}_ticket_types`]: types })}
      />
    </SwitchCard>
  )
}

function TicketTypeChips({
  stored,
  disabled,
  save,
}: {
  stored: PrintTicketType[]
  disabled: boolean
  save: (types: PrintTicketType[]) => Promise<string>
}) {
  const { value: types, isSaving, choose } = useSavedChoice(stored, save)
  const isEverywhere = holdsAll(types)
  const propose = (next: PrintTicketType[]) => {
    if (next.join() !== types.join()) choose(next)
  }
  return (
    <fieldset className="facet-chips type-chips" disabled={disabled || isSaving}>
      <legend>Imprimir en</legend>
      <button type="button" aria-pressed={isEverywhere} onClick={() => propose(ALL_TICKET_TYPES)}>
        Todos
      </button>
      {ALL_TICKET_TYPES.map((type) => (
        <button
          key={type}
          type="button"
          aria-pressed={!isEverywhere && types.includes(type)}
          onClick={() => propose(nextTicketTypes(types, type))}
        >
          {TICKET_TYPE_LABELS[type]}
        </button>
      ))}
    </fieldset>
  )
}
