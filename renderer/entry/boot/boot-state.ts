/*
 * Folds the back end's boot events and two user actions into the one state that the boot screen
 * draws. A ready event lists the steps as pending, later events change a single step by its id,
 * and complete ends the run. A question or an error changes the phase until an answer, a retry or
 * a further event moves it on. The reducer is pure: telling the back end anything is left to the
 * caller.
 */
import type { BootEvent, BootStep, CredentialsRequest } from "../../../common/machine/boot.ts"

export type BootPhase = "idle" | "running" | "error" | "awaiting-credentials" | "complete" | "aborted"

export interface BootErrorInfo {
  /**
   * Null when the failure belongs to no step; no row is then marked.
   */
  stepId: string | null
  message: string
  hint?: string
  retryable: boolean
  canUseBundled?: boolean
}

export interface BootStepEntry extends BootStep {
  status: "pending" | "running" | "success" | "error"
  progressNote?: string
  /** What the step said when it last succeeded. */
  detail?: string
}

export interface BootScreenState {
  phase: BootPhase
  steps: BootStepEntry[]
  credentialsRequest: CredentialsRequest | null
  /**
   * Meaningful only together with the phase: step-start leaves an old error here, and the screen
   * shows it only while the phase is "error".
   */
  fatalError: BootErrorInfo | null
  abortReason: string | null
}

export const initialState: BootScreenState = {
  phase: "idle",
  steps: [],
  credentialsRequest: null,
  fatalError: null,
  abortReason: null,
}

/** The back end's events as they come, and two things that the user does. */
export type BootAction = BootEvent | { kind: "credentials-submitted" } | { kind: "retry" }

/**
 * Copies only the matching step. A null or unknown id changes nothing and raises no error.
 */
const updateStep = (steps: BootStepEntry[], stepId: string | null, change: Partial<BootStepEntry>) =>
  steps.map((step) => (step.id === stepId ? { ...step, ...change } : step))

export function reducer(state: BootScreenState, action: BootAction): BootScreenState {
  const { steps } = state
  switch (action.kind) {
    case "ready":
      // Begins from initialState, so a new list also drops any earlier error, question or abort
      // reason.
      return {
        ...initialState,
        phase: "running",
        steps: action.steps.map(({ id, label }) => ({ id, label, status: "pending" })),
      }
    case "step-start": {
      // The undefined has to be written out, since only a key that is present overwrites the old
      // note in the spread. An earlier detail stays.
      const change = { status: "running", progressNote: undefined } as const
      return { ...state, phase: "running", steps: updateStep(steps, action.stepId, change) }
    }
    case "step-progress":
      return { ...state, steps: updateStep(steps, action.stepId, { progressNote: action.message }) }
    case "step-success": {
      const change = { status: "success", detail: action.message, progressNote: undefined } as const
      return { ...state, steps: updateStep(steps, action.stepId, change) }
    }
    case "step-error": {
      // Takes the event's kind off, so that the rest can be stored as the error's own data.
      const { kind: _, ...error } = action
      const change = { status: "error", progressNote: undefined } as const
      return { ...state, phase: "error", fatalError: error, steps: updateStep(steps, error.stepId, change) }
    }
    case "credentials-required":
      return { ...state, phase: "awaiting-credentials", credentialsRequest: action.request }
    case "credentials-submitted":
      return { ...state, phase: "running", credentialsRequest: null }
    case "retry":
      // Only failed steps go back to pending; finished ones keep their success and their detail.
      return {
        ...state,
        phase: "running",
        fatalError: null,
        steps: steps.map((step) => (step.status === "error" ? { ...step, status: "pending" } : step)),
      }
    case "complete":
      return { ...state, phase: "complete", credentialsRequest: null }
    case "aborted":
      return { ...state, phase: "aborted", abortReason: action.reason }
    default:
      // Returns the same object for an unknown kind, so React sees no change of state.
      return state
  }
}
