import { type ReactNode, useState } from "react"
import { toastFailure } from "../shell/forms/alert-failure.ts"
import { useKeptFocus } from "../shell/forms/kept-focus.ts"
import { Switch } from "../shell/kit/fields/switch.tsx"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { Spinner } from "../shell/kit/spinner.tsx"
import { type CardHeading, SettingsCard } from "./settings-card.tsx"

export type SwitchCardTexts = Omit<CardHeading, "description"> & {
  /** The name of the switch, where the title doesn't say what it does. */
  label?: string
  whenOn: ReactNode
  whenOff: ReactNode
  /** The tone while it is on. */
  tone?: "good" | "due"
}

/**
 * A value that is saved as soon as it is chosen. It is shown while `save` runs, which resolves with what to tell
 * once `stored` follows; a failure is told, and the stored value shows again.
 */
export function useSavedChoice<Value>(stored: Value, save: (value: Value) => Promise<string | undefined>) {
  const [onItsWay, setOnItsWay] = useState<{ value: Value }>()
  const keepFocus = useKeptFocus()
  const choose = async (value: Value) => {
    keepFocus()
    setOnItsWay({ value })
    try {
      const told = await save(value)
      if (told) toast.fire({ icon: "success", title: told })
    } catch (failure) {
      toastFailure(failure, "No se pudo guardar la configuración")
    } finally {
      setOnItsWay(undefined)
    }
  }
  return { value: onItsWay ? onItsWay.value : stored, isSaving: onItsWay !== undefined, choose }
}

/** A switch that saves at once, by the rules of `useSavedChoice`. */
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
  const { value: isOn, isSaving, choose } = useSavedChoice(isStoredOn, save)
  const isWorking = isBusy || isSaving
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
            onCheckedChange={choose}
          />
        </span>
      }
    >
      {children}
    </SettingsCard>
  )
}
