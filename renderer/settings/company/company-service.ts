import type { CompanyRecord } from "../../../common/access/business.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { SETTINGS_QUERY_KEYS } from "../../shell/settings/app-settings.ts"
import { BREAK_EVEN_PROGRESS_KEY } from "../../shell/status/break-even.ts"

/** Saves the fields that are given, and answers the business as it is now. */
export async function updateCompany(id: number, change: Partial<CompanyRecord>) {
  const company = await payloadOf(api.put<CompanyRecord>(`/companies/${id}`, change))
  toast.fire({ icon: "success", title: "Información del negocio guardada" })
  // Receipts on screen take their heading from the profile.
  refresh(SETTINGS_QUERY_KEYS.company, BREAK_EVEN_PROGRESS_KEY, ["profile"])
  return company
}
