/*
 * Draws the settings form that channels share and holds no values itself: edits go up through
 * `onEdit`, come back in `values`, and submitting calls `onSave`. Checking the values is left to
 * the caller.
 */
import { Save } from "lucide-react"
import type { ReactNode } from "react"
import { SwitchRow } from "../../../shell/forms/form-fields.tsx"
import { useKeptFocus } from "../../../shell/forms/kept-focus.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { Input } from "../../../shell/kit/fields/input.tsx"

interface ChannelValues {
  owner_chat_id: string
  enabled: boolean
}

/** What every channel has: who hears of the orders, and whether the agent answers there. */
export function ChannelForm({
  values,
  onEdit,
  notices,
  activation,
  isSaving,
  onSave,
  children,
}: {
  values: ChannelValues
  /**
   * Gets just the field that changed, so the caller must merge it into the rest.
   */
  onEdit: (change: Partial<ChannelValues>) => void
  notices: { label: string; placeholder: string; help: string }
  activation: { title: string; hint: string }
  isSaving: boolean
  onSave: () => void
  /**
   * The channel's own fields, placed inside the fieldset so that they too are disabled during a
   * save.
   */
  children: ReactNode
}) {
  const keepFocus = useKeptFocus()
  return (
    <form
      className="settings-card settings-form"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a page anew.
        event.preventDefault()
        // Must come before `onSave`: once `isSaving` is true the fieldset disables its fields, and
        // a disabled field can't hold the focus.
        keepFocus()
        onSave()
      }}
    >
      <fieldset disabled={isSaving} className="fields">
        {children}
        <Field
          label={
            <>
              {notices.label} <small className="quiet">(opcional)</small>
            </>
          }
          hint={notices.help}
        >
          <Input
            inputMode="numeric"
            placeholder={notices.placeholder}
            value={values.owner_chat_id}
            onChange={(event) => onEdit({ owner_chat_id: event.target.value })}
          />
        </Field>
        <SwitchRow
          {...activation}
          className="activation-row"
          checked={values.enabled}
          onCheckedChange={(enabled) => onEdit({ enabled })}
        />
      </fieldset>
      <footer>
        <Button type="submit" busy={isSaving}>
          <Save aria-hidden />
          Guardar cambios
        </Button>
      </footer>
    </form>
  )
}
