/*
 * Edits the agent's name and previews the greeting as it is typed. While the name is blank the
 * preview uses the example name, but the field stays empty, and onChange gets the text untrimmed.
 */
import { Field } from "../../../shell/kit/fields/field.tsx"
import { Input } from "../../../shell/kit/fields/input.tsx"
import { MAX_BOT_NAME_LENGTH } from "./agent-form.ts"

const EXAMPLE_NAME = "Valentina"

/** The agent's name, and how a customer sees it. */
export function AgentNameField({
  value,
  error,
  onChange,
}: {
  value: string
  error?: string
  onChange: (name: string) => void
}) {
  // Never empty, which the avatar relies on when it takes the first character. Spreading the
  // string splits it by code points, so an emoji at the start isn't cut in half.
  const shown = value.trim() || EXAMPLE_NAME
  return (
    <>
      <Field label="Nombre del agente" error={error}>
        <Input
          maxLength={MAX_BOT_NAME_LENGTH}
          placeholder={`Ej: ${EXAMPLE_NAME}`}
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
      </Field>
      <figure className="agent-preview">
        <figcaption>Así se presenta en el chat</figcaption>
        <i className="avatar" aria-hidden>
          {[...shown][0]!.toUpperCase()}
        </i>
        <small>{shown} · Agente de ventas</small>
        <p>
          ¡Hola! Soy <strong>{shown}</strong>, ¿en qué te ayudo hoy?
        </p>
      </figure>
    </>
  )
}
