export interface BootStep {
  id: string
  label: string
}

export interface CredentialsRequest {
  reason: "admin-password" | "new-app-password"
  hint?: string
  /** The included server may be used in place of the one that asks, since no shop was set up here. */
  canUseBundled?: boolean
}

export interface CredentialsPayload {
  reason: CredentialsRequest["reason"]
  password: string
  confirmPassword?: string
}

/** What the preparation of the database tells the window that shows it. No event carries a password. */
export type BootEvent =
  | { kind: "ready"; steps: BootStep[] }
  | { kind: "step-start"; stepId: string }
  | { kind: "step-progress"; stepId: string; message: string }
  | { kind: "step-success"; stepId: string; message: string }
  | {
      kind: "step-error"
      stepId: string | null
      message: string
      retryable: boolean
      hint?: string
      /** As for a question. */
      canUseBundled?: boolean
    }
  | { kind: "credentials-required"; request: CredentialsRequest }
  | { kind: "complete" }
  | { kind: "aborted"; reason: string }
