import type { LoginResult, ProfilePayload } from "./profile.ts"

/** What the first-run setup asks for. */
export interface FirstOwner {
  name: string
  lastname: string
  email: string
  password: string
  company_name: string
}

/** Which window the application opened at its start. */
export interface AuthInitResult {
  redirect: "setup" | "login" | "dashboard" | "cloud-auth" | "mode-select"
}

/** The answer to a sign-in or a setup on this machine itself. */
export type LocalSignInReply =
  | { success: true; payload: { user: Omit<LoginResult["user"], "id">; access_token: string } }
  | { success: false; error: string; message: string }

/** The answer to who a token belongs to. */
export type LocalProfileReply =
  { success: true; payload: ProfilePayload } | { success: false; error: string; message: string }
