import type { ReactNode, Ref } from "react"
import { createPortal } from "react-dom"

/** Pictures are taken of this copy, so that they never depend on the size of the viewer. */
export const HiddenReceipt = ({ ref, children }: { ref: Ref<HTMLDivElement>; children: ReactNode }) =>
  createPortal(
    <div className="hidden-receipt" aria-hidden>
      <div ref={ref}>{children}</div>
    </div>,
    document.body,
  )

/** The library is loaded by the first picture: most documents are only looked at. */
export async function receiptImage(receipt: HTMLElement | null): Promise<Blob | null> {
  if (!receipt) return null
  const { toBlob } = await import("html-to-image")
  // The receipt is set in the system's own faces: there is no font to fetch.
  return toBlob(receipt, { pixelRatio: 2, backgroundColor: "#ffffff", skipFonts: true })
}
