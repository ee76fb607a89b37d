import { useFormState } from "react-hook-form"

/** At the foot of a form, what holds while its switch is saved as off: moving the switch alone changes nothing yet. */
export const OffNote = ({ children }: { children: string }) =>
  useFormState().defaultValues?.enabled ? null : <em>{children}</em>
