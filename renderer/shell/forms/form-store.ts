import { useState } from "react"
import { create, useStore } from "zustand"
import { failureText, mayClose } from "../http/api-error.ts"
import { toastFailure } from "./alert-failure.ts"

/** "convert" makes a stored record into one of another kind. */
export type FormMode = "create" | "edit" | "convert"

/** What a dialog that sends needs, whatever it is opened on. */
export interface DialogState {
  isOpen: boolean
  /** Counts the openings: each one starts from fresh values. */
  opening: number
  /** While true the form neither closes nor opens on another record. */
  isSaving: boolean
  /** Why the last save failed. */
  error: string | null
  setError(error: string | null): void
  close(): void
  /**
   * Does the work, then closes the form. If the work fails, the form stays open and shows the reason. If it returns
   * `false`, for example after a "No" to "¿Guardar?", the form stays open without one.
   */
  save(work: () => Promise<unknown>, fallbackError: string): Promise<void>
}

/** One form. A window mounts it once, and anything in the window may open it. */
export interface FormStore<Created = unknown, Subject = unknown> extends DialogState {
  mode: FormMode
  editId: number | null
  /** What `openFor` was given. */
  subject?: Subject
  onCreated?(record: Created): void
  /** What was looked for in the list that lacks it: a new record begins with it. */
  typedName?: string
  /** The name of the field in which the work begins, where it isn't the first. */
  startIn?: string
  /** Without an id every mode is "create". */
  open(mode: FormMode, id?: number | null): void
  openCreate(onCreated?: (record: Created) => void, typedName?: string): void
  openEdit(id: number, startIn?: string): void
  /** For a form about something: the customer of an advance, the account of a transfer. */
  openFor(subject: Subject): void
}

/** What one opening doesn't leave to the next. */
const BLANK = {
  mode: "create",
  editId: null,
  subject: undefined,
  onCreated: undefined,
  typedName: undefined,
  startIn: undefined,
} as const

export const createFormStore = <Created = unknown, Subject = unknown>() =>
  create<FormStore<Created, Subject>>((set, get) => {
    const show = (on: Partial<FormStore<Created, Subject>>) => {
      if (get().isSaving) return
      set({ ...BLANK, ...on, isOpen: true, opening: get().opening + 1, error: null })
    }
    return {
      ...BLANK,
      isOpen: false,
      opening: 0,
      isSaving: false,
      error: null,
      open: (mode, id) => show(id && mode !== "create" ? { mode, editId: id } : {}),
      openCreate: (onCreated, typedName) => show({ onCreated, typedName }),
      openEdit: (id, startIn) => show({ mode: "edit", editId: id, startIn }),
      openFor: (subject) => show({ subject }),
      setError: (error) => set({ error }),
      close: () => {
        if (!get().isSaving) set({ isOpen: false })
      },
      save: async (work, fallbackError) => {
        // A second press may have been on its way when the form closed.
        if (get().isSaving || !get().isOpen) return
        set({ isSaving: true, error: null })
        try {
          const isGivenUp = (await work()) === false
          set({ isSaving: false, isOpen: isGivenUp })
        } catch (failure) {
          const isOver = mayClose(failure)
          if (isOver) toastFailure(failure, fallbackError)
          set({
            isSaving: false,
            isOpen: !isOver,
            error: isOver ? null : failureText(failure, fallbackError),
          })
        }
      },
    }
  })

/** The store of a form that only one component opens; it ends with that component. */
export function useFormStore<Created = unknown, Subject = unknown>() {
  const [store] = useState(() => createFormStore<Created, Subject>())
  return useStore(store)
}
