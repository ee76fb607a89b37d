/*
 * Draws a pill for each lookup behind an answer, with a mark for its status, and nothing at all
 * when there were none.
 */
import { Check, Database, TriangleAlert } from "lucide-react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import type { ChatToolTrace } from "../store/conversation.ts"

/**
 * Looked up by the trace's status, which is also the pill's class: a new status needs an entry
 * here and its style.
 */
const MARKS = {
  running: <Spinner />,
  done: <Check aria-hidden />,
  error: <TriangleAlert aria-hidden />,
}

/** What the assistant looked up for an answer. */
export const ToolTraceList = ({ tools }: { tools: ChatToolTrace[] }) =>
  tools.length > 0 && (
    <ul className="tool-traces" aria-label="Consultas realizadas">
      {tools.map(({ name, label, status }) => (
        <li key={name} className={joinClasses("pill", status)}>
          {MARKS[status]}
          {label}
          {status === "done" && <Database aria-hidden />}
        </li>
      ))}
    </ul>
  )
