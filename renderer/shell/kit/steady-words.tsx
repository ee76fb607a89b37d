import { Children, type ReactNode } from "react"

/** Words that are bold while chosen, in the room which they then take: what stands beside them never moves. */
export const SteadyWords = ({ children }: { children: ReactNode }) =>
  Children.map(children, (part) =>
    typeof part === "string" ? (
      <span className="steady" data-words={part}>
        {part}
      </span>
    ) : (
      part
    ),
  )
