import { handle } from "../../service-access/bridge/channels.ts"
import { lanGetOrThrow, lanPutOrThrow } from "../../service-access/lan/lan-client.ts"
import { getCompanyLocal, updateCompanyLocal } from "./company.ts"

export function registerCompanyController() {
  handle("offline:get-company", {
    access: "signed-in",
    run: () => lanGetOrThrow("/companies", getCompanyLocal),
  })
  handle("offline:update-company", {
    access: "canAccessSettings",
    run: ([companyId, identity]) =>
      lanPutOrThrow(`/companies/${Number(companyId)}`, identity, () =>
        updateCompanyLocal(companyId, identity),
      ),
  })
}
