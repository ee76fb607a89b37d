import { CircleAlert, CircleCheck, CircleHelp, Info, type LucideIcon, TriangleAlert } from "lucide-react"
import { AlertDialog } from "radix-ui"
import { Toaster, toast as toaster } from "sonner"
import { create } from "zustand"
import { Button } from "../button.tsx"
import { joinClasses } from "../join-classes.ts"
import { keepFocus } from "../keyboard/focus.ts"
import { CleanExit, leaveFocus } from "./clean-exit.tsx"
import { useStrayClicks } from "./stray-clicks.ts"

type ToastIcon = "success" | "error" | "warning" | "info"

const LOOKS: Record<ToastIcon | "question", { icon: LucideIcon; tone: string }> = {
  success: { icon: CircleCheck, tone: "good" },
  error: { icon: CircleAlert, tone: "bad" },
  warning: { icon: TriangleAlert, tone: "due" },
  info: { icon: Info, tone: "info" },
  question: { icon: CircleHelp, tone: "info" },
}

/** A toast of one line ends where the buttons of a page's head begin. */
const TOAST_OFFSET = { top: 2, right: 16 }
const TOAST_MS = 3000
/** A long sentence stays until it can have been read. */
const READING_MS_PER_LETTER = 60

/**
 * Nobody stops at a toast on the way through a page: when it went, the keyboard would jump back to where it came from,
 * out of whatever the person does by then.
 */
const leaveTabOrder = (line: HTMLElement | null) => line?.closest("li")?.removeAttribute("tabindex")

/** The outcome of an action: one sentence that goes away by itself, or at a click of whoever wants what it covers. */
export const toast = {
  fire: ({ icon, title }: { icon: ToastIcon; title: string }) => {
    const { icon: Icon, tone } = LOOKS[icon]
    const duration = Math.max(TOAST_MS, title.length * READING_MS_PER_LETTER)
    toaster.custom(
      (id) => (
        // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it is in the way of the pointer only
        <div
          ref={leaveTabOrder}
          className={joinClasses("toast", tone)}
          style={{ "--lasts": `${duration}ms` }}
          onMouseDown={keepFocus}
          onClick={() => toaster.dismiss(id)}
        >
          <Icon aria-hidden />
          {title}
        </div>
      ),
      { duration },
    )
  },
}

interface MessageBox {
  title: string
  text?: string
  icon: ToastIcon | "question"
  /** What happens on "yes", such as "Archivar". */
  confirmText?: string
  /** Makes the box a question: only a press on the confirm button means yes. */
  cancelText?: string
  /** Gives the keyboard to the confirm button: for a question that a hurried hand has answered before it reads. */
  startsOnConfirm?: boolean
  /** Draws the confirm button in red. */
  destructive?: boolean
}

interface OpenBox extends MessageBox {
  id: number
  answer: (result: { isConfirmed: boolean }) => void
}

let lastId = 0
// Boxes wait for each other: the first one asked is the one on screen.
const useBoxes = create<{ boxes: OpenBox[] }>(() => ({ boxes: [] }))

export const swal = {
  fire: (box: MessageBox): Promise<{ isConfirmed: boolean }> =>
    new Promise((answer) => {
      useBoxes.setState(({ boxes }) => ({ boxes: [...boxes, { ...box, id: ++lastId, answer }] }))
    }),
}

const alerts = { toast, swal }

/** The two ways to tell people something without leaving the screen. Both show text, never markup. */
export const useAlerts = () => alerts

/** Draws toasts and message boxes; it stands once in every window. */
export function Alerts() {
  const box = useBoxes(({ boxes }) => boxes[0])
  return (
    <>
      <Toaster
        position="top-right"
        offset={TOAST_OFFSET}
        gap={8}
        className="toaster"
        containerAriaLabel="Avisos"
      />
      {box && <MessageBoxDialog key={box.id} box={box} />}
    </>
  )
}

function MessageBoxDialog({ box }: { box: OpenBox }) {
  const { icon: Icon, tone } = LOOKS[box.icon]
  const { onPointerDownOutside: _, ...scrimProps } = useStrayClicks()
  const close = (isConfirmed: boolean) => {
    useBoxes.setState(({ boxes }) => ({ boxes: boxes.filter(({ id }) => id !== box.id) }))
    box.answer({ isConfirmed })
  }
  return (
    <AlertDialog.Root open onOpenChange={(open) => !open && close(false)}>
      <AlertDialog.Portal>
        <AlertDialog.Overlay
          {...scrimProps}
          className="scrim"
          onClick={(event) => event.target === event.currentTarget && close(false)}
        >
          <AlertDialog.Content className="dialog message-box" onCloseAutoFocus={leaveFocus}>
            <CleanExit />
            <div className="dialog-head">
              <span className={joinClasses("tile lg", tone)}>
                <Icon aria-hidden />
              </span>
              <AlertDialog.Title>{box.title}</AlertDialog.Title>
              <AlertDialog.Description className="lead">{box.text}</AlertDialog.Description>
            </div>
            <footer className="dialog-foot">
              {box.cancelText && (
                <AlertDialog.Cancel asChild>
                  <Button variant="outline">{box.cancelText}</Button>
                </AlertDialog.Cancel>
              )}
              {/* Most questions give the keyboard to their cancel button; a notice has only this one. */}
              <Button
                autoFocus={!box.cancelText || box.startsOnConfirm}
                variant={box.destructive ? "destructive" : "default"}
                onClick={() => close(true)}
              >
                {box.confirmText ?? "Entendido"}
              </Button>
            </footer>
          </AlertDialog.Content>
        </AlertDialog.Overlay>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  )
}
