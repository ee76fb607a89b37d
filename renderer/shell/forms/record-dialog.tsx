import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"
import { Button } from "../kit/button.tsx"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../kit/layers/dialog.tsx"
import { FormDialog } from "./form-dialog.tsx"
import type { FormStore } from "./form-store.ts"
import { FreshRead, Waiting } from "./fresh-read.tsx"

/** For `read`, where the server gives a record in its list only. */
export const fromList =
  <Row extends { id: number }>(readList: () => Promise<Row[]>) =>
  async (id: number): Promise<Row> => {
    const stored = (await readList()).find((row) => row.id === id)
    if (!stored) throw new Error("Ya no está en la lista.")
    return stored
  }

/** The dialog that creates a record or edits one, which it reads first. If that fails it turns into a notice. */
export function RecordDialog<Stored>({
  store,
  icon,
  title,
  description,
  read,
  unread,
  className,
  children,
}: {
  store: FormStore
  /** Before the title. */
  icon?: LucideIcon
  title: string
  description?: string
  read: (id: number) => Promise<Stored>
  unread: { title: string; text: string }
  className?: string
  /** The form; a new record's gets nothing. */
  children: (stored?: Stored) => ReactNode
}) {
  const { editId } = store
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
        <FreshRead read={() => read(editId)} text={unread.text} waiting={headed(<Waiting />)} failed={failed}>
          {(stored) => headed(children(stored))}
        </FreshRead>
      ) : (
        headed(children())
      )}
    </FormDialog>
  )
}
