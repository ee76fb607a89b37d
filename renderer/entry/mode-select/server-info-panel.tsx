import { useEffect, useState } from "react"
import type { LanIpInfo } from "../../../common/machine/connection.ts"
import { bridge } from "../../shell/bridge.ts"
import { CopyButton } from "../../shell/kit/copy-button.tsx"
import { InfoRow } from "../../shell/kit/sections/section-header.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"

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
          <CopyButton text={info.url ?? ""} copied="¡Copiado!" className="justify-self-end">
            Copiar URL
          </CopyButton>
        </>
      )}
    </section>
  )
}
