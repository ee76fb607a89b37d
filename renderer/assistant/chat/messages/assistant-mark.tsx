import { Sparkles, TriangleAlert } from "lucide-react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"

interface AssistantMarkProps {
  size?: "sm" | "lg"
  /** An answer is being written. */
  active?: boolean
  error?: boolean
}

/** The assistant's face, beside everything that it says. */
export const AssistantMark = ({ size = "sm", active = false, error = false }: AssistantMarkProps) => (
  <span
    aria-hidden
    className={joinClasses("tile assistant-mark", size === "lg" && "lg", error ? "bad" : active && "active")}
  >
    {error ? <TriangleAlert /> : <Sparkles />}
  </span>
)
