import type { ComponentProps } from "react"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { joinClasses } from "./join-classes.ts"

/** What a colour says: good is in or paid, bad is out or owed, due is waiting. */
export type Tone = "neutral" | "good" | "due" | "bad" | "info" | "primary"

/** A small mark on a record. `caps` is for the state of a document: "● PEDIDO". */
export function Badge({
  tone = "neutral",
  caps = false,
  className,
  ...props
}: ComponentProps<"span"> & { tone?: Tone; caps?: boolean }) {
  return (
    <span className={joinClasses("pill", tone !== "neutral" && tone, caps && "caps", className)} {...props} />
  )
}

/** "64 ventas" */
export function CountPill({ count, singular, plural }: { count: number; singular: string; plural: string }) {
  return (
    <Badge>
      <b>{formatNumber(count)}</b>
      {count === 1 ? singular : plural}
    </Badge>
  )
}
