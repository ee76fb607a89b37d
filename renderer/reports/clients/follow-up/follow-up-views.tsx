/*
 * Draws what the follow-up dialog holds: a placeholder while the agent writes, the greeting as a
 * chat bubble, and what the greeting was based on. Only the placeholder keeps state, moved on by
 * timers rather than by news from the agent. The other parts follow from their props alone.
 */
import { Check, type LucideIcon, ShoppingBag, Sparkle, WandSparkles } from "lucide-react"
import { useEffect, useState } from "react"
import type { NamedProduct } from "../../../../common/integrations/follow-ups.ts"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { whatsappSegments } from "./follow-up-rules.ts"

/**
 * Paired by position with the delays below: a step without a delay would never become the current
 * one.
 */
const STEPS = ["Revisando sus últimas compras", "Cruzando con tu inventario", "Redactando un saludo único"]
/** After how long each step is taken for begun: the agent says nothing of its progress. */
const STEP_DELAYS_MS = [0, 3500, 8000]
/**
 * The widths serve as React keys as well, so they must differ from each other.
 */
const BAR_WIDTHS = [92, 100, 78, 96, 54]

/** Stands where the greeting will be. */
export function DraftingState() {
  // Steps before this place show as done, the one at it as current and those after it as later.
  const [current, setCurrent] = useState(0)
  useEffect(() => {
    // `setTimeout` hands its third argument to the callback, so after 3500 ms `setCurrent(1)`
    // runs. The last step stays current until the placeholder is taken away, however long the
    // draft takes.
    const timers = STEP_DELAYS_MS.map((delay, step) => setTimeout(setCurrent, delay, step))
    // A draft may arrive before the last timer fires; clearing them keeps them from running after
    // the unmount.
    return () => timers.forEach(clearTimeout)
  }, [])
  return (
    <div role="status" aria-busy className="grid gap-4">
      <div aria-hidden className="sent-message is-awaited">
        {BAR_WIDTHS.map((width, place) => (
          <i key={width} style={{ width: `${width}%`, animationDelay: `${place * 120}ms` }} />
        ))}
      </div>
      <ol className="draft-steps">
        {STEPS.map((step, place) => (
          <li key={step} data-state={place < current ? "done" : place === current ? "current" : "later"}>
            <span aria-hidden>{place < current ? <Check /> : place === current ? <Spinner /> : <i />}</span>
            {step}
            {place === current && "…"}
          </li>
        ))}
      </ol>
      <p className="quiet">
        Puede tardar unos segundos: el agente compara sus compras con lo que tienes disponible.
      </p>
    </div>
  )
}

/** The greeting as its reader's phone will show it. */
export const GreetingPreview = ({ message, version }: { message: string; version: number }) => (
  <figure className="m-0">
    <div className="sent-message">
      {message.split(/\n{2,}/).map((paragraph, place) => (
        <p key={place}>
          {paragraph.split("\n").map((line, place) => (
            <span key={place} className="block">
              {whatsappSegments(line).map(({ text, isBold }, place) =>
                isBold ? <b key={place}>{text}</b> : text,
              )}
            </span>
          ))}
        </p>
      ))}
    </div>
    <figcaption>
      <WandSparkles aria-hidden />
      Vista previa{version > 1 && ` · versión ${version}`}
    </figcaption>
  </figure>
)

/**
 * 0 gives the welcome text, 1 gives "su última compra" and 5 gives "sus últimas 5 compras".
 */
function basisOf(sales: number) {
  if (sales <= 0) return "Aún no tiene compras registradas: es un saludo de bienvenida"
  return `Basado en ${sales === 1 ? "su última compra" : `sus últimas ${sales} compras`} y en tu inventario`
}

/** What the agent knew when it wrote. */
export function Grounding({
  recalled,
  suggested,
  analyzedSales,
  isFallback,
}: {
  recalled: NamedProduct[]
  suggested: NamedProduct[]
  analyzedSales: number
  isFallback: boolean
}) {
  // Comes before everything else: a fallback greeting shows neither products nor the number of
  // sales, whatever was passed for them.
  if (isFallback) {
    return (
      <p className="quiet">
        El agente no respondió a tiempo, así que este es un saludo general, sin productos. Puedes enviarlo o
        pedir otro.
      </p>
    )
  }
  return (
    <div className="grounding">
      <p>{basisOf(analyzedSales)}</p>
      <ChipRow icon={ShoppingBag} label="Compró" items={recalled} />
      <ChipRow icon={Sparkle} label="Le sugiere" items={suggested} tone="primary" />
    </div>
  )
}

/**
 * The icon is renamed with a capital because JSX takes a lowercase tag for an HTML element.
 */
function ChipRow({
  icon: Icon,
  label,
  items,
  tone = "",
}: {
  icon: LucideIcon
  label: string
  items: NamedProduct[]
  tone?: "primary" | ""
}) {
  // Without products the whole row goes, so that no label stands alone.
  if (items.length === 0) return null
  return (
    <div className="chip-row">
      <span>
        <Icon aria-hidden />
        {label}
      </span>
      <ul>
        {items.map(({ id, name }) => (
          <li key={id} className={`pill ${tone}`}>
            {name}
          </li>
        ))}
      </ul>
    </div>
  )
}
