import { getCurrentUser } from "../../identity/acting-user.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { loginRateLimit } from "./login-rate-limit.ts"
import { readProfile } from "./profile.ts"
import { signIn } from "./sign-in.ts"

export const auth = resource("/auth", {
  "POST /user": {
    access: "public",
    run: ({ body, address }) => {
      loginRateLimit(address)
      return signIn(body)
    },
  },
  "GET /profile": { access: "signed-in", run: () => readProfile(getCurrentUser()) },
})
