/*
 * Draws the token input with its verify button and shows one thing at a time beside it: the
 * confirmation of a valid token, a problem, or the steps for getting one. The text and the check's
 * state belong to the caller, which passes both back in after `onChange` and `onVerify`.
 */
import { CircleCheck, ExternalLink, KeyRound, ShieldCheck } from "lucide-react"
import { Button } from "../../../shell/kit/button.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { Input } from "../../../shell/kit/fields/input.tsx"
import { HelpNote } from "./help-note.tsx"

/**
 * Told apart by `status`, so `message` can be read only once the check is known to be invalid.
 */
export type TokenCheck =
  | { status: "idle" | "checking" }
  | { status: "valid"; username?: string | null }
  | { status: "invalid"; message: string }

/** The token of a Telegram bot, which can be tried before it is saved. */
export function TokenField({
  value,
  hasSavedToken,
  error,
  check,
  onChange,
  onVerify,
}: {
  value: string
  hasSavedToken: boolean
  /**
   * The complaint from saving, as opposed to the outcome of the check.
   */
  error?: string
  check: TokenCheck
  onChange: (token: string) => void
  /**
   * Takes no token, since the caller already holds the typed one. The button is disabled while
   * that is blank.
   */
  onVerify: () => void
}) {
  const isChecking = check.status === "checking"
  const isValid = check.status === "valid"
  // An invalid check's message wins over the error from saving. With a valid check neither is
  // shown, even if `error` is still set.
  const problem = check.status === "invalid" ? check.message : error
  return (
    <>
      <Field
        label="Token de Telegram"
        error={!isValid && problem}
        hint={
          isValid && (
            <span className="is-good inline-flex items-center gap-1 font-medium">
              <CircleCheck aria-hidden className="size-3.5" />
              Token válido{check.username && ` · @${check.username}`}
            </span>
          )
        }
      >
        <div className="flex gap-2">
          <Input
            type="password"
            spellCheck={false}
            placeholder={
              hasSavedToken ? "•••••••• guardado — pega uno nuevo para reemplazarlo" : "123456789:AAH4k…"
            }
            value={value}
            onChange={(event) => onChange(event.target.value)}
          />
          <Button variant="outline" busy={isChecking} disabled={!value.trim()} onClick={onVerify}>
            <ShieldCheck aria-hidden />
            Verificar
          </Button>
        </div>
      </Field>
      {!isValid && !problem && <TokenHelp hasSavedToken={hasSavedToken} />}
    </>
  )
}

/**
 * Seen while idle or checking with no problem to show. Leaving the field empty keeps the stored
 * token because the form's validation then sends none.
 */
const TokenHelp = ({ hasSavedToken }: { hasSavedToken: boolean }) => (
  <HelpNote icon={KeyRound} title="¿Cómo obtengo el token?">
    <ol className="steps">
      <li>
        En Telegram, abre{" "}
        <a href="https://t.me/BotFather" target="_blank" rel="noreferrer">
          @BotFather
          <ExternalLink aria-hidden />
        </a>{" "}
        y escribe <strong>/newbot</strong>.
      </li>
      <li>Sigue los pasos (nombre y usuario del bot).</li>
      <li>Copia el token que te entrega y pégalo aquí.</li>
    </ol>
    {hasSavedToken && <p>Ya tienes un token guardado. Déjalo vacío para conservarlo.</p>}
  </HelpNote>
)
