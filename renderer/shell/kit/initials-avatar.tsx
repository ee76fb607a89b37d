import { initialsOf } from "../initials.ts"
import { joinClasses } from "./join-classes.ts"

/** Stands for a person or a business in front of the name. */
export const InitialsAvatar = ({ name, isDimmed }: { name: string; isDimmed?: boolean }) => (
  <span aria-hidden className={joinClasses("tile rounded-full font-semibold text-xs", !isDimmed && "info")}>
    {initialsOf(name, "?")}
  </span>
)
