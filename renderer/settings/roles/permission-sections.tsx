/*
 * Draws the permission catalogue as blocks of checkboxes, each with a count and a button for the
 * whole section. It keeps no state: a click computes the next selection from the current one and
 * hands it to onChange, and the screen changes once the owner passes that selection back in.
 */
import { Check, Minus } from "lucide-react"
import { Button } from "../../shell/kit/button.tsx"
import { CheckChoice } from "../../shell/kit/fields/choices.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import {
  countIn,
  getSectionState,
  noteOn,
  PERMISSION_CATALOG,
  type Selection,
  sectionKeysOf,
  togglePermission,
  toggleSection,
} from "./permission-catalog.ts"

export const PermissionSections = ({
  selection,
  onChange,
}: {
  selection: Selection
  /**
   * Receives the complete new selection, not just the key or section that changed.
   */
  onChange: (selection: Selection) => void
}) => (
  <div className="role-grid">
    {PERMISSION_CATALOG.map((section) => {
      const keys = sectionKeysOf(section)
      const state = getSectionState(selection, keys)
      return (
        <section key={section.label} className="permission-section" aria-label={section.label}>
          <header>
            <h3>{section.label}</h3>
            <small>
              {countIn(selection, keys)} de {keys.length}
            </small>
            <Button
              variant="outline"
              size="sm"
              className={joinClasses(state === "all" && "on")}
              aria-label={`${state === "all" ? "Quitar" : "Todo"}: ${section.label}`}
              onClick={() => onChange(toggleSection(selection, keys))}
            >
              {state === "all" && <Check aria-hidden />}
              {state === "partial" && <Minus aria-hidden />}
              {state === "all" ? "Quitar" : "Todo"}
            </Button>
          </header>
          {keys.map((key) => (
            <CheckChoice
              key={key}
              checked={selection.has(key)}
              onChange={() => onChange(togglePermission(selection, key))}
            >
              <span>
                {section.items[key]}
                <small>{noteOn(key, selection)}</small>
              </span>
            </CheckChoice>
          ))}
        </section>
      )
    })}
  </div>
)
