import { pathId, readCount } from "../../service-access/rest/request-values.ts"
import { type Access, type Route, resource } from "../../service-access/rest/resource.ts"
import { requireRegisterAdjuster } from "../../treasury/register/cash-register.ts"
import { toggleLogin, updateCredentials } from "./employee-credentials.ts"
import { getEmployee, listEmployees } from "./employee-records.ts"
import {
  adjustEmployeeRegister,
  closeEmployeeRegister,
  getEmployeeRegisterLogs,
  setEmployeeBase,
} from "./employee-register.ts"
import {
  createEmployee,
  setCashVisibility,
  setEmployeeArchived,
  setProfitVisibility,
  updateEmployee,
} from "./employees.ts"

const STAFF = "canAccessEmployees"

const ofEmployee = (
  run: (id: number, body: Record<string, unknown>) => unknown,
  access: Access = STAFF,
): Route => ({ access, run: (request) => run(pathId(request), request.body) })

/** Roles and credentials ask for more than the key: see `requireKeysOfRole`. */
export const employees = resource("/employees", {
  "GET /": { access: STAFF, run: ({ query }) => listEmployees(query.includeArchived === "true") },
  "GET /:id": ofEmployee((id) => getEmployee(id)),
  "POST /": { access: STAFF, status: 201, run: ({ body }) => createEmployee(body) },
  "PUT /:id": ofEmployee(updateEmployee),
  "PUT /:id/credentials": ofEmployee(updateCredentials),
  "PUT /:id/toggle-login": ofEmployee(toggleLogin),
  "PUT /:id/profit-visibility": ofEmployee(setProfitVisibility, "owner"),
  "PUT /:id/cash-visibility": ofEmployee(setCashVisibility, "owner"),
  "PUT /:id/archive": ofEmployee((id) => setEmployeeArchived(id, true)),
  "PUT /:id/restore": ofEmployee((id) => setEmployeeArchived(id, false)),
  "GET /:id/cash-register/logs": {
    access: STAFF,
    run: (request) => getEmployeeRegisterLogs(pathId(request), readCount(request.query.limit)),
  },
  "PUT /:id/cash-register/base": ofEmployee(setEmployeeBase),
  "POST /:id/cash-register/adjust": ofEmployee(adjustEmployeeRegister, requireRegisterAdjuster),
  "POST /:id/cash-register/close": ofEmployee(closeEmployeeRegister),
})
