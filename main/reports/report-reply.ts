import type { ReportReply } from "../../bridge/subjects/reports.ts"
import { ask, type RouteCall } from "../service-access/bridge/route-calls.ts"
import { describeFailure } from "../service-access/rest/failure-reply.ts"

/** The answer of a channel that gives a report. What `callOf` refuses of the window's values is sent nowhere. */
export async function askForReport<Data>(
  channel: string,
  callOf: () => RouteCall,
): Promise<ReportReply<Data>> {
  try {
    const { success, payload, error } = await ask<Data>(channel, callOf())
    return success ? { success, data: payload } : { success, message: error || "Error desconocido" }
  } catch (error) {
    return { success: false, message: describeFailure(error).reply.error }
  }
}
