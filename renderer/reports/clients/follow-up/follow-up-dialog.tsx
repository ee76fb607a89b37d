/*
 * Shows the dialog in which a greeting is drafted, read and sent. It has no prop to open it:
 * rendering it opens it and starts the first draft, and the parent closes it by no longer
 * rendering it. The composer hook holds the status, which picks what the body shows: the drafting
 * steps, the draft, or an alert that may stand below a draft. A successful send comes back through
 * the hook's callback, which shows a toast and then closes.
 */
import { RefreshCw, Send } from "lucide-react"
import { Alert, AlertDescription, AlertTitle } from "../../../shell/kit/alert.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { InitialsAvatar } from "../../../shell/kit/initials-avatar.tsx"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import { displayPhone, toTitleCase } from "../customer-labels.ts"
import { DraftingState, GreetingPreview, Grounding } from "./follow-up-views.tsx"
import { useFollowUpComposer } from "./use-follow-up-composer.ts"
import "./follow-up.css"

/**
 * A row of the customers' report fits this shape and is passed whole. The phone here is only
 * displayed; the number that is messaged comes from the draft.
 */
export interface FollowUpTarget {
  customerId: number
  customerName: string
  phone: string | null
}

/**
 * "MARTA gil" gives "Marta". Trimming first matters, since a leading space would make the first
 * piece empty. An empty name gives an empty text, never undefined, which is why the `!` holds.
 */
const firstName = (name: string) => toTitleCase(name).trim().split(/\s+/)[0]!

/** A greeting that the agent writes, and that goes out only when its reader says so. */
export function FollowUpDialog({
  target: { customerId, customerName, phone },
  onClose,
}: {
  target: FollowUpTarget
  onClose: () => void
}) {
  // Runs once the message has gone out, even when recording it failed afterwards.
  const composer = useFollowUpComposer(customerId, () => {
    toast.fire({ icon: "success", title: `Saludo enviado a ${firstName(customerName)}` })
    onClose()
  })
  // `draft` outlives an error, so a failed send or redraft leaves the earlier text on screen under
  // the alert. `version` is the key of that block, which is therefore mounted anew for each draft.
  const { status, draft, version, error, errorStage, regenerate, retry, send } = composer
  // Closing is allowed while drafting, which aborts the request on unmount, but refused while
  // sending, so that the outcome can still be shown.
  const [isDrafting, isSending] = [status === "drafting", status === "sending"]
  // Locks both redrafting and sending, so the draft can't be replaced while it is going out.
  const isBusy = isDrafting || isSending

  return (
    <Dialog open onOpenChange={() => !isSending && onClose()}>
      <DialogContent
        className="follow-up"
        closeLabel="Cerrar"
        onInteractOutside={(event) => event.preventDefault()}
      >
        <DialogHeader className="flex items-center gap-3">
          <InitialsAvatar name={customerName} />
          <div className="min-w-0">
            <DialogTitle>Saludo para {toTitleCase(customerName)}</DialogTitle>
            <DialogDescription>
              WhatsApp {displayPhone(phone)} · Lo redacta tu agente, tú decides si se envía
            </DialogDescription>
          </div>
        </DialogHeader>
        <div className="follow-up-body">
          {isDrafting && <DraftingState />}
          {!isDrafting && draft && (
            <div key={version} className="follow-up-draft">
              <GreetingPreview message={draft.message} version={version} />
              <Grounding
                recalled={draft.recalled}
                suggested={draft.suggested}
                analyzedSales={draft.analyzed_sales}
                isFallback={draft.is_fallback}
              />
            </div>
          )}
          {status === "error" && (
            <Alert variant="destructive">
              <AlertTitle>
                {errorStage === "send" ? "No se envió el saludo" : "El agente no pudo redactar"}
              </AlertTitle>
              <AlertDescription>{error}</AlertDescription>
              <Button variant="outline" size="sm" className="mt-2" onClick={retry}>
                {errorStage === "send" ? "Entendido" : "Reintentar"}
              </Button>
            </Alert>
          )}
        </div>
        <DialogFooter>
          <Button variant="ghost" disabled={isSending} onClick={onClose}>
            Cancelar
          </Button>
          <Button variant="outline" disabled={isBusy || !draft} onClick={regenerate}>
            <RefreshCw aria-hidden />
            Generar otro
          </Button>
          <Button
            busy={isSending}
            busyLabel="Enviando…"
            disabled={isBusy || !draft || status === "error"}
            onClick={send}
          >
            <Send aria-hidden />
            Enviar por WhatsApp
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
