import { type ReactNode, useState } from "react"
import { toastFailure } from "../shell/forms/alert-failure.ts"
import { Switch } from "../shell/kit/fields/switch.tsx"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { Spinner } from "../shell/kit/spinner.tsx"
import { type CardHeading, SettingsCard } from "./settings-card.tsx"

export const CLOUD_ONLY = "Disponible solo en modo nube."

export type SwitchCardTexts = Omit<CardHeading, "description"> & {
  /** The name of the switch, where the title doesn't say what it does. */
  label?: string
  whenOn: ReactNode
  whenOff: ReactNode
  /** The tone while it is on. */
  tone?: "good" | "due"
}

/**
 * A switch that saves at once. It shows the new position while `save` runs, which resolves with what to tell
 * once `isOn` follows; a failure is told, and the switch goes back.
 */
export function SwitchCard({
  label,
  whenOn,
  whenOff,
  tone = "good",
  isOn: isStoredOn,
  isBusy = false,
  unavailable,
  failure,
  save,
  children,
  ...heading
}: SwitchCardTexts & {
  isOn: boolean
  /** The stored position is being read. */
  isBusy?: boolean
  /** Why nobody can move the switch, such as `CLOUD_ONLY`. */
  unavailable?: string
  /** Stands in place of the switch when its position could not be read. */
  failure?: ReactNode
  save: (isOn: boolean) => Promise<string | undefined>
  children?: ReactNode
}) {
  const [onItsWay, setOnItsWay] = useState<boolean>()
  const isOn = onItsWay ?? isStoredOn
  const isWorking = isBusy || onItsWay !== undefined
  const flip = async (next: boolean) => {
    setOnItsWay(next)
    try {
      const told = await save(next)
      if (told) toast.fire({ icon: "success", title: told })
    } catch (reason) {
      toastFailure(reason, "No se pudo guardar la configuración")
    } finally {
      setOnItsWay(undefined)
    }
  }
  if (failure) return <SettingsCard {...heading} tone="off" description={failure} />
  return (
    <SettingsCard
      {...heading}
      tone={isOn && !unavailable ? tone : "off"}
      description={
        <>
          {isOn ? whenOn : whenOff}
          {unavailable && <em>{unavailable}</em>}
        </>
      }
      control={
        <span className="control">
          {isWorking && <Spinner />}
          <Switch
            aria-label={label ?? heading.title}
            checked={isOn}
            disabled={isWorking || unavailable !== undefined}
            onCheckedChange={flip}
          />
        </span>
      }
    >
      {children}
    </SettingsCard>
  )
}
