import { bridge } from "../shell/bridge.ts"
import { failureText } from "../shell/http/api-error.ts"

/** For a write that has no form to show its refusal in: the server's words in a message box. */
export const reportFailure = (title: string, fallback: string) => (failure: unknown) =>
  void bridge().dialog.alert(failureText(failure, fallback), "error", title)
