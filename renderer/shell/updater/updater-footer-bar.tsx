/*
 * Draws the footer bar for one update view that the caller has already resolved; "hidden" is no
 * such view, so the caller leaves the bar out then. The version, percentage and error text come
 * from the shared updater store. The buttons call the bridge on `window.api` or dismiss the bar in
 * the store; pressing download or restart sets nothing here, so the bar changes only when a new
 * view is passed in.
 */
import { CircleAlert, CircleCheck, Download, RotateCw, X } from "lucide-react"
import { useEffect } from "react"
import { Cut } from "../kit/cut.tsx"
import { joinClasses } from "../kit/join-classes.ts"
import { Spinner } from "../kit/spinner.tsx"
import { type UpdaterView, useUpdaterStore } from "./updater-store.ts"

const UP_TO_DATE_MS = 4000

/**
 * Keyed by every view, so a view added to `UpdaterView` without a tone does not compile.
 */
const TONES: Record<UpdaterView, string> = {
  checking: "primary",
  available: "primary",
  downloading: "primary",
  "up-to-date": "good",
  downloaded: "good",
  error: "bad",
}

/** Takes the whole footer while there is something to say about an update. */
export function UpdaterFooterBar({ view }: { view: UpdaterView }) {
  const { version, percent, error, dismiss } = useUpdaterStore()
  useEffect(() => {
    // Only this view closes by itself. The cleanup matters when another check starts within the 4
    // seconds: the old timer would still call `dismiss`, which clears `manual` and would hide the
    // new check.
    if (view !== "up-to-date") return
    const timer = setTimeout(dismiss, UP_TO_DATE_MS)
    return () => clearTimeout(timer)
  }, [view, dismiss])

  // The two download views have no close button, because `resolveUpdaterBar` shows them whatever
  // `dismissed` says. The fill's width is held within 0 and 100. The error text is joined on only
  // if there is one, so an empty one leaves no trailing colon.
  return (
    <footer className={joinClasses("update-bar", TONES[view])} role="status">
      {view === "checking" && (
        <>
          <Spinner />
          <span>Buscando actualizaciones…</span>
        </>
      )}
      {view === "up-to-date" && (
        <>
          <CircleCheck aria-hidden />
          <span>Ya tienes la última versión</span>
        </>
      )}
      {view === "available" && (
        <>
          <Download aria-hidden />
          <span>
            {version ? `Actualización ${version} disponible.` : "Hay una actualización disponible."}{" "}
            ¿Descargarla ahora?
          </span>
          <button type="button" className="act" onClick={() => window.api?.updater.download()}>
            Descargar
          </button>
          <CloseBar label="Ahora no" onClick={dismiss} />
        </>
      )}
      {view === "downloading" && (
        <>
          <i className="fill" style={{ width: `${Math.min(Math.max(percent, 0), 100)}%` }} />
          <span>Descargando actualización… {percent}%</span>
        </>
      )}
      {view === "downloaded" && (
        <>
          <CircleCheck aria-hidden />
          <span>{version ? `Actualización ${version} lista` : "Actualización lista"}</span>
          <button
            type="button"
            className="act"
            title="Reiniciar la aplicación para instalar la actualización"
            onClick={() => window.api?.updater.quitAndInstall()}
          >
            <RotateCw aria-hidden />
            Reiniciar e instalar
          </button>
        </>
      )}
      {view === "error" && (
        <>
          <CircleAlert aria-hidden />
          <Cut text={["No se pudo buscar la actualización", error].filter(Boolean).join(": ")} />
          <CloseBar label="Cerrar" onClick={dismiss} />
        </>
      )}
    </footer>
  )
}

const CloseBar = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <button type="button" className="close" aria-label={label} title={label} onClick={onClick}>
    <X aria-hidden />
  </button>
)
