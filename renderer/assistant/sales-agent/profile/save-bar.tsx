import { CircleCheck } from "lucide-react"
import { Button } from "../../../shell/kit/button.tsx"

/** Stays in sight under a long form, and says whether anything in it waits to be saved. */
export const SaveBar = ({
  dirty,
  saving,
  onDiscard,
}: {
  dirty: boolean
  saving: boolean
  onDiscard: () => void
}) => (
  <footer className="save-bar">
    <p key={String(dirty)} role="status" className={dirty ? "dirty" : undefined}>
      {dirty ? <i aria-hidden /> : <CircleCheck aria-hidden className="is-good" />}
      {dirty ? "Tienes cambios sin guardar" : "Todo guardado"}
    </p>
    {dirty && (
      <Button variant="outline" disabled={saving} onClick={onDiscard}>
        Descartar
      </Button>
    )}
    <Button type="submit" busy={saving} busyLabel="Guardando…" disabled={!dirty}>
      Guardar cambios
    </Button>
  </footer>
)
