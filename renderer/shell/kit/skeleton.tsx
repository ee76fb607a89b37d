import type { ComponentProps } from "react"
import { joinClasses } from "./join-classes.ts"

/** A block in the shape of what is still loading; size it with utilities such as `h-4 w-40`. */
export function Skeleton({ className, ...props }: ComponentProps<"div">) {
  return <div aria-hidden className={joinClasses("skeleton", className)} {...props} />
}
