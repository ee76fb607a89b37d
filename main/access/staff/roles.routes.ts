import { invalidInput } from "../../../common/business-error.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { type RouteRequest, resource } from "../../service-access/rest/resource.ts"
import { createRole, deleteRole, listRoles, updateRole } from "./roles.ts"

function roleId({ params }: RouteRequest): number {
  const id = readId(params.id)
  if (!id) throw invalidInput("Identificador de rol inválido.")
  return id
}

/** The employee form lists the roles too, so every signed-in user reads them. */
export const roles = resource("/roles", {
  "GET /": { access: "signed-in", run: listRoles },
  "POST /": { access: "owner", status: 201, run: ({ body }) => createRole(body) },
  "PUT /:id": { access: "owner", run: (request) => updateRole(roleId(request), request.body) },
  "DELETE /:id": { access: "owner", run: (request) => deleteRole(roleId(request)) },
})
