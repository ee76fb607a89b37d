import { useWatch } from "react-hook-form"

/** At the foot of a form, what it means that its switch is off. */
export const OffNote = ({ children }: { children: string }) =>
  useWatch({ name: "enabled" }) ? null : <em>{children}</em>
