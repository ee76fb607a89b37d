import { type DragEvent, useState } from "react"

/** Other drags (a selected text, say) pass untouched. */
const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes("Files")

/** Makes an element take dropped files: `<div {...handlers}>`. A file never opens in the window, even when refused. */
export function useFileDrop(enabled: boolean, on_files: (files: File[]) => void) {
  const [is_dragging, setDragging] = useState(false)

  const handlers = {
    onDragEnter: (event: DragEvent) => {
      if (!carriesFiles(event)) return
      event.preventDefault()
      setDragging(enabled)
    },
    onDragOver: (event: DragEvent) => {
      if (!carriesFiles(event)) return
      event.preventDefault()
      event.dataTransfer.dropEffect = enabled ? "copy" : "none"
    },
    onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
      const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget)
      if (!isInside) setDragging(false)
    },
    onDrop: (event: DragEvent) => {
      if (!carriesFiles(event)) return
      event.preventDefault()
      setDragging(false)
      if (enabled) on_files([...event.dataTransfer.files])
    },
  }
  return { is_dragging, handlers }
}
