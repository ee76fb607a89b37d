import type { LucideIcon } from "lucide-react"
import type { ComponentProps } from "react"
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

/** Takes an entry out of a list. The second half of a double click would take out the one that has moved up. */
export const RemoveButton = ({ onClick, ...props }: ComponentProps<typeof IconButton>) => (
  <IconButton {...props} onClick={(event) => event.detail < 2 && onClick?.(event)} />
)
