/*
 * Small pieces that stand beside a ticket, and the query for its delivery. The three results of
 * useDelivery steer the viewer: a delivery is shown in its card, null lets a sale offer the button
 * to register one, and undefined shows neither. The cards hold no data of their own, and the notes
 * switch leaves its value to its owner.
 */
import { useQuery } from "@tanstack/react-query"
import { Bike, MessageSquareText } from "lucide-react"
import { useId } from "react"
import { formatCurrency } from "../../common/formats/numbers.ts"
import type { DeliveryView } from "../../common/treasury/deliveries.ts"
import { bridge } from "../shell/bridge.ts"
import { api, payloadOf } from "../shell/http/api.ts"
import { Button } from "../shell/kit/button.tsx"
import { Switch } from "../shell/kit/fields/switch.tsx"

const getDeliveryByInvoice = (invoiceId: number) =>
  payloadOf(api.get<DeliveryView | null>(`/deliveries/by-invoice/${invoiceId}`))

/** Null where the ticket has no delivery; undefined until that is known. */
export const useDelivery = (invoiceId: number) =>
  useQuery({
    queryKey: ["deliveries", "by-invoice", invoiceId],
    // With no cache time the result is dropped once nobody uses it, so a later opening doesn't
    // start from an old answer. A failed first read isn't repeated and leaves undefined, which
    // differs from null: the ticket isn't taken for one without a delivery.
    queryFn: () => getDeliveryByInvoice(invoiceId),
    gcTime: 0,
    retry: false,
  }).data

/**
 * The line breaks typed into the note are kept.
 */
export const TicketNoteCard = ({ note }: { note: string }) => (
  <section className="memo-card">
    <MessageSquareText aria-hidden />
    <div>
      <strong>Nota del ticket</strong>
      <p className="whitespace-pre-line">{note}</p>
    </div>
  </section>
)

/**
 * The delivery's own notes take a line only when they hold text.
 */
export const DeliveryInfoCard = ({ delivery }: { delivery: DeliveryView }) => (
  <section className="memo-card">
    <Bike aria-hidden />
    <div>
      <strong>Domicilio · {delivery.delivery_company_name}</strong>
      <p>
        {delivery.recipient_name} · {delivery.destination_address}
      </p>
      {delivery.notes && <p className="quiet text-sm">{delivery.notes}</p>}
    </div>
    <b className="money font-semibold">{formatCurrency(delivery.amount)}</b>
  </section>
)

/** The till offers it after a payment, and only for some seconds. */
export const DeliveryButton = ({ invoiceId }: { invoiceId: number }) => (
  <Button
    variant="ghost"
    size="sm"
    className="justify-self-start"
    onClick={() => bridge().delivery.openWindow(invoiceId)}
  >
    <Bike aria-hidden />
    Registrar domicilio
  </Button>
)

/** For an open order, whose customer may pay at the door. */
export const DeliveryLater = () => (
  <p className="quiet flex items-start gap-2 px-2 text-sm">
    <Bike aria-hidden className="mt-0.5 size-4 flex-none" />
    El domicilio se registra al cobrar. Si pagan en la puerta, cobra cuando llegue la plata.
  </p>
)

export function IncludeNotesCheckbox({
  checked,
  onChange,
}: {
  checked: boolean
  onChange: (on: boolean) => void
}) {
  // Ties the label to its switch with an id that stays unique if several are on the page.
  const id = useId()
  return (
    <label className="opt" htmlFor={id}>
      Incluir notas al imprimir
      <Switch id={id} checked={checked} onCheckedChange={onChange} />
    </label>
  )
}
