import type { LucideIcon } from "lucide-react"
import { Button, type ButtonProps } from "./button.tsx"

/** A quiet button that is only an icon; `label` is its name and its tooltip. */
export const IconButton = ({
  icon: Icon,
  label,
  ...props
}: ButtonProps & { icon: LucideIcon; label: string }) => (
  <Button variant="ghost" size="icon-sm" aria-label={label} title={label} {...props}>
    <Icon aria-hidden />
  </Button>
)
