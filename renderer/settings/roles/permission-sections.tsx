import { Check, Minus } from "lucide-react"
import type { PermissionKey } from "../../../common/permission-keys.ts"
import { Button } from "../../shell/kit/button.tsx"
import { CheckChoice } from "../../shell/kit/fields/choices.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { navSectionsForMode, quickActionsForMode } from "../../shell/navigation/nav-items.ts"
import { leavesOf } from "../../shell/navigation/nav-rules.ts"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import type { PermissionFlags } from "../../shell/profile/permissions.ts"
import { useIsRestaurantMode } from "../../shell/profile/profile.ts"
import {
  countIn,
  getSectionState,
  PERMISSION_CATALOG,
  type Selection,
  sectionKeysOf,
  togglePermission,
  toggleSection,
} from "./permission-catalog.ts"

/** Why a right leads nowhere in this installation: its page isn't in the rail of anybody. */
function useIdleRights(): Partial<Record<keyof PermissionFlags, string>> {
  const isCloud = useIsCloudMode()
  const isRestaurant = useIsRestaurantMode()
  const leaves = [...leavesOf(navSectionsForMode("retail")), ...quickActionsForMode("retail")]
  return Object.fromEntries(
    leaves.flatMap(({ permissionKey, requiresCloud, requiresRestaurant }) => {
      if (!permissionKey) return []
      // Only the cloud knows restaurants.
      if ((requiresCloud || requiresRestaurant) && !isCloud) return [[permissionKey, "Solo en modo nube"]]
      return requiresRestaurant && !isRestaurant ? [[permissionKey, "Solo para restaurantes"]] : []
    }),
  )
}

/** What can't be used here can't be given here, and a role keeps what it has of it. */
export function PermissionSections({
  selection,
  onChange,
}: {
  selection: Selection
  onChange: (selection: Selection) => void
}) {
  const idle = useIdleRights()
  return (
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
              {keys.some((key) => !idle[key]) && (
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
              )}
            </header>
            {Object.entries(section.items).map(([key, label]) => (
              <CheckChoice
                key={key}
                checked={selection.has(key as PermissionKey)}
                disabled={key in idle}
                onChange={() => onChange(togglePermission(selection, key as PermissionKey))}
              >
                <span>{label}</span>
                {key in idle && <small className="ml-auto">{idle[key as PermissionKey]}</small>}
              </CheckChoice>
            ))}
          </section>
        )
      })}
    </div>
  )
}
