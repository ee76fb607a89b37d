/*
 * Asks for an optional reason before an order is dismissed. It holds no state: the caller owns the
 * text and the busy flag, and hears of each edit, cancellation and confirmation through the
 * callbacks.
 */
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"

const MAX_REASON = 250

export const DismissBox = ({
  reason,
  busy,
  onReasonChange,
  onCancel,
  onDismiss,
}: {
  reason: string
  /**
   * While true, Escape is ignored just as the cancel button is disabled, so the box cannot be
   * cancelled from here during a dismissal.
   */
  busy: boolean
  onReasonChange: (reason: string) => void
  onCancel: () => void
  onDismiss: () => void
}) => (
  <div className="dismissal">
    <Field
      label={
        <>
          ¿Por qué lo descartas? <span className="quiet font-normal">(opcional)</span>
        </>
      }
    >
      <Textarea
        autoFocus
        rows={2}
        maxLength={MAX_REASON}
        placeholder="Ej.: el cliente canceló, pedido duplicado…"
        value={reason}
        onChange={(event) => onReasonChange(event.target.value)}
        onKeyDown={(event) => event.key === "Escape" && !busy && onCancel()}
      />
    </Field>
    <div className="flex justify-end gap-2">
      <Button variant="outline" disabled={busy} onClick={onCancel}>
        Cancelar
      </Button>
      <Button variant="destructive" busy={busy} onClick={onDismiss}>
        Descartar pedido
      </Button>
    </div>
  </div>
)
