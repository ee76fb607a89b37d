import { initialsOf } from "../shell/initials.ts"
import { joinClasses } from "../shell/kit/join-classes.ts"

export const CustomerAvatar = ({ name, isDimmed }: { name: string; isDimmed?: boolean }) => (
  <span aria-hidden className={joinClasses("tile rounded-full font-semibold text-xs", !isDimmed && "info")}>
    {initialsOf(name, "?")}
  </span>
)
