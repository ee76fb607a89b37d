/*
 * Holds the form and the steps of a move to the cloud. A valid submit runs `move`, which shows
 * progress, sends the form through the bridge and ends in a result or an error text. The caller's
 * onMoving is told when the work begins and when it is over, so that it can hold its dialog open
 * meanwhile.
 */
import { zodResolver } from "@hookform/resolvers/zod"
import { useState } from "react"
import { useForm } from "react-hook-form"
import type { CloudMigrationResult } from "../../../../common/integrations/cloud-move.ts"
import { reconnectionSchema, setupSchema } from "../../../entry/setup/setup-schema.ts"
import { bridge } from "../../../shell/bridge.ts"
import { failureText } from "../../../shell/http/api-error.ts"
import { getKnownProfile } from "../../../shell/profile/profile.ts"

export type MoveStep = "intro" | "credentials" | "progress" | "result"
export type Moved = Extract<CloudMigrationResult, { success: true }>

const FAILED = "Ocurrió un error inesperado durante la migración."

/** The steps of one move. It begins anew at each opening, and nothing that is read meanwhile touches the form. */
export function useCloudMove(alreadyMigrated: boolean, onMoving: (isMoving: boolean) => void) {
  // A profile that is not known, or lacks a name, gives empty fields instead of undefined, which
  // keeps the inputs controlled from the first render.
  const { companyProfile, userProfile } = getKnownProfile()
  const form = useForm({
    resolver: zodResolver(alreadyMigrated ? reconnectionSchema : setupSchema),
    defaultValues: {
      company_name: companyProfile?.primary?.name ?? "",
      name: userProfile?.name ?? "",
      lastname: userProfile?.lastname ?? "",
      ...{ email: "", password: "", confirmPassword: "" },
    },
  })
  const [step, setStep] = useState<MoveStep>("intro")
  const [moved, setMoved] = useState<Moved>()
  const [submitError, setSubmitError] = useState("")

  // Both submit and retry come here, but only submit validates first; retry sends the values the
  // form still holds. onMoving(false) is reached after a refusal and after a thrown failure too,
  // because the catch block swallows the latter. Without that the dialog could not be closed
  // again.
  const move = async () => {
    setStep("progress")
    setSubmitError("")
    onMoving(true)
    // The repeated password serves the form alone and is left out of what is sent.
    const { confirmPassword: _, ...input } = form.getValues()
    try {
      const result = await bridge().config.migrateToCloud(input)
      if (result.success) {
        setMoved(result)
        setStep("result")
      } else {
        // A retryable refusal leaves the step at "progress" with the error set.
        setSubmitError(result.message || FAILED)
        // The account stands: only the upload is made again, with the same data.
        if (!result.retryable) setStep("credentials")
      }
    } catch (failure) {
      setSubmitError(failureText(failure, FAILED))
      setStep("credentials")
    }
    onMoving(false)
  }

  return {
    form,
    step,
    moved,
    submitError,
    clearError: () => setSubmitError(""),
    goToCredentials: () => {
      setSubmitError("")
      setStep("credentials")
    },
    backToIntro: () => setStep("intro"),
    submit: form.handleSubmit(move),
    retry: move,
  }
}
