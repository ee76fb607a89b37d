import { Check, Copy } from "lucide-react"
import { useEffect, useState } from "react"
import type { LanIpInfo } from "../../../common/machine/connection.ts"
import { bridge } from "../../shell/bridge.ts"
import { Button } from "../../shell/kit/button.tsx"
import { InfoRow } from "../../shell/kit/sections/section-header.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"

const COPIED_MS = 2000

/** Where the other tills will reach this machine; asked anew each time that it is shown. */
export function ServerInfoPanel() {
  const [info, setInfo] = useState<LanIpInfo>()
  useEffect(() => {
    bridge()
      .config.getLanIp()
      .then(setInfo, () => setInfo({ ip: null, port: 0, url: null }))
  }, [])

  return (
    <section className="mode-panel" aria-live="polite">
      {!info ? (
        <p className="quiet flex items-center gap-2">
          <Spinner />
          Detectando IP de red...
        </p>
      ) : !info.ip ? (
        <p className="is-bad">No se detectó IP de red. Verifica que estés conectado a la red.</p>
      ) : (
        <>
          <dl className="-my-2">
            <InfoRow mono label="Tu IP en la red" value={info.ip} />
            <InfoRow mono label="Puerto" value={info.port} />
            <InfoRow mono label="URL del servidor" value={info.url} />
          </dl>
          <CopyUrlButton url={info.url} />
        </>
      )}
    </section>
  )
}

function CopyUrlButton({ url }: { url: string | null }) {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), COPIED_MS)
    return () => clearTimeout(timer)
  }, [copied])

  const copy = () => {
    setCopied(true)
    navigator.clipboard.writeText(url ?? "").catch(() => setCopied(false))
  }
  return (
    <Button variant="outline" size="sm" className="justify-self-end" disabled={!url} onClick={copy}>
      {copied ? <Check aria-hidden /> : <Copy aria-hidden />}
      {copied ? "¡Copiado!" : "Copiar URL"}
    </Button>
  )
}
