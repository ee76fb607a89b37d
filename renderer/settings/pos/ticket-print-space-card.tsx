/*
 * Shows one card for each handwriting space, with a switch for whether it is printed and chips for
 * the ticket types that carry it. Both cards share one settings record and differ by the space
 * name, from which the field names are built. Each change goes out as a patch of one field, and
 * the text that reports it is derived from that same patch.
 */
import { NotebookPen, PenLine } from "lucide-react"
import type { PrintTicketType, TicketPrintSettings } from "../../../common/printing/ticket-print.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { ToggleChip, ToggleChips } from "../../shell/kit/fields/toggle-chips.tsx"
import { CLOUD_ONLY } from "../../shell/profile/app-mode.ts"
import { ticketPrint, useAppSetting, useHasSetting } from "../../shell/settings/app-settings.ts"
import { SwitchCard, type SwitchCardTexts, useSavedChoice } from "../switch-card.tsx"
import {
  ALL_TICKET_TYPES,
  buildTicketPrintToastTitle,
  isEveryType,
  nextTicketTypes,
  type PrintSpace,
  TICKET_TYPE_LABELS,
} from "./ticket-print.ts"

/**
 * The title is returned rather than shown, and it is built only once the update has succeeded, so
 * a failure yields no success text.
 */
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
  // Asks again on every mount, even when cached data is still fresh. Until the answer is in,
  // isFetching keeps the card busy and the chips disabled.
  const { data, isFetching, error, refetch } = useAppSetting(ticketPrint, { refetchOnMount: "always" })
  // Where the setting is not offered, whatever the query holds is ignored, and the card falls back
  // to off with all ticket types.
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
        title={texts.title}
        stored={stored?.[`${space}_ticket_types`] ?? ALL_TICKET_TYPES}
        disabled={!isOffered || isFetching}
        save={(types) => save({ [`${space}_ticket_types`]: types })}
      />
    </SwitchCard>
  )
}

function TicketTypeChips({
  title,
  stored,
  disabled,
  save,
}: {
  title: string
  stored: PrintTicketType[]
  disabled: boolean
  save: (types: PrintTicketType[]) => Promise<string>
}) {
  const { value: types, isSaving, choose } = useSavedChoice(stored, save)
  const isEverywhere = isEveryType(types)
  const isDisabled = disabled || isSaving
  // A press that changes nothing sends no save: SALE pressed while it is the only type gives SALE
  // again. Joined text depends on order, which works because nextTicketTypes filters the fixed
  // list or hands back the one it was given.
  const propose = (next: PrintTicketType[]) => {
    if (next.join() !== types.join()) choose(next)
  }
  return (
    <div className="flex items-center gap-4 text-sm">
      Imprimir en
      <ToggleChips ariaLabel={`Imprimir ${title.toLowerCase()} en`}>
        <ToggleChip
          label="Todos"
          isOn={isEverywhere}
          disabled={isDisabled}
          onClick={() => propose(ALL_TICKET_TYPES)}
        />
        {ALL_TICKET_TYPES.map((type) => (
          <ToggleChip
            key={type}
            label={TICKET_TYPE_LABELS[type]}
            isOn={!isEverywhere && types.includes(type)}
            disabled={isDisabled}
            onClick={() => propose(nextTicketTypes(types, type))}
          />
        ))}
      </ToggleChips>
    </div>
  )
}
