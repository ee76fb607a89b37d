import { ArrowRight, Lock, TrendingDown, TrendingUp } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { useSeenFirst } from "../../shell/kit/layers/stray-clicks.ts"
import type { PreviewLine } from "./cash-closure-plan.ts"

/** `knowsChange`: what stays in the drawer is part of the sum. */
export function DifferencePanel({ difference, knowsChange }: { difference: number; knowsChange: boolean }) {
  const amount = formatCurrency(Math.abs(difference))
  return difference > 0 ? (
    <Alert variant="success">
      <AlertTitle>Sobrante de {amount}</AlertTitle>
      El sobrante se trasladará al destino como un movimiento adicional.
      {!knowsChange && " Si es el sencillo que dejas en la caja, réstalo de lo que entregas."}
    </Alert>
  ) : (
    <Alert variant="destructive">
      <AlertTitle>Faltante de {amount}</AlertTitle>
      El faltante se descontará de la caja: no llega al destino ni resta de la ganancia.
      {!knowsChange && " Si es el sencillo que dejas en la caja, no falta."}
    </Alert>
  )
}

/** For whoever may set the base, and has nobody to report to. */
export function LowBaseQuestion({
  counted,
  baseAmount,
  busy,
  onKeep,
}: {
  counted: number
  baseAmount: number
  busy: boolean
  onKeep: () => void
}) {
  return (
    <Alert variant="warning" {...useSeenFirst(true)}>
      <AlertTitle>Hay menos que el fondo fijo de {formatCurrency(baseAmount)}</AlertTitle>
      Cuenta también el sencillo. Si no hay más, lo contado se queda en la caja como nuevo fondo fijo.
      <div className="mt-2">
        <Button size="sm" busy={busy} onClick={onKeep}>
          Dejar {formatCurrency(counted)} en la caja
        </Button>
      </div>
    </Alert>
  )
}

/** What the counted money differs by, as the person may mean it. */
function questionOf(difference: number, baseAmount: number) {
  const amount = formatCurrency(Math.abs(difference))
  if (baseAmount > 0)
    return {
      title: "¿Te faltó contar el sencillo?",
      text: `En la caja se quedan ${formatCurrency(baseAmount)}, que también se cuentan.`,
      yes: "Sí, está en la caja",
      no: "No, ese dinero falta",
    }
  return difference > 0
    ? {
        title: "¿Contaste también el sencillo?",
        text: `Hay ${amount} más de lo que entró hoy.`,
        yes: "Sí, es sencillo",
        no: "No, ese dinero sobra",
      }
    : {
        title: "¿Dejas sencillo en la caja?",
        text: `Entregas ${amount} menos de lo que dice el sistema.`,
        yes: "Sí, se queda ahí",
        no: "No, ese dinero falta",
      }
}

/** Before a difference is booked that is most likely none. */
export function ChangeQuestion({
  difference,
  baseAmount,
  onChange,
  onDifference,
}: {
  difference: number
  baseAmount: number
  onChange: () => void
  onDifference: () => void
}) {
  const texts = questionOf(difference, baseAmount)
  return (
    <Alert variant="warning" {...useSeenFirst(difference > 0)}>
      <AlertTitle>{texts.title}</AlertTitle>
      {texts.text}
      <div className="mt-2 flex flex-wrap gap-2">
        <Button size="sm" onClick={onChange}>
          {texts.yes}
        </Button>
        <Button size="sm" variant="outline" onClick={onDifference}>
          {texts.no}
        </Button>
      </div>
    </Alert>
  )
}

const LOOKS = {
  move: { Icon: ArrowRight, colour: "" },
  overage: { Icon: TrendingUp, colour: "is-good" },
  shortage: { Icon: TrendingDown, colour: "is-bad" },
  final: { Icon: Lock, colour: "" },
}

export function MovementsPreview({ lines }: { lines: PreviewLine[] }) {
  return (
    <section className="grid gap-1.5 rounded-lg bg-muted px-4 py-3">
      <h3 className="font-semibold text-2xs text-muted-foreground uppercase tracking-wider">Vista previa</h3>
      {lines.map(({ kind, label, amount }) => {
        const { Icon, colour } = LOOKS[kind]
        return (
          <p key={kind} className={joinClasses("flex min-w-0 items-center gap-2", colour)}>
            <Icon aria-hidden className="size-4 flex-none" />
            <Cut className="flex-1" text={label} />
            <b className="money font-semibold">{formatCurrency(amount)}</b>
          </p>
        )
      })}
    </section>
  )
}
