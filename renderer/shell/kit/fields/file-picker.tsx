import type { Ref } from "react"

/** The system's dialog for one file. A control that looks like one opens it: `ref.current.click()`. */
export const FilePicker = ({
  ref,
  accept,
  onPick,
}: {
  ref: Ref<HTMLInputElement>
  accept: string
  onPick: (file: File) => void
}) => (
  <input
    ref={ref}
    type="file"
    hidden
    accept={accept}
    onChange={({ target }) => {
      const file = target.files?.[0]
      if (file) onPick(file)
      // The same file, corrected, must count as a new choice.
      target.value = ""
    }}
  />
)
