/*
 * Lets the user narrow movements to some concepts, with a button that opens a list of tick boxes.
 * It holds no selection itself: each tick, untick or clearing sends a whole new array to
 * `onChange`, and the boxes follow once the parent passes that array back as `selected`.
 */
import { ListFilter, X } from "lucide-react"
import type { MovementConcept } from "../../../common/enumerations.ts"
import { Button } from "../../shell/kit/button.tsx"
import { CheckChoice } from "../../shell/kit/fields/choices.tsx"
import { Popover, PopoverContent, PopoverTrigger } from "../../shell/kit/layers/popover.tsx"
import { conceptLabel } from "./movement-views.ts"

export function MovementsConceptFilter({
  available,
  selected,
  onChange,
}: {
  /**
   * The concepts that get a box, in this order; with none, the button is disabled.
   */
  available: readonly MovementConcept[]
  selected: readonly MovementConcept[]
  /**
   * A ticked concept goes to the end, so the order is that of ticking. With SALE_PAYMENT and
   * REFUND selected, unticking the first sends only REFUND.
   */
  onChange: (selected: MovementConcept[]) => void
}) {
  // An empty selection counts as no filter: the button loses its highlight and its count, and the
  // clear button goes away.
  const isOn = selected.length > 0
  return (
    <Popover>
      <PopoverTrigger asChild>
        <Button
          variant="outline"
          size="sm"
          className={isOn ? "on" : undefined}
          disabled={available.length === 0}
        >
          <ListFilter aria-hidden />
          {isOn ? `Tipo · ${selected.length}` : "Tipo"}
        </Button>
      </PopoverTrigger>
      <PopoverContent align="end" className="w-64" aria-label="Tipo de movimiento">
        <div className="flex h-9 items-center justify-between pl-2">
          <h3 className="font-semibold">Tipo de movimiento</h3>
          {isOn && (
            <Button variant="ghost" size="sm" onClick={() => onChange([])}>
              <X aria-hidden />
              Limpiar
            </Button>
          )}
        </div>
        {available.map((concept) => (
          <CheckChoice
            key={concept}
            checked={selected.includes(concept)}
            onChange={(isTicked) =>
              onChange(isTicked ? [...selected, concept] : selected.filter((other) => other !== concept))
            }
          >
            {conceptLabel(concept)}
          </CheckChoice>
        ))}
      </PopoverContent>
    </Popover>
  )
}
