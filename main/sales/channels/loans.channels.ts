/*
 * Answers the two channels for loans: registering one and converting it into a sale. Each
 * describes its request and its texts as a step, and `askForLoan` sends it and shapes the reply. A
 * refusal comes back as a reply with `success: false` and the blank values, so callers must check
 * that flag.
 */
import { LOAN_OFFLINE_UNSUPPORTED } from "../../../common/refusal-codes.ts"
import type { LoanOutcome } from "../../../common/sales/loans.ts"
import type { PaymentOutcome } from "../../../common/sales/payments.ts"
import type { Blankable, SaleReply } from "../../../common/sales/replies.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { businessCodeOf, lanFetchClassified } from "../../service-access/lan/lan-client.ts"
import { isRemoteMode } from "../../service-access/machine/machine-settings.ts"
import { notifyCashRegisterUpdate } from "../../treasury/register/register-updates.ts"
import { hasCashTender, NO_PAYMENT, valuesOf } from "./change-replies.ts"

interface LoanStep<Outcome> {
  path: string
  body: object
  /**
   * Its keys also choose what is copied from a successful payload; a value missing from the result
   * stays as it is here.
   */
  blank: Blankable<Outcome>
  done: string
  failure: string
  unsupported: string
}

/** Only the cloud service keeps loans. It is asked once, and nothing waits for it in the outbox. */
async function askForLoan<Outcome>(channel: string, step: LoanStep<Outcome>): Promise<SaleReply<Outcome>> {
  const { blank } = step
  // Outside remote mode the reply is given without any request.
  if (!isRemoteMode()) {
    return { ...blank, success: false, code: LOAN_OFFLINE_UNSUPPORTED, message: step.unsupported }
  }
  const { accepted, envelope, errorDetail } = await lanFetchClassified("POST", step.path, step.body)
  if (!accepted) {
    const code = businessCodeOf(envelope)
    console.error(`[${channel}]`, code ?? errorDetail)
    // The service's own words come before the general text of the step.
    return { ...blank, success: false, code, message: errorDetail || step.failure }
  }
  const result = (envelope.payload ?? {}) as { message?: string }
  return { ...valuesOf(blank, result), success: true, message: result.message || step.done }
}

export function registerLoanChannels(): void {
  handle("loan:process", {
    access: "by-route",
    // Only a literal `true` overrides the stock; other values are sent as `false`. The blank
    // carries the invoice's id, so a failed reply still tells which ticket it was about.
    run: ([{ invoice_id, client_operation_id, override_stock }]) =>
      askForLoan<LoanOutcome>("loan:process", {
        path: `/sales/${Number(invoice_id)}/loan`,
        body: { client_operation_id, override_stock: override_stock === true },
        blank: { invoice_id, ticket_number: null, sale_number: null },
        done: "Préstamo registrado exitosamente.",
        failure: "No se pudo registrar el préstamo.",
        unsupported: "Los préstamos a terceros solo están disponibles en modo nube.",
      }),
  })

  handle("loan:convert-to-sale", {
    access: "by-route",
    // `names` is taken out here so that it does not travel in the request body.
    run: async ([{ names: _names, ...payment }]) => {
      const reply = await askForLoan<PaymentOutcome>("loan:convert-to-sale", {
        path: `/sales/${Number(payment.invoice_id)}/convert-to-sale`,
        body: payment,
        blank: NO_PAYMENT,
        done: "Préstamo convertido en venta.",
        failure: "No se pudo convertir el préstamo en venta.",
        unsupported: "Convertir un préstamo en venta solo está disponible en modo nube.",
      })
      // These replies bypass `change`, which would announce cash movements itself, so it is done
      // here, and only for a successful conversion with a cash tender among its payments.
      if (reply.success && hasCashTender(payment)) notifyCashRegisterUpdate()
      return reply
    },
  })
}
