import { joinClasses } from "./join-classes.ts"

/** A turning ring in the colour of the text around it. Give it a `label` where no text beside it says what is awaited. */
export function Spinner({ label, className }: { label?: string; className?: string }) {
  const ring = <span className={joinClasses("spinner", className)} aria-hidden />
  if (!label) return ring
  return (
    <span role="status" className="inline-flex">
      {ring}
      <span className="sr">{label}</span>
    </span>
  )
}
