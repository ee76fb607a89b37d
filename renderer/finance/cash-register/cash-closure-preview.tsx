import { ArrowRight, Lock, TrendingDown, TrendingUp } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import type { PreviewLine } from "./cash-closure-plan.ts"

export function DifferencePanel({ difference, hasBase }: { difference: number; hasBase: boolean }) {
  const amount = formatCurrency(Math.abs(difference))
  return difference > 0 ? (
    <Alert variant="success">
      <AlertTitle>Sobrante de {amount}</AlertTitle>
      El sobrante se trasladará al destino como un movimiento adicional.
      {!hasBase && " Si es el sencillo que dejas en la caja, réstalo de lo contado."}
    </Alert>
  ) : (
    <Alert variant="destructive">
      <AlertTitle>Faltante de {amount}</AlertTitle>
      El faltante se registrará como pérdida (no llega al destino).
      {!hasBase &&
        " Si es el sencillo que dejas en la caja, no falta: apaga «Conciliar caja» y mueve solo lo que sacas."}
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
