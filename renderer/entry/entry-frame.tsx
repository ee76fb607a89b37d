import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"
import { Alert } from "../shell/kit/alert.tsx"
import { joinClasses } from "../shell/kit/join-classes.ts"
import { Awning } from "./awning.tsx"

/** What the windows on the way in share. `long` is for forms that need the room: their heading takes one row. */
export function EntryFrame({ long = false, children }: { long?: boolean; children: ReactNode }) {
  return (
    <div className={joinClasses("entry", long && "long")}>
      <Awning />
      <main>{children}</main>
      {!long && <footer>Sistema de Punto de Venta Profesional</footer>}
    </div>
  )
}

export function EntryHeading({
  icon: Icon,
  title,
  children,
}: {
  icon: LucideIcon
  title: string
  children: ReactNode
}) {
  return (
    <header>
      <span className="mark">
        <Icon aria-hidden />
      </span>
      <div>
        <h1>{title}</h1>
        <p className="quiet">{children}</p>
      </div>
    </header>
  )
}

const bringIntoView = (banner: HTMLElement | null) => void banner?.scrollIntoView({ block: "nearest" })

/** Why the last attempt failed; nothing while there is no text. */
export function ErrorBanner({ text, detail }: { text: string; detail?: string }) {
  if (!text) return null
  return (
    <Alert variant="destructive" ref={bringIntoView}>
      {text}
      {detail && <strong className="block font-semibold">{detail}</strong>}
    </Alert>
  )
}
