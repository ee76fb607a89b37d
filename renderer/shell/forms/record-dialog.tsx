/*
 * Shows one form for two cases: with an `editId` the record is read before its fields are mounted,
 * and without one the form starts from `NOTHING_STORED`. A submit passes through `store.save`,
 * then the form's own `save`, which reads the record once more and joins what others have changed,
 * and last the caller's `save`. Its answer goes to `store.onCreated`, unless it is `false`.
 */
import type { LucideIcon } from "lucide-react"
import type { ComponentProps, ReactNode } from "react"
import type { FieldValues } from "react-hook-form"
import { Button } from "../kit/button.tsx"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../kit/layers/dialog.tsx"
import { DialogForm, FormDialog } from "./form-dialog.tsx"
import type { FormStore } from "./form-store.ts"
import { Waiting } from "./fresh-read.tsx"
import {
  NOTHING_STORED,
  type OpenRecord,
  RecordRead,
  type RecordShape,
  useRecordForm,
} from "./record-form.tsx"

/** For `read`, where the server gives a record in its list only. */
export const fromList =
  <Row extends { id: number }>(readList: () => Promise<Row[]>) =>
  async (id: number): Promise<Row> => {
    // The whole list is read at each call, when the form opens and again when it saves. A
    // `readList` that answers from memory would hide what others have changed since.
    const stored = (await readList()).find((row) => row.id === id)
    // Answering undefined instead would pass for a new record: the form's `save` would then join
    // nothing and send the values as they are.
    if (!stored) throw new Error("Ya no está en la lista.")
    return stored
  }

interface RecordFieldsProps<Stored, Values extends FieldValues, Created>
  extends RecordShape<Stored | undefined, Values>,
    Omit<ComponentProps<typeof DialogForm>, "store" | "form" | "onSubmit" | "children" | "canSubmit"> {
  /** Whoever opened it to create gets what `save` answers. */
  store: FormStore<Created>
  /** Sends the values; a new record has nothing stored. Answering `false` keeps the form open. */
  save: (values: Values, stored: Stored | undefined) => Promise<NoInfer<Created> | false>
  /** For a failure that has no text of its own. */
  failed: string
  mode?: Parameters<typeof useRecordForm>[2]
  canSubmit?: (values: Values, stored: Stored | undefined) => boolean
  /** The fields. */
  children: ReactNode | ((stored?: Stored) => ReactNode)
}

/** The dialog that creates a record or edits one, which it reads first. If that fails it turns into a notice. */
export function RecordDialog<Stored, Values extends FieldValues, Created>({
  icon,
  title,
  description,
  read,
  unread,
  className,
  ...fields
}: RecordFieldsProps<Stored, Values, Created> & {
  /** Before the title. */
  icon?: LucideIcon
  title: string
  description?: string
  read: (id: number) => Promise<Stored>
  unread: { title: string; text: string }
  className?: string
}) {
  const { store } = fields
  const { editId } = store
  // The heading is drawn inside each state, not around them all, so that a failed read can put
  // `unread.title` in its place.
  const headed = (content: ReactNode) => (
    <>
      <DialogHeader>
        <DialogTitle icon={icon}>{title}</DialogTitle>
        {description && <DialogDescription>{description}</DialogDescription>}
      </DialogHeader>
      {content}
    </>
  )
  const failed = (notice: ReactNode) => (
    <>
      <DialogHeader>
        <DialogTitle>{unread.title}</DialogTitle>
      </DialogHeader>
      {notice}
      <DialogFooter>
        <Button variant="outline" onClick={store.close}>
          Cerrar
        </Button>
      </DialogFooter>
    </>
  )
  return (
    <FormDialog store={store} className={className}>
      {editId ? (
        <RecordRead<Stored | undefined>
          read={() => read(editId)}
          text={unread.text}
          waiting={headed(<Waiting />)}
          failed={failed}
        >
          {(record) => headed(<RecordFields record={record} {...fields} />)}
        </RecordRead>
      ) : (
        headed(<RecordFields record={NOTHING_STORED} {...fields} />)
      )}
    </FormDialog>
  )
}

/**
 * Mounted only when the record is there, because `useRecordForm` fills the form from the first
 * record it is given.
 */
function RecordFields<Stored, Values extends FieldValues, Created>({
  record,
  store,
  save: send,
  failed,
  mode,
  canSubmit,
  children,
  ...rest
}: RecordFieldsProps<Stored, Values, Created> & { record: OpenRecord<Stored | undefined> }) {
  const { schema, toValues: valuesOf, workedOut, together, ...button } = rest
  // `typedName` replaces the stored name at opening and again at saving, so by itself it does not
  // make the name a touched field.
  const toValues = (stored: Stored | undefined) => ({
    ...valuesOf(stored),
    ...(store.typedName && { name: store.typedName }),
  })
  const { form, save } = useRecordForm(record, { schema, toValues, workedOut, together }, mode)
  // May run twice in one submit, when the server finds the record outdated. The refused try throws
  // before `onCreated`, which so hears only of the one that went through.
  const sendAndTell = async (values: Values, stored: Stored | undefined) => {
    const saved = await send(values, stored)
    if (saved !== false) store.onCreated?.(saved)
    return saved
  }
  // `form.watch()` draws the fields again at every change, but is called only if there is a
  // `canSubmit` to ask.
  return (
    <DialogForm
      store={store}
      form={form}
      onSubmit={(values) => store.save(() => save(values, sendAndTell), failed)}
      canSubmit={!canSubmit || canSubmit(form.watch(), record.stored)}
      {...button}
    >
      {typeof children === "function" ? children(record.stored) : children}
    </DialogForm>
  )
}
