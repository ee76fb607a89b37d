import type { Ref } from "react"

/** The system's dialog for a file, or with `multiple` for several. A control that looks like one opens it: `ref.current.click()`. */
export const FilePicker = ({
  ref,
  accept,
  multiple,
  onPick,
}: {
  ref: Ref<HTMLInputElement>
  accept: string
  multiple?: boolean
  onPick: (...files: [File, ...File[]]) => void
}) => (
  <input
    ref={ref}
    type="file"
    hidden
    accept={accept}
    multiple={multiple}
    onChange={({ target }) => {
      const [file, ...others] = target.files ?? []
      if (file) onPick(file, ...others)
      // The same file, corrected, must count as a new choice.
      target.value = ""
    }}
  />
)
