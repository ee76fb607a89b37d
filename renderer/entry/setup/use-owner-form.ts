import { zodResolver } from "@hookform/resolvers/zod"
import { useState } from "react"
import { useForm } from "react-hook-form"
import type { FirstOwner } from "../../../common/access/entry.ts"
import { setupSchema } from "./setup-schema.ts"

const EMPTY = { company_name: "", name: "", lastname: "", email: "", password: "", confirmPassword: "" }

export type OwnerForm = ReturnType<typeof useOwnerForm>

/** The form of a new owner. Once `send` has succeeded it stays busy: its screen is about to go. */
export function useOwnerForm(
  send: (owner: FirstOwner) => Promise<void>,
  explain: (failure: unknown) => string,
) {
  const { register, handleSubmit, formState } = useForm({
    resolver: zodResolver(setupSchema),
    defaultValues: EMPTY,
  })
  const [isSubmitting, setSubmitting] = useState(false)
  const [setupError, setSetupError] = useState({ message: "" })
  const clearError = () => setSetupError({ message: "" })

  const onSubmit = handleSubmit(async ({ confirmPassword: _, ...owner }) => {
    clearError()
    setSubmitting(true)
    try {
      await send(owner)
    } catch (failure) {
      setSetupError({ message: explain(failure) })
      setSubmitting(false)
    }
  })

  return { register, errors: formState.errors, isSubmitting, setupError, clearError, onSubmit }
}
