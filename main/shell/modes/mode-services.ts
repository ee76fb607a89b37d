import type { AppMode } from "../../../common/machine/app-mode.ts"
import { initAlertScheduler, stopAlertScheduler } from "../../integrations/alerts/alert-scheduler.ts"
import { startOutboxFlusher, stopOutboxFlusher } from "../../sales/outbox/outbox.ts"
import {
  startFixedExpensesScheduler,
  stopFixedExpensesScheduler,
} from "../../treasury/expenses/period-scheduler.ts"
import {
  startCloudHealthPoller,
  startServerHealthPoller,
  stopCloudHealthPoller,
  stopServerHealthPoller,
} from "../network/health-pollers.ts"

interface ModeService {
  modes: AppMode[]
  start(): unknown
  stop(): unknown
}

/**
 * What runs in the background in each mode, in the order in which it starts and stops. The REST server is not here:
 * it goes on serving the other tills while this machine chooses its mode.
 */
const MODE_SERVICES: ModeService[] = [
  { modes: ["server"], start: initAlertScheduler, stop: stopAlertScheduler },
  { modes: ["server"], start: startFixedExpensesScheduler, stop: stopFixedExpensesScheduler },
  { modes: ["client"], start: startServerHealthPoller, stop: stopServerHealthPoller },
  { modes: ["cloud"], start: startCloudHealthPoller, stop: stopCloudHealthPoller },
  { modes: ["server", "client", "cloud"], start: startOutboxFlusher, stop: stopOutboxFlusher },
]

const running = new Set<ModeService>()

/** Stops whatever runs and starts the services of the mode; with none, nothing runs afterwards. Never fails. */
export async function runServicesOf(mode: AppMode | null): Promise<void> {
  for (const service of [...running]) {
    running.delete(service)
    await attempt(service.stop)
  }
  for (const service of MODE_SERVICES) {
    if (!mode || !service.modes.includes(mode) || running.has(service)) continue
    running.add(service)
    await attempt(service.start)
  }
}

async function attempt(step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    console.error(`[boot] ${step.name} falló (no bloquea):`, error)
  }
}
