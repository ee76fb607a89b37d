import { useEffect, useRef } from "react"
import rules from "./ticket-print.css?raw"

/** Lays a receipt out for 80 mm paper. The rules set the page's size, so they last only as long as the receipt. */
export function TicketPrintStyles() {
  const page = useRef<HTMLStyleElement>(null)

  // A roll has no page height, and CSS has no word for that: the page is made as long as what it holds.
  useEffect(() => {
    const printing = matchMedia("print")
    const fitPage = () => {
      if (printing.matches && page.current)
        page.current.textContent = `@page { size: 80mm ${document.body.scrollHeight + 1}px }`
    }
    printing.addEventListener("change", fitPage)
    return () => printing.removeEventListener("change", fitPage)
  }, [])

  return (
    <>
      <style media="print">{rules}</style>
      <style media="print" ref={page} />
    </>
  )
}
