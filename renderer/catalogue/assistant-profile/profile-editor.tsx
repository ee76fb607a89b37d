/*
 * Edits one sheet as a form, lets the AI fill in what is missing, and saves it joined with what
 * others changed meanwhile. The form, the marks of proposed data and the question about unsaved
 * changes share one state, updated by functions so that a late AI answer builds on the latest
 * typing. The sheet as first read is kept aside, both to tell whether anything changed and as the
 * basis for the merge. Closing runs through the guard set here, except for the discard button,
 * which calls the store directly.
 */
import { Sparkles } from "lucide-react"
import { type FormEvent, useEffect, useState } from "react"
import type { AssistantProfile } from "../../../common/catalogue/assistant-profile.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { FormButtons } from "../../shell/forms/form-dialog.tsx"
import { keepOthersChanges } from "../../shell/forms/record-form.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { DialogFooter } from "../../shell/kit/layers/dialog.tsx"
import { AttributesEditor } from "./attributes-editor.tsx"
import { AiMark, FieldBlock } from "./field-block.tsx"
import {
  type AssistantProfileForm,
  applySuggestion,
  countMarks,
  diffSuggestion,
  EMPTY_MARKS,
  isProfileDirty,
  isProfileEmpty,
  PROFILE_LIMITS,
  type ProfileErrors,
  toProfileForm,
  validateProfileForm,
} from "./profile-form.ts"
import { getAssistantProfile, suggestAssistantProfile, updateAssistantProfile } from "./profile-service.ts"
import { type CloseGuard, useAssistantProfileStore } from "./profile-store.ts"
import { RelatedEditor } from "./related-editor.tsx"
import { TagInput } from "./tag-input.tsx"

/**
 * Shared by the label, the textarea and the focus call. FieldBlock derives the hint's id from it,
 * and aria-describedby relies on that same ending.
 */
const DESCRIPTION = "ap-description"

export function ProfileEditor({
  productId,
  profile,
  closeGuard,
  close,
}: {
  /**
   * The id of the base product, also when a presentation was opened.
   */
  productId: number
  /**
   * Null gives a blank form.
   */
  profile: AssistantProfile | null
  closeGuard: CloseGuard
  close: () => void
}) {
  const store = useAssistantProfileStore()
  // Worked out once on mount. A later profile prop neither resets the form nor moves the basis of
  // the merge.
  const [saved] = useState(() => toProfileForm(profile))
  // Kept together so that a suggestion replaces form and marks in one step, and an edit takes the
  // question away with it.
  const [{ form, marks, isConfirming }, setState] = useState({
    ...{ form: saved, marks: EMPTY_MARKS },
    isConfirming: false,
  })
  const [errors, setErrors] = useState<ProfileErrors>({})
  // Text in a tag field that is not a tag yet. It is not part of the form, so without this flag
  // closing would lose it unasked.
  const [hasDraft, setDraft] = useState(false)
  const [isSuggesting, run] = useRunning()
  const isDirty = hasDraft || isProfileDirty(form, saved)
  const isEmpty = isProfileEmpty(form)
  // Counts only marks whose data is still in the form: when proposed tags are removed, the number
  // in the notice goes down.
  const marked = countMarks(marks, form)

  // Set again whenever its inputs change, since the function sees only the values of its own
  // render. The cleanup puts back the permissive guard, so an unmounted editor cannot keep the
  // dialog from closing.
  useEffect(() => {
    closeGuard.current = () => {
      // With nothing to lose, or with a save already running, no question is asked here.
      if (!isDirty || store.isSaving) return true
      // What is being typed becomes a tag first: a change would take the question away again.
      if (hasDraft) (document.activeElement as HTMLElement).blur()
      // Swaps the footer for the question. The false returned next is what keeps the dialog open.
      setState((state) => ({ ...state, isConfirming: true }))
      return false
    }
    return () => {
      closeGuard.current = () => true
    }
  }, [closeGuard, isDirty, hasDraft, store.isSaving])

  // Merges into the latest form instead of the rendered one, so two calls in a row don't undo each
  // other. It also withdraws the question: whoever edits on has answered it.
  const change = (fields: Partial<AssistantProfileForm>) =>
    setState((state) => ({ ...state, form: { ...state.form, ...fields }, isConfirming: false }))

  const suggest = () =>
    run(async () => {
      try {
        const suggestion = await suggestAssistantProfile(productId)
        // Into the form as it is by now.
        setState(({ form: before }) => {
          // Only what is missing is added, so the difference between before and after is exactly
          // what the AI brought. The new marks replace those of an earlier proposal.
          const after = applySuggestion(before, suggestion)
          return { form: after, marks: diffSuggestion(before, after), isConfirming: false }
        })
      } catch (failure) {
        // The form is untouched on failure, and the same button can be used again.
        toastFailure(failure, "La IA no pudo proponer la ficha")
      }
    })

  const save = (event: FormEvent) => {
    event.preventDefault()
    const checked = validateProfileForm(form)
    // A check yields either a payload or errors; a passing one clears the old messages.
    setErrors(checked.payload ? {} : checked.errors)
    // Pressing Enter can submit the form too, so an unchanged sheet is stopped here as well.
    if (!checked.payload || !isDirty) return
    void store.save(async () => {
      try {
        // Read again right before writing, because the sheet may have changed on the service since
        // it was opened.
        const now = toProfileForm(await getAssistantProfile(productId))
        // Three versions are needed to tell who changed what: the one first read, the one typed
        // here and the one stored now.
        const joined = keepOthersChanges({ first: saved, typed: form, now })
        // Each side can be valid alone and the joined form not, so it is checked again. The error
        // thrown on failure ends in the catch below and nothing is written.
        const { payload } = validateProfileForm(joined)
        if (!payload) throw new Error("Otra persona cambió la ficha: ciérrala y ábrela de nuevo.")
        await updateAssistantProfile(productId, payload)
        toast.fire({ icon: "success", title: "Ficha del asistente guardada" })
      } catch (failure) {
        toastFailure(failure, "No se pudo guardar la ficha")
        // Tells the store that the save failed, so the sheet stays open with what was typed.
        return false
      }
    }, "")
  }

  // Props common to both tag fields. The id, such as ap-uses, has to equal the one given to the
  // surrounding FieldBlock, whose label points to it.
  const tagsOf = (field: "uses" | "aliases") => ({
    ...{ id: `ap-${field}`, tags: form[field], suggested: marks[field], onDraft: setDraft },
    onChange: (tags: string[]) => change({ [field]: tags }),
  })

  return (
    <form noValidate onSubmit={save}>
      {isEmpty ? (
        <AiInvite isPending={isSuggesting} onAccept={suggest} />
      ) : (
        marked > 0 && (
          <Alert>
            La IA propuso {formatCount(marked, "dato", "datos")} (resaltados). Revísalos y quita lo que no
            aplique antes de guardar.
          </Alert>
        )
      )}
      <FieldBlock
        id={DESCRIPTION}
        title="Qué es"
        hint="En una o dos frases, como se lo explicarías a un cliente."
        error={errors.description}
      >
        <div className="relative">
          {marks.description && <AiMark />}
          <Textarea
            id={DESCRIPTION}
            autoFocus
            rows={3}
            className={marks.description ? "suggested" : undefined}
            aria-describedby={`${DESCRIPTION}-hint`}
            aria-invalid={errors.description ? true : undefined}
            maxLength={PROFILE_LIMITS.description}
            placeholder="Ej: Contenedor de icopor con dos compartimentos, ideal para hamburguesa con papas."
            value={form.description}
            onChange={(event) => {
              change({ description: event.target.value })
              // The description's mark is a plain flag, not a set of texts, so it has to be
              // cleared by hand once the text is edited.
              setState((state) => ({ ...state, marks: { ...state.marks, description: false } }))
            }}
          />
          <small className="counter">
            {form.description.length}/{PROFILE_LIMITS.description}
          </small>
        </div>
      </FieldBlock>
      <FieldBlock
        id="ap-uses"
        title="Para qué sirve"
        hint="Usos o necesidades que resuelve. Así lo encuentra cuando el cliente dice «necesito algo para…»."
      >
        <TagInput
          {...tagsOf("uses")}
          placeholder="Ej: hamburguesa con papas, domicilio — Enter para agregar"
        />
      </FieldBlock>
      <AttributesEditor
        attributes={form.attributes}
        suggested={marks.attributes}
        error={errors.attributes}
        onChange={(attributes) => {
          change({ attributes })
          // Drops the attributes' error, which spoke of the list before this edit, and keeps the
          // description's.
          setErrors(({ description }) => ({ description }))
        }}
      />
      <FieldBlock
        id="ap-aliases"
        title="Cómo lo piden los clientes"
        hint="Nombres coloquiales o de marca con los que te lo piden."
      >
        <TagInput
          {...tagsOf("aliases")}
          placeholder="Ej: portacomida, caja de hamburguesa — Enter para agregar"
        />
      </FieldBlock>
      <RelatedEditor
        productId={productId}
        related={form.related}
        onChange={(related) => change({ related: [...related] })}
      />
      {isConfirming ? (
        <DialogFooter className="items-center">
          <span className="mr-auto" role="alert">
            Tienes cambios sin guardar.
          </span>
          <Button variant="destructive" onClick={store.close}>
            Descartar
          </Button>
          <Button
            autoFocus
            variant="outline"
            onClick={() => {
              // Changes no field; it is called only to withdraw the question and bring back the
              // usual footer.
              change({})
              // The pressed button disappears with the question, so the focus needs a new place.
              document.getElementById(DESCRIPTION)?.focus()
            }}
          >
            Seguir editando
          </Button>
        </DialogFooter>
      ) : (
        <DialogFooter>
          {!isEmpty && (
            <Button
              variant="ghost"
              className="mr-auto"
              busy={isSuggesting}
              busyLabel="Pensando…"
              onClick={suggest}
            >
              <Sparkles aria-hidden />
              Completar con IA
            </Button>
          )}
          <FormButtons
            store={{ isSaving: store.isSaving, close }}
            submitLabel="Guardar ficha"
            canSubmit={isDirty}
          />
        </DialogFooter>
      )}
    </form>
  )
}

/**
 * Stands in for the footer's AI button while the form is empty. Both run the same suggestion and
 * share its busy state.
 */
const AiInvite = ({ isPending, onAccept }: { isPending: boolean; onAccept: () => void }) => (
  <div className="ai-invite">
    <Sparkles aria-hidden />
    <p>
      <strong>Empieza con una propuesta</strong>
      La IA llena la ficha con lo que sabe del producto, y tú la revisas.
    </p>
    <Button variant="outline" busy={isPending} busyLabel="Pensando…" onClick={onAccept}>
      Completar con IA
    </Button>
  </div>
)
