import { PAGE_ORIGIN } from "../../../platform/windows/browser.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { loginRateLimit } from "./login-rate-limit.ts"
import { readProfile } from "./profile.ts"
import { signIn } from "./sign-in.ts"

export const auth = resource("/auth", {
  "POST /user": {
    access: "public",
    run: ({ body, address, origin = PAGE_ORIGIN }) => {
      // A web site that somebody visits can try passwords from here: its tries are counted apart from the person's.
      loginRateLimit(origin === PAGE_ORIGIN ? address : `a web page at ${address}`)
      return signIn(body)
    },
  },
  // Its "Empleado no encontrado" is how a till learns that its user is gone.
  "GET /profile": { access: "any-token", run: () => readProfile(getCurrentUser()) },
})
