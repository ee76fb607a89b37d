import { create, type StoreApi } from "zustand"
import type { CategoryRow, PackagingRow } from "../../common/catalogue/products.ts"
import { failureText } from "../shell/http/api-error.ts"

/** "convert" turns a base product into a presentation of another. */
export type FormMode = "create" | "edit" | "convert"

/** One form of the catalogue. A window mounts each form once, and anything in it may open that form. */
export interface FormStore<Created = unknown> {
  isOpen: boolean
  mode: FormMode
  editId: number | null
  /** Counts the openings: each one starts from fresh values. */
  opening: number
  /** While true the form neither closes nor opens on another record. */
  isSaving: boolean
  /** Why the last save failed. */
  error: string | null
  onCreated?(record: Created): void
  /** Without an id every mode is "create". */
  open(mode: FormMode, id?: number | null, onCreated?: (record: Created) => void): void
  openCreate(onCreated?: (record: Created) => void): void
  openEdit(id: number): void
  close(): void
  /** Closes the form when the work is done; keeps it, with the reason, when it fails. */
  save(work: () => Promise<void>, fallbackError: string): Promise<void>
}

const formState = <Created>(
  set: (change: Partial<FormStore<Created>>) => void,
  get: StoreApi<FormStore<Created>>["getState"],
): FormStore<Created> => ({
  isOpen: false,
  mode: "create",
  editId: null,
  opening: 0,
  isSaving: false,
  error: null,
  open: (mode, id, onCreated) => {
    if (get().isSaving) return
    const subject = id && mode !== "create" ? { mode, editId: id } : { mode: "create" as const, editId: null }
    set({ ...subject, isOpen: true, opening: get().opening + 1, error: null, onCreated })
  },
  openCreate: (onCreated) => get().open("create", null, onCreated),
  openEdit: (id) => get().open("edit", id),
  close: () => {
    if (!get().isSaving) set({ isOpen: false })
  },
  save: async (work, fallbackError) => {
    // A dialog still takes keys while it fades out.
    if (get().isSaving || !get().isOpen) return
    set({ isSaving: true, error: null })
    try {
      await work()
      set({ isSaving: false, isOpen: false })
    } catch (failure) {
      set({ isSaving: false, error: failureText(failure, fallbackError) })
    }
  },
})

export const useInventoryFormStore = create<FormStore>(formState)
export const useComboFormStore = create<FormStore>(formState)
export const usePackagingFormStore = create<FormStore<PackagingRow>>(formState)
export const useCategoryFormStore = create<FormStore<CategoryRow>>(formState)

export const useVariantFormStore = create<FormStore & { openConvert(id: number): void }>((set, get) => ({
  ...formState(set, get),
  openConvert: (id) => get().open("convert", id),
}))
