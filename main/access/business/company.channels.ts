import { handleByRoute, routeCall } from "../../service-access/bridge/route-calls.ts"
import { companies } from "./company.routes.ts"

/** This channel rewrites the whole identity: what is not given is empty from now on. */
const NO_IDENTITY = { document_number: null, address: null, email: null, phone_number: null }

export function registerCompanyController() {
  handleByRoute("offline:get-company", () => routeCall(companies, "GET /"))
  handleByRoute("offline:update-company", (id, identity) =>
    routeCall(companies, "PUT /:id", { params: { id }, body: { ...NO_IDENTITY, ...identity } }),
  )
}
