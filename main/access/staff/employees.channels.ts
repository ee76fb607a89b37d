import { handleByRoute, routeCall } from "../../service-access/bridge/route-calls.ts"
import { employees } from "./employees.routes.ts"

export function registerEmployeeController(): void {
  handleByRoute("offline:get-employees", () => routeCall(employees, "GET /"))
  handleByRoute("offline:create-employee", (body) => routeCall(employees, "POST /", { body }))
  handleByRoute("offline:update-employee", (id, body) =>
    routeCall(employees, "PUT /:id", { params: { id }, body }),
  )
  handleByRoute("offline:update-employee-credentials", (id, body) =>
    routeCall(employees, "PUT /:id/credentials", { params: { id }, body }),
  )
  handleByRoute("offline:toggle-employee-login", (id, enabled) =>
    routeCall(employees, "PUT /:id/toggle-login", { params: { id }, body: { enabled } }),
  )
}
