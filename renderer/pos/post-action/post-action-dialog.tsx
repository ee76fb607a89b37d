import { Bike, Check, MessageSquarePlus, Printer, Receipt } from "lucide-react"
import { type KeyboardEvent, useEffect, useRef, useState } from "react"
import { formatPesos } from "../../../common/formats/numbers.ts"
import { AmountBox } from "../../finance/payment/payment-fields.tsx"
import { bridge } from "../../shell/bridge.ts"
import { useAnnouncement } from "../../shell/kit/announcer.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import { KeyHints } from "../../shell/kit/keyboard/key-hints.tsx"
import { useWindowKeys } from "../../shell/kit/keyboard/use-window-keys.ts"
import { DialogTitle, startOnDialog } from "../../shell/kit/layers/dialog.tsx"
import { DOUBLE_PRESS_MS } from "../../shell/kit/layers/stray-clicks.ts"
import { isMessageOnTop, TillDialog } from "../../shell/kit/layers/till-dialog.tsx"
import { whenFree } from "../../shell/kit/layers/when-free.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useIsRestaurantMode } from "../../shell/profile/profile.ts"
import { isCashierBusy } from "../when-saved.ts"
import { type PostAction, usePostActionStore } from "./post-action-store.ts"

const ICONS = { receipt: Receipt, printer: Printer, bike: Bike }

/** A line ends after a hyphen: "PED-KVR-" would stand above its "1". */
const keepNumbersWhole = (message: string) =>
  message.split(/(\S+-\S+)/).map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      <span key={index} className="whitespace-nowrap">
        {part}
      </span>
    ),
  )

/** Confirms a save or a payment and offers what usually follows; it leaves by itself. Opened through its store. */
export function PostActionDialog() {
  const { isOpen, invoiceId, autoCloseSeconds } = usePostActionStore()
  // A note begun for one ticket must never be saved on the next.
  return isOpen && <Confirmation key={`${invoiceId} ${autoCloseSeconds}`} />
}

function Confirmation() {
  const { message, total, change, autoCloseSeconds, byEnter, invoiceId, hideNote, close, ...store } =
    usePostActionStore()
  // Until a double press is over, no button has the focus.
  const [isDoublePress, setDoublePress] = useState(byEnter)
  const [openedAt] = useState(() => performance.now())
  useEffect(() => {
    const wait = setTimeout(() => setDoublePress(false), DOUBLE_PRESS_MS)
    return () => clearTimeout(wait)
  }, [])
  const { canAccessPOS, canChargeOrders } = usePermissions()
  // Decided here, since the first order of a window may be saved before it knows who works in it.
  const actions = store.actions.filter(({ id }) => canChargeOrders || id !== "charge")
  const content = useRef<HTMLDivElement>(null)
  const [selected, setSelected] = useState(0)
  const [isWritingNote, setIsWritingNote] = useState(false)
  const [secondsLeft, setSecondsLeft] = useState(autoCloseSeconds)
  const marked = isDoublePress ? -1 : selected
  useAnnouncement(actions[marked]?.label ?? "")

  useEffect(() => {
    if (isWritingNote) return
    const clock = setInterval(() => {
      // If it closed under a message, nothing would have the focus afterwards.
      if (isMessageOnTop()) return
      if (secondsLeft <= 1) close()
      else setSecondsLeft(secondsLeft - 1)
    }, 1000)
    return () => clearInterval(clock)
  }, [isWritingNote, secondsLeft, close])

  // An order that waits for the connection has no id that the server knows.
  const offersNote = canAccessPOS && invoiceId !== null && invoiceId > 0 && !hideNote
  const note = useNote(invoiceId)
  const isLeaving = useRef(false)
  /** A note that is typed goes to the ticket with whatever is done next. If it can't, that is read first. */
  const leaveNote = async (goOn: () => unknown) => {
    if (!note.isTyped) return goOn()
    if (isLeaving.current) return
    isLeaving.current = true
    const isStored = await note.save()
    isLeaving.current = false
    if (isStored && content.current) goOn()
  }

  const choose = ({ action }: PostAction) => {
    action()
    close()
  }

  const writeNote = () => {
    setIsWritingNote(true)
    content.current?.querySelector("textarea")?.focus()
  }
  // Not a letter: the cashier may already be typing or scanning the next product.
  useWindowKeys({ F9: () => offersNote && whenFree(writeNote, isCashierBusy) })

  const handleKeyDown = (event: KeyboardEvent) => {
    const action = actions[selected]
    if (!action || (event.target as Element).closest(".after-note")) return
    if (event.key === "Tab") setSelected((selected + 1) % actions.length)
    else if (event.key === "Enter") {
      // By when it was pressed: a busy window may get to it late.
      if (!byEnter || event.timeStamp - openedAt >= DOUBLE_PRESS_MS) leaveNote(() => choose(action))
    } else return
    event.preventDefault()
  }

  return (
    <TillDialog
      ref={content}
      className="after"
      onClose={() => leaveNote(close)}
      onKeyDown={handleKeyDown}
      onOpenAutoFocus={startOnDialog}
    >
      <span className="done">
        <Check aria-hidden />
      </span>
      <DialogTitle>{keepNumbersWhole(message)}</DialogTitle>
      {total > 0 && (
        <div className="to-pay display">
          <span>Total del Ticket</span>
          <b className="money">{formatPesos(total)}</b>
        </div>
      )}
      {change > 0 && <AmountBox label="Devolución al cliente" amount={change} />}
      {actions.length > 0 && (
        <div className="grid gap-2">
          {actions.map((action, index) => {
            const Icon = ICONS[action.icon]
            return (
              <Button
                key={action.id}
                size="lg"
                variant={index !== marked ? "outline" : action.id === "charge" ? "success" : "default"}
                aria-current={index === marked}
                tabIndex={-1}
                onClick={() => leaveNote(() => choose(action))}
              >
                <Icon aria-hidden />
                {action.label}
              </Button>
            )
          })}
        </div>
      )}
      {offersNote &&
        (isWritingNote ? (
          <NoteEditor note={note} />
        ) : (
          <Button variant="ghost" className="justify-self-center" aria-keyshortcuts="F9" onClick={writeNote}>
            <MessageSquarePlus aria-hidden />
            Agregar nota
            <kbd className="kbd">F9</kbd>
          </Button>
        ))}
      <div className="flex items-center justify-between border-t pt-3">
        <KeyHints hints={actions.length > 0 ? { Tab: "Navegar", Enter: "Seleccionar" } : { Esc: "Cerrar" }} />
        <span className="quiet text-xs font-semibold" role="timer">
          {secondsLeft}s
        </span>
      </div>
    </TillDialog>
  )
}

/** The note that is being written on a ticket. */
function useNote(invoiceId: number | null) {
  const [text, setText] = useState("")
  const [status, setStatus] = useState<"idle" | "saving" | "saved">("idle")
  const [error, setError] = useState("")
  /** The note that the ticket has already: a save replaces it, so it goes in front of what is typed. */
  const earlier = useRef<string>(undefined)

  const send = async () => {
    const { tickets } = bridge()
    if (earlier.current === undefined) {
      const read = await tickets.getById(invoiceId!)
      if (!read.ticket) return { success: false, message: read.message }
      earlier.current = read.ticket.notes ?? ""
    }
    const notes = [earlier.current, text.trim()].filter(Boolean).join("\n")
    return tickets.updateNote(invoiceId!, notes || null)
  }

  return {
    text,
    status,
    error,
    /** What couldn't be saved, and was read so, holds nobody back. */
    isTyped: text.trim() !== "" && status !== "saved" && !error,
    type(text: string) {
      setText(text)
      setStatus("idle")
      setError("")
    },
    async save() {
      setStatus("saving")
      setError("")
      const reply = await send().catch(() => undefined)
      // What was typed while the note was on its way is not saved yet.
      setStatus((now) => (reply?.success && now === "saving" ? "saved" : "idle"))
      if (!reply?.success) setError(reply?.message || "No se pudo guardar la nota")
      return reply?.success ?? false
    },
  }
}

function NoteEditor({ note }: { note: ReturnType<typeof useNote> }) {
  const { text, status, error } = note
  const isRestaurant = useIsRestaurantMode()
  return (
    <div className="after-note field" data-stored={status === "saved" || undefined}>
      <Textarea
        autoFocus
        rows={2}
        aria-label="Nota del pedido"
        placeholder="Nota del pedido..."
        value={text}
        onChange={(event) => note.type(event.target.value)}
      />
      {isRestaurant && (
        <span className="hint">La cocina no la ve: lo de un plato va en la nota del plato.</span>
      )}
      {error && (
        <span className="error" role="alert">
          {error}
        </span>
      )}
      <Button
        variant="outline"
        className="justify-self-end"
        busy={status === "saving"}
        disabled={status === "saved"}
        onClick={() => {
          // The dialog's own keys rest while the focus is in the note.
          document.activeElement?.closest<HTMLElement>(".dialog")?.focus()
          note.save()
        }}
      >
        {status === "saved" && <Check aria-hidden />}
        {status === "saved" ? "Nota guardada" : "Guardar nota"}
      </Button>
    </div>
  )
}
