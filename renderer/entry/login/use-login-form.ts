import { zodResolver } from "@hookform/resolvers/zod"
import { useMutation } from "@tanstack/react-query"
import { useForm } from "react-hook-form"
import { z } from "zod"
import { login } from "../../shell/profile/sign-in-service.ts"
import { enter } from "../enter.ts"
import { signInError } from "./sign-in-error.ts"

const loginSchema = z.object({
  username: z.string().regex(/\S/, "Escribe tu correo o nombre de usuario"),
  password: z.string().min(1, "Escribe tu contraseña"),
})

/** Answers whether the dashboard is opening. */
const useLoginMutation = () =>
  useMutation({
    mutationFn: async (credentials: z.infer<typeof loginSchema>) => {
      const token = (await login(credentials))?.payload?.access_token
      if (!token) return false
      await enter(credentials.username.trim(), token)
      return true
    },
  })

export function useLoginForm() {
  const { register, handleSubmit, setValue, setFocus, formState } = useForm({
    resolver: zodResolver(loginSchema),
    defaultValues: { username: "", password: "" },
  })
  const signIn = useLoginMutation()
  return {
    register,
    setValue,
    setFocus,
    errors: formState.errors,
    isSubmitting: signIn.isPending || signIn.data === true,
    loginError: signIn.isError ? signInError(signIn.error) : { text: "" },
    clearError: () => {
      if (signIn.isError) signIn.reset()
    },
    onSubmit: handleSubmit((credentials) =>
      // Ready to be typed again.
      signIn.mutate(credentials, { onError: () => setFocus("password", { shouldSelect: true }) }),
    ),
  }
}
