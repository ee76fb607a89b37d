/*
 * Lists the boot's steps in order, each with a status sign, its label and a short note, or one
 * placeholder row while no steps are known. It only draws the entries it is given; the spinner's
 * frame is the sole state kept here.
 */
import { useEffect, useState } from "react"
import { Cut } from "../../shell/kit/cut.tsx"
import type { BootStepEntry } from "./boot-state.ts"

const FRAMES = ["⠋", "⠙", "⠹", "⠸", "⠼", "⠴", "⠦", "⠧", "⠇", "⠏"]
const FRAME_DURATION_MS = 80
const STAGGER_STEP_MS = 50

/**
 * The spinner element is made while the module loads, above BootSpinner itself. That works because
 * function declarations are hoisted; a const arrow function there would throw.
 */
const STATUSES = {
  pending: { glyph: "◌", word: "Pendiente" },
  running: { glyph: <BootSpinner />, word: "En curso" },
  success: { glyph: "✓", word: "Hecho" },
  error: { glyph: "✗", word: "Falló" },
}

function BootSpinner() {
  const [frame, setFrame] = useState(0)
  useEffect(() => {
    // The updater receives the current frame, so the timer can be set once and never sees a stale
    // one. The remainder leads from 9 back to 0, one turn in 800 ms.
    const timer = setInterval(() => setFrame((shown) => (shown + 1) % FRAMES.length), FRAME_DURATION_MS)
    return () => clearInterval(timer)
  }, [])
  return FRAMES[frame]
}

function StatusGlyph({ status }: { status: BootStepEntry["status"] }) {
  // The key replaces the sign's element when the status changes, so an animation on it would start
  // afresh. The sign is hidden from screen readers, which get the word instead.
  return (
    <>
      <i key={status} aria-hidden>
        {STATUSES[status].glyph}
      </i>
      <span className="sr">{STATUSES[status].word}:</span>
    </>
  )
}

function BootStepRow({ entry, index }: { entry: BootStepEntry; index: number }) {
  // A running step's note comes before the detail of an earlier success, which shows again once
  // the reducer clears the note.
  const note = entry.progressNote ?? entry.detail
  return (
    <li data-status={entry.status} style={{ animationDelay: `${index * STAGGER_STEP_MS}ms` }}>
      <StatusGlyph status={entry.status} />
      <Cut text={entry.label} />
      <Cut as="small" text={note ?? ""} />
    </li>
  )
}

export function BootLog({ steps }: { steps: BootStepEntry[] }) {
  return (
    <ol className="boot-log" aria-label="Pasos del arranque">
      {steps.length === 0 && <li data-status="pending">Iniciando secuencia de arranque…</li>}
      {steps.map((entry, index) => (
        <BootStepRow key={entry.id} entry={entry} index={index} />
      ))}
    </ol>
  )
}
