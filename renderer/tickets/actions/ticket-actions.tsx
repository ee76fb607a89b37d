/*
 * Renders the buttons for one ticket and carries a void from the question to the closing message.
 * Permissions, the ticket's kind and its voided state decide which buttons appear; printing,
 * sharing, editing, charging and instalments go to the callbacks in the props. Voiding is done
 * here: the inline question takes the place of the buttons, the ticket is read again, voided
 * through `voidTicketOnce`, and the POS data is refreshed before the result is announced. A user
 * who was handed the order to prepare gets a print button and a notice instead.
 */
import { ArrowRightLeft, Ban, Banknote, HandCoins, Pencil, Printer, Share2 } from "lucide-react"
import { conflict } from "../../../common/business-error.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { TICKET_CHANGED } from "../../../common/refusal-codes.ts"
import type { TicketKind } from "../../../common/sales/ticket-view.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { codeOf } from "../../shell/http/api-error.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useIsRestaurantMode } from "../../shell/profile/profile.ts"
import { useInlineQuestion } from "../inline-question.ts"
import { readTicket } from "../use-live-ticket.ts"
import { SALE_VOID_CONSEQUENCE, voidTicketOnce } from "./void-ticket.ts"

/** Gets the ticket in the checkout's own words. */
export type ChargeHandler = (ticket: {
  selected_ticket_id: number
  ticket_total: number
  ticket_number: string
  customer_name: string
}) => void

interface TicketActionsProps {
  ticketId: number
  ticketType: TicketKind
  ticketNumber: string
  total: number
  customerName: string
  isVoided: boolean
  hasPendingCredit: boolean
  creditBalance: number
  /** The order was handed to this user to prepare. */
  isAssignedViewer: boolean
  onPrint: (ticketId: number) => Promise<void>
  onShare: () => Promise<void>
  onEdit: () => void
  /**
   * Also called when the ticket turned out to have been charged in the meantime, and after a
   * failure for which `alertFailure` answers true, so it can't take for granted that the ticket is
   * now voided.
   */
  onVoidSuccess: () => void
  onInstallment: () => void
  onCharge?: ChargeHandler
  onConvertToSale?: ChargeHandler
}

/**
 * Each consequence that isn't empty begins with a space because it is glued to the question mark:
 * a loan numbered 7 reads «¿Estás seguro de anular el préstamo 7? La mercancía volverá al
 * inventario.»
 */
const WORDS = {
  ORDER: { name: "pedido", article: "el", consequence: "" },
  LOAN: { name: "préstamo", article: "el", consequence: " La mercancía volverá al inventario." },
  SALE: { name: "venta", article: "la", consequence: ` ${SALE_VOID_CONSEQUENCE}` },
}

/** An order has taken nothing off the stock yet. */
const SERVED = " Lo que ya se preparó no se descuenta solo: réstalo del stock en Productos."

const CHARGED = "La venta ya fue cobrada: ábrela de nuevo para anularla."

export function TicketActions(props: TicketActionsProps) {
  const { ticketId, ticketType, ticketNumber, total, customerName, onCharge, onConvertToSale } = props
  const { canAccessPOS, canChargeOrders } = usePermissions()
  const refreshPOSData = useRefreshPOSData()
  const [isPrinting, runPrint] = useRunning()
  const [isVoiding, runVoid] = useRunning()
  const [isReading, runShare] = useRunning()
  const question = useInlineQuestion({ isBusy: isVoiding })
  const { name, article, consequence } = WORDS[ticketType]
  // The hook has to stand before `&&`: behind the kind check it would be skipped for loans and
  // sales, and React needs the same hooks in the same order on each render.
  const isServed = useIsRestaurantMode() && ticketType === "ORDER"

  const voidTicket = async () => {
    try {
      // The question was worded for the kind in the props, which may be out of date. This check
      // matters most with the cloud service, where `voidTicketOnce` sends no kind to compare; if
      // nothing comes back from the read, the void goes ahead without it.
      const now = await readTicket(ticketId)
      // Charged since it was opened: a void would now pay out money, of which the question said nothing.
      if (now && now.ticketType !== ticketType) throw conflict(CHARGED, TICKET_CHANGED)
      const { message, giveBack } = await voidTicketOnce(ticketId, ticketType)
      // Comes before the dialog, since awaiting that first would hold the refresh back until the
      // user closes the message.
      refreshPOSData()
      await bridge().dialog.alert(giveBack ? `${message} ${giveBack}` : message, "info", "Anulación Exitosa")
    } catch (failure) {
      // The code can come from the check above or from a refusal of the void itself; both get the
      // same explanation and go on to close the question. Other failures go on as well when
      // `alertFailure` answers true; otherwise the return leaves the question open for another
      // try.
      if (codeOf(failure) === TICKET_CHANGED) {
        await bridge().dialog.alert(CHARGED, "warning", "Error al Anular")
      } else if (!(await alertFailure(failure, undefined, "Error al Anular"))) return
    }
    question.setAsking(false)
    props.onVoidSuccess()
  }

  if (question.isAsking) {
    return (
      <section className="void-question" aria-label="Confirmar anulación" {...question.frame}>
        <strong>Confirmar anulación</strong>
        <p>{`¿Estás seguro de anular ${article} ${name} ${ticketNumber}?${isServed ? SERVED : consequence}`}</p>
        <div>
          <Button
            ref={question.wayOut}
            variant="outline"
            disabled={isVoiding}
            onClick={() => question.setAsking(false)}
          >
            Cancelar
          </Button>
          <Button
            variant="destructive"
            busy={isVoiding}
            busyLabel="Anulando..."
            onClick={() => runVoid(voidTicket)}
          >
            Sí, anular
          </Button>
        </div>
      </section>
    )
  }

  // A voided ticket keeps the figures of its debt, but owes nothing.
  const mayCharge = canChargeOrders && !props.isAssignedViewer && !props.isVoided
  // Holds a handler or something falsy, and so decides both whether the charge button exists and
  // whether printing takes the main look. A sale maps to undefined: what it still owes goes
  // through the instalment button.
  const charge = mayCharge && { ORDER: onCharge, LOAN: onConvertToSale, SALE: undefined }[ticketType]
  // Built once for both layouts below. A click from the keyboard has a `detail` of 0 and a first
  // tap 1, so both print; the second tap of a pair has 2 and is dropped.
  const printButton = (
    <Button
      size="lg"
      variant={charge ? "outline" : "default"}
      busy={isPrinting}
      busyLabel="Imprimiendo..."
      // Two quick taps mean one paper.
      onClick={({ detail }) => detail < 2 && runPrint(() => props.onPrint(ticketId))}
    >
      <Printer aria-hidden />
      Imprimir factura
    </Button>
  )

  if (props.isAssignedViewer) {
    return (
      <div className="acts">
        <div>{printButton}</div>
        <Alert>
          Este pedido te fue compartido para alistarlo. Solo puedes imprimirlo: no se puede cobrar, abonar,
          editar, anular ni compartir desde aquí.
        </Alert>
      </div>
    )
  }

  // A loan can be converted or voided, but gets neither an edit nor an instalment button.
  const isLoan = ticketType === "LOAN"
  // Tickets are corrected at the till, and to correct a sale moves its money.
  const mayCorrect = canAccessPOS && (ticketType !== "SALE" || canChargeOrders)
  return (
    <div className="acts">
      <div>
        {charge && (
          <Button
            size="lg"
            variant="success"
            onClick={() =>
              charge({
                selected_ticket_id: ticketId,
                ticket_total: total,
                ticket_number: ticketNumber,
                customer_name: customerName,
              })
            }
          >
            {isLoan ? <ArrowRightLeft aria-hidden /> : <Banknote aria-hidden />}
            {isLoan ? "Convertir en venta" : "Cobrar pedido"}
          </Button>
        )}
        {printButton}
        {mayCharge && props.hasPendingCredit && !isLoan && (
          <Button size="lg" variant="outline" onClick={props.onInstallment}>
            <HandCoins aria-hidden />
            <span>
              Abonar <small>— Pendiente: {formatCurrency(props.creditBalance)}</small>
            </span>
          </Button>
        )}
      </div>
      <div>
        {!isLoan && mayCorrect && (
          <Button variant="ghost" title={`Editar ${name}`} onClick={props.onEdit}>
            <Pencil aria-hidden />
            Editar
          </Button>
        )}
        {mayCorrect && (
          <Button
            ref={question.opener}
            variant="ghost"
            className="rose"
            title={`Anular ${name}`}
            onClick={() => question.setAsking(true)}
          >
            <Ban aria-hidden />
            Anular
          </Button>
        )}
        <Button variant="ghost" busy={isReading} onClick={() => runShare(props.onShare)}>
          <Share2 aria-hidden />
          Compartir
        </Button>
      </div>
    </div>
  )
}
