import { forbidden } from "../../../common/business-error.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { type Access, resource } from "../../service-access/rest/resource.ts"
import { changePassword, readAccount, updateAccount } from "./own-account.ts"

/** The data and credentials of employees are kept by whoever manages the staff. */
const ownAccount: Access = () => {
  if (getCurrentUser().account === "employee") {
    throw forbidden("Solo el propietario puede gestionar su cuenta")
  }
  return "signed-in"
}

export const users = resource("/users", {
  "GET /me": { access: ownAccount, run: () => readAccount(getCurrentUser().user_id) },
  "PUT /me": { access: ownAccount, run: ({ body }) => updateAccount(getCurrentUser().user_id, body) },
  "PUT /me/password": {
    access: ownAccount,
    run: ({ body }) => changePassword(getCurrentUser().user_id, body),
  },
})
