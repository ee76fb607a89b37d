import { syncDuePeriods } from "./period-sync.ts"

const INTERVAL_MS = 30 * 60 * 1000

let timer: NodeJS.Timeout | undefined

async function runOnce() {
  try {
    const { createdPeriods, processedExpenses } = await syncDuePeriods(new Date(), { force: true })
    if (createdPeriods > 0) {
      console.log(
        `[FixedExpensesScheduler] ${createdPeriods} corte(s) generado(s) sobre ${processedExpenses} gasto(s) activo(s).`,
      )
    }
  } catch (error) {
    console.error("[FixedExpensesScheduler] Error en sincronización:", error)
  }
}

export function startFixedExpensesScheduler(): void {
  if (timer) return
  void runOnce()
  timer = setInterval(runOnce, INTERVAL_MS)
  console.log(`[FixedExpensesScheduler] Iniciado: corrida inicial + cron cada ${INTERVAL_MS / 60_000} min.`)
}

export function stopFixedExpensesScheduler(): void {
  clearInterval(timer)
  timer = undefined
}
