/*
 * Ties one boot run to its window and resolves with "ok" or "aborted". Requests from the screen go
 * through channels to the active orchestrator, whose events go back to the window. After the
 * "complete" event the run waits for an acknowledgement or a timeout, while a cancelled run ends
 * through its "aborted" event. The active run is kept in module variables, so there is one at a
 * time, and a new one first cancels the old.
 */
import type { ActionReply } from "../../../bridge/lines.ts"
import type { CredentialsPayload } from "../../../common/machine/boot.ts"
import { quit } from "../../../platform/lifecycle.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { handle, listen, sendTo } from "../../service-access/bridge/channels.ts"
import { BootOrchestrator } from "./boot-orchestrator.ts"

const COMPLETE_ACK_CHANNEL = "boot:complete-ack"
const COMPLETE_ACK_FALLBACK_MS = 5000

let activeOrchestrator: BootOrchestrator | null = null
let activeCleanup: (() => void) | null = null
let hasHandlers = false

function isValidCredentialsPayload(value: unknown): value is CredentialsPayload {
  // Object() turns null and undefined into an empty object, so that destructuring a malformed
  // message does not throw.
  const { reason, password, confirmPassword } = Object(value)
  return (
    (reason === "admin-password" || reason === "new-app-password") &&
    typeof password === "string" &&
    (confirmPassword === undefined || typeof confirmPassword === "string")
  )
}

async function withOrchestrator(
  name: string,
  act: (orchestrator: BootOrchestrator) => unknown,
): Promise<ActionReply> {
  if (!activeOrchestrator) return { success: false, message: "Orquestador de boot inactivo." }
  try {
    await act(activeOrchestrator)
    // Success says that the call ended without throwing; how the boot itself goes is told by
    // events.
    return { success: true }
  } catch (error) {
    const { message } = error as Error
    console.error(`[boot] ${name} falló:`, message)
    return { success: false, message }
  }
}

/** The channels stay for the life of the process and speak to whichever run is going. Nobody is signed in yet. */
function registerHandlers(orchestrator: BootOrchestrator): void {
  // Set before the early return: a later run reuses the channels but must become the one they
  // speak to.
  activeOrchestrator = orchestrator
  if (hasHandlers) return
  hasHandlers = true
  handle("boot:start", { access: "public", run: () => withOrchestrator("start", (boot) => boot.start()) })
  handle("boot:retry", { access: "public", run: () => withOrchestrator("retry", (boot) => boot.retry()) })
  handle("boot:use-bundled", {
    access: "public",
    run: () => withOrchestrator("use-bundled", (boot) => boot.useBundled()),
  })
  handle("boot:cancel", { access: "public", run: () => withOrchestrator("cancel", (boot) => boot.cancel()) })
  handle("boot:submit-credentials", {
    access: "public",
    run: ([payload]) =>
      activeOrchestrator && !isValidCredentialsPayload(payload)
        ? { success: false, message: "Credenciales inválidas." }
        : withOrchestrator("submit-credentials", (boot) => boot.submitCredentials(payload)),
  })
  handle("boot:quit-app", {
    access: "public",
    run: async () => {
      await withOrchestrator("cancel en quit-app", (boot) => boot.cancel())
      // The delay lets this reply return before the application quits.
      setTimeout(() => quit(), 50)
      return { success: true }
    },
  })
}

function unregisterHandlers(): void {
  activeOrchestrator = null
}

/**
 * Runs the boot in a window that was just opened on "/boot". Its screen asks for the start once it listens, so no event
 * is lost. If another run begins meanwhile, this one counts as aborted.
 */
export function runBoot(bootWindow: AppWindow): Promise<"ok" | "aborted"> {
  // Must come before registerHandlers below: ending the old run clears activeOrchestrator, which
  // would otherwise wipe out the new one.
  activeCleanup?.()
  if (bootWindow.isDestroyed) return Promise.resolve("aborted")
  const { promise, resolve } = Promise.withResolvers<"ok" | "aborted">()
  let finished = false
  let fallback: NodeJS.Timeout | undefined

  const orchestrator = new BootOrchestrator((event) => {
    // Once the result is settled, late events neither reach the window nor start another timer.
    if (finished) return
    if (!bootWindow.isDestroyed) sendTo(bootWindow, "boot:event", event)
    // The timer also marks that the end was reached, which the acknowledgement checks. `??=` keeps
    // the first one if the event comes again. Until the run finishes, closing the window still
    // aborts it.
    if (event.kind === "complete") fallback ??= setTimeout(finish, COMPLETE_ACK_FALLBACK_MS, "ok")
    if (event.kind === "aborted") finish("aborted")
  })
  // Kept as one function, since `off` removes only the same reference that `once` was given.
  const cancel = () => orchestrator.cancel()
  // Only the end can be acknowledged: the caller relies on an open database.
  const stopListening = listen(COMPLETE_ACK_CHANNEL, {
    access: "public",
    run: () => {
      if (fallback) finish("ok")
    },
  })

  // Undoes everything the run has set up, so that a later close of this window or a stray
  // acknowledgement cannot touch the next run. The channels themselves stay registered and answer
  // that no run is active.
  function finish(result: "ok" | "aborted") {
    finished = true
    clearTimeout(fallback)
    unregisterHandlers()
    stopListening()
    bootWindow.off("closed", cancel)
    activeCleanup = null
    resolve(result)
  }

  registerHandlers(orchestrator)
  bootWindow.once("closed", cancel)
  activeCleanup = cancel
  return promise
}
