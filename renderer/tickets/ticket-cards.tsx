import { useQuery } from "@tanstack/react-query"
import { Bike, MessageSquareText } from "lucide-react"
import { useId } from "react"
import { formatCurrency } from "../../common/formats/numbers.ts"
import type { DeliveryView } from "../../common/treasury/deliveries.ts"
import { api, payloadOf } from "../shell/http/api.ts"
import { Switch } from "../shell/kit/fields/switch.tsx"

const getDeliveryByInvoice = (invoiceId: number) =>
  payloadOf(api.get<DeliveryView | null>(`/deliveries/by-invoice/${invoiceId}`))

/** None where the ticket has no delivery, or it can't be read. */
export const useDelivery = (invoiceId: number) =>
  useQuery({
    queryKey: ["deliveries", "by-invoice", invoiceId],
    queryFn: () => getDeliveryByInvoice(invoiceId),
    gcTime: 0,
    retry: false,
  }).data

export const TicketNoteCard = ({ note }: { note: string }) => (
  <section className="memo-card">
    <MessageSquareText aria-hidden />
    <div>
      <strong>Nota del ticket</strong>
      <p className="whitespace-pre-line">{note}</p>
    </div>
  </section>
)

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

export function IncludeNotesCheckbox({
  checked,
  onChange,
}: {
  checked: boolean
  onChange: (on: boolean) => void
}) {
  const id = useId()
  return (
    <label className="opt" htmlFor={id}>
      Incluir notas al imprimir
      <Switch id={id} checked={checked} onCheckedChange={onChange} />
    </label>
  )
}
