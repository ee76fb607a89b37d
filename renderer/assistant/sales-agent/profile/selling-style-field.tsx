/*
 * Draws one limited text box for each entry of `STYLE_STAGES`, in that order, with chips that add
 * ready-made sentences. It holds no state: typing and chips alike report the field's whole new
 * text through `onChange`, and whether an idea counts as added is read back from the text itself.
 */
import { Check, Plus } from "lucide-react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import type { AgentSettingsErrors, AgentSettingsForm } from "./agent-form.ts"
import { STYLE_STAGES } from "./agent-options.ts"
import { appendExample, MAX_STYLE_LENGTH } from "./agent-values.ts"
import { LimitedText } from "./limited-text.tsx"

/**
 * Follows the `field` names in `STYLE_STAGES`, so a stage added there needs a field of the same
 * name in `AgentSettingsForm`, or the `Pick` below stops compiling.
 */
type StyleField = (typeof STYLE_STAGES)[number]["field"]

/** The way through a sales chat, from the greeting to the good-bye. */
export const SellingStyleField = ({
  values,
  errors,
  onChange,
}: {
  values: Pick<AgentSettingsForm, StyleField>
  errors: AgentSettingsErrors
  onChange: (field: StyleField, text: string) => void
}) => (
  <ol className="style-stages">
    {STYLE_STAGES.map(({ field, label, hint, placeholder, icon: Icon, ideas }) => {
      // An idea is found by its exact wording: change one letter of it in the box and its chip can
      // be pressed again.
      const text = values[field]
      return (
        <li key={field}>
          <i aria-hidden className={joinClasses("tile rounded-full", text.trim() && "info")}>
            <Icon />
          </i>
          <LimitedText
            name={field}
            label={label}
            help={hint}
            value={text}
            max={MAX_STYLE_LENGTH}
            error={errors[field]}
            placeholder={placeholder}
            onChange={(text) => onChange(field, text)}
          >
            <div className="ideas toggle-chips">
              <small>Ideas</small>
              {Object.entries(ideas).map(([name, idea]) => (
                <Idea
                  key={name}
                  name={name}
                  idea={idea}
                  isAdded={text.includes(idea)}
                  onAdd={() => onChange(field, appendExample(text, idea))}
                />
              ))}
            </div>
          </LimitedText>
        </li>
      )
    })}
  </ol>
)

/**
 * `type="button"` keeps a chip from submitting the form around it.
 */
const Idea = ({
  name,
  idea,
  isAdded,
  onAdd,
}: {
  name: string
  idea: string
  isAdded: boolean
  onAdd: () => void
}) => (
  <button
    type="button"
    disabled={isAdded}
    aria-pressed={isAdded}
    aria-label={`${isAdded ? "Ya agregada" : "Agregar idea"}: ${idea}`}
    title={idea}
    onClick={onAdd}
  >
    {isAdded ? <Check aria-hidden /> : <Plus aria-hidden />}
    {name}
  </button>
)
