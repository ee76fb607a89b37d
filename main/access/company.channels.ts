/*
 * Registers two channels that call the company functions directly: reading needs a signed-in user,
 * updating the settings right.
 */
import { handle } from "../service-access/channels.ts"
import { getCompanyLocal, updateCompanyLocal } from "./company.ts"

export function registerCompanyController() {
  handle("offline:get-company", { access: "signed-in", run: getCompanyLocal })
  handle("offline:update-company", {
    access: "canAccessSettings",
    run: ([companyId, identity]) => updateCompanyLocal(companyId, identity),
  })
}
