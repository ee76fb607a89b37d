/*
 * Lets a client read the settings of an alert check, change them or run the check at once. A
 * change is validated, stored and then handed to the scheduler; a run goes straight to the
 * evaluator of its type.
 */
import { z } from "zod"
import { invalidInput, notFound, operationFailed } from "../../../common/business-error.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { evaluators, findAlertConfig, paramValidators, saveAlertConfig } from "./alert-configs.ts"
import { rescheduleAlertConfig } from "./alert-scheduler.ts"

/** With seconds too: what a read gives must be fit to be sent back. */
const TIME_RE = /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/

/**
 * Accepts any keys, since the rules for them differ by type and stand in `paramValidators`.
 */
const paramsSchema = z.record(z.string(), z.unknown())
const configSchema = z.object({
  is_enabled: z.boolean(),
  check_time: z.string().regex(TIME_RE),
  params: paramsSchema,
})

export const alertConfigs = resource("/alert-configs", {
  "GET /:type": {
    access: "signed-in",
    run: async ({ params }) => withIsoMoments(await getConfig(params.type!)),
  },
  "PUT /:type": { access: "canAccessSettings", run: ({ params, body }) => changeConfig(params.type!, body) },
  "POST /:type/run-now": {
    access: "canAccessSettings",
    run: ({ params, body }) => runNow(params.type!, body.params),
  },
})

async function getConfig(type: string) {
  const config = await findAlertConfig(type)
  if (!config) throw notFound("Configuración de alerta no encontrada")
  return config
}

async function changeConfig(type: string, body: unknown) {
  const { data: config } = configSchema.safeParse(body)
  if (!config) throw invalidInput("Body inválido")
  // Throws before anything is stored, so refused parameters leave the old settings in force.
  paramValidators.get(type)?.(config.params)
  const stored = await saveAlertConfig(type, config)
  // The scheduler is given only the type, so the new row has to be stored by now.
  await rescheduleAlertConfig(type)
  return withIsoMoments(stored)
}

/** A run with parameters of its own is a trial: it can raise an alert, but is not recorded. */
async function runNow(type: string, sentParams: unknown) {
  // In a `Map` a type such as "constructor" finds nothing, as it would not in a plain object.
  const evaluate = evaluators.get(type)
  if (!evaluate) throw invalidInput(`Tipo "${type}" no soportado`)
  const config = await getConfig(type)
  // Missing or malformed parameters leave `given` undefined: the run then uses the stored ones and
  // counts as a regular one.
  const { data: given } = paramsSchema.safeParse(sentParams)
  const outcome = await evaluate(given ?? config.params, { persistRun: !given }).catch((error) => {
    // The evaluator's 400 is answered as a failed operation, with its message kept.
    throw error.status === 400 ? operationFailed(error.message) : error
  })
  return {
    alert_created: outcome.alertCreated,
    alert_id: outcome.alertId,
    customer_count: outcome.customerCount,
  }
}
