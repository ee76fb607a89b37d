/*
 * Shows the WhatsApp choice with the customer's phone looked up for it. The phone and the
 * connection go to evaluateWhatsappShare, and its verdict, together with running work and the
 * pause, decides whether the choice is enabled and what it says.
 */
import { useQuery } from "@tanstack/react-query"
import { MessageCircle } from "lucide-react"
import { getCustomerById } from "../../shell/customers/customer-service.ts"
import { ShareChoice } from "../../shell/documents/share-choice.tsx"
import { useWhatsappConnection } from "../../shell/use-whatsapp.ts"
import { evaluateWhatsappShare } from "./whatsapp-share.ts"

export function WhatsappChoice({
  customerId,
  isExporting,
  isSending,
  cooldown,
  onSend,
}: {
  customerId: number | null
  isExporting: boolean
  isSending: boolean
  cooldown: number
  onSend: (phone: string) => void
}) {
  const { connected } = useWhatsappConnection()
  // Asked at every opening: the number may have been corrected a moment ago.
  const { data: phone, isLoading } = useQuery({
    queryKey: ["customer-phone", customerId],
    // Runs only with a customer, as enabled requires. A missing phone becomes null because a query
    // may not resolve to undefined.
    queryFn: async () => (await getCustomerById(customerId!))?.phone ?? null,
    enabled: !!customerId,
    gcTime: 0,
    retry: false,
  })

  const verdict = evaluateWhatsappShare({ customerId, phone, connected })
  const refusal = verdict.canShare ? undefined : verdict.message
  // The first hindrance wins. Loading comes before the refusal, since an unread phone would
  // otherwise show as a missing one. With no hindrance this is undefined, not false, which lets
  // the usual detail appear.
  const obstacle =
    (isSending && "Generando y encolando el envío…") ||
    (cooldown > 0 && `Espera ${cooldown}s antes de enviar otro ticket.`) ||
    (isLoading && "Verificando el teléfono del cliente…") ||
    refusal
  return (
    <ShareChoice
      icon={MessageCircle}
      name="Compartir por WhatsApp"
      detail={obstacle ?? "Envía el ticket con el mensaje “Gracias por su compra”."}
      tooltip={obstacle === refusal ? refusal : undefined}
      disabled={isExporting || !!obstacle}
      busy={isSending}
      onChoose={() => verdict.canShare && onSend(verdict.phone)}
    />
  )
}
