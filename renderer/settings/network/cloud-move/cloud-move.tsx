import {
  ArrowLeft,
  ArrowRight,
  CircleCheck,
  CloudUpload,
  Database,
  Globe,
  HardDrive,
  KeyRound,
  type LucideIcon,
  Package,
  RefreshCw,
  ShieldCheck,
  Users,
} from "lucide-react"
import { useEffect, useState } from "react"
import { OwnerFields } from "../../../entry/setup/owner-fields.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { DialogFooter } from "../../../shell/kit/layers/dialog.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { useAppMode } from "../../../shell/profile/app-mode.ts"
import { UnsentSales } from "../unsent-sales.tsx"
import { type Moved, type MoveStep, useCloudMove } from "./use-cloud-move.ts"

type Point = [icon: LucideIcon, title: string, description: string]

const MIGRATE_POINTS: Point[] = [
  [CloudUpload, "Se suben todos tus datos", "Productos, clientes, ventas y compras, una sola vez."],
  [Globe, "Trabajas desde cualquier lugar", "Desde ahora este equipo necesita internet para vender."],
  [HardDrive, "Tus datos locales se conservan", "Quedan como están; lo nuevo se guarda en la nube."],
  [Users, "Las demás cajas se desconectan", "Cada una debe entrar después a tu cuenta en la nube."],
]
const RECONNECT_POINTS: Point[] = [
  [RefreshCw, "Vuelves a tu cuenta", "Verás lo que hay en la nube, no lo que vendiste en modo local."],
  [ShieldCheck, "Tus datos locales no cambian", "No se sube ni se borra nada de este equipo."],
]
/** A till keeps no data of its own to send, and its account must exist. */
const TILL_POINTS: Point[] = [
  [Globe, "Este equipo entra a tu cuenta", "Desde ahora necesita internet para vender."],
  [HardDrive, "De aquí no se sube nada", "Migra primero desde el equipo servidor, que guarda los datos."],
]

const STEP_LABELS = ["Resumen", "Cuenta", "Migración"]
const STEP_ORDER: MoveStep[] = ["intro", "credentials", "progress"]

export function CloudMove({
  alreadyMigrated,
  onMoving,
  onClose,
}: {
  alreadyMigrated: boolean
  onMoving: (isMoving: boolean) => void
  onClose: () => void
}) {
  const move = useCloudMove(alreadyMigrated, onMoving)
  const { step, submitError } = move
  if (step === "result") return <ResultStep moved={move.moved!} onClose={onClose} />
  return (
    <>
      <Stepper activeIndex={STEP_ORDER.indexOf(step)} />
      {step === "intro" && <IntroStep alreadyMigrated={alreadyMigrated} onContinue={move.goToCredentials} />}
      {step === "credentials" && <CredentialsStep alreadyMigrated={alreadyMigrated} move={move} />}
      {step === "progress" && <ProgressStep failure={submitError} onRetry={move.retry} />}
    </>
  )
}

const Stepper = ({ activeIndex }: { activeIndex: number }) => (
  <ol className="move-steps" aria-hidden>
    {STEP_LABELS.map((label, index) => (
      <li
        key={label}
        className={joinClasses(index <= activeIndex && "reached", index === activeIndex && "current")}
      >
        <i>{index + 1}</i>
        {label}
      </li>
    ))}
  </ol>
)

function IntroStep({ alreadyMigrated, onContinue }: { alreadyMigrated: boolean; onContinue: () => void }) {
  const firstPoints = useAppMode() === "client" ? TILL_POINTS : MIGRATE_POINTS
  return (
    <>
      <p>
        {alreadyMigrated
          ? "Vuelve a conectar este equipo a tu cuenta en la nube. No se modificarán tus datos locales."
          : "Estás a punto de migrar tu operación a la nube. Revisa lo que implica antes de continuar."}
      </p>
      <ul className="move-points">
        {(alreadyMigrated ? RECONNECT_POINTS : firstPoints).map(([Icon, title, description]) => (
          <li key={title}>
            <span className="tile info" aria-hidden>
              <Icon />
            </span>
            <span>
              <strong>{title}</strong>
              <small>{description}</small>
            </span>
          </li>
        ))}
      </ul>
      <UnsentSales />
      <DialogFooter>
        <Button autoFocus onClick={onContinue}>
          Continuar
          <ArrowRight aria-hidden />
        </Button>
      </DialogFooter>
    </>
  )
}

function CredentialsStep({
  alreadyMigrated,
  move: { form, submitError, clearError, backToIntro, submit },
}: {
  alreadyMigrated: boolean
  move: ReturnType<typeof useCloudMove>
}) {
  const { register, formState } = form
  const hasShop = useAppMode() === "server"
  return (
    <form noValidate className="grid gap-4" onSubmit={submit}>
      <p>
        {alreadyMigrated
          ? "Ingresa las credenciales de tu cuenta cloud para reconectar este equipo."
          : "Define las credenciales de tu cuenta cloud. Si el correo ya existe, iniciaremos sesión; si no, crearemos la cuenta."}
      </p>
      {hasShop && !alreadyMigrated && (
        <Alert variant="warning">
          A una cuenta creada antes de esta migración no se sube nada: para llevar tus datos, usa un correo
          nuevo.
        </Alert>
      )}
      <OwnerFields
        hasAccount={alreadyMigrated}
        form={{ register, errors: formState.errors, setupError: { message: submitError }, clearError }}
      />
      <DialogFooter>
        <Button variant="outline" onClick={backToIntro}>
          <ArrowLeft aria-hidden />
          Atrás
        </Button>
        <Button type="submit">
          {alreadyMigrated ? "Reconectar" : "Migrar a la nube"}
          <ArrowRight aria-hidden />
        </Button>
      </DialogFooter>
    </form>
  )
}

const STAGE_INTERVAL_MS = 4000
const STAGES: [icon: LucideIcon, label: string][] = [
  [KeyRound, "Preparando tu cuenta"],
  [Package, "Empaquetando tus datos"],
  [CloudUpload, "Subiendo los datos a la nube"],
  [Database, "Activando el modo nube"],
]

/** The stages only go by time: the move tells nothing before it ends. */
function ProgressStep({ failure, onRetry }: { failure: string; onRetry: () => void }) {
  const [active, setActive] = useState(0)
  useEffect(() => {
    if (failure) return
    const timer = setInterval(
      () => setActive((stage) => Math.min(stage + 1, STAGES.length - 1)),
      STAGE_INTERVAL_MS,
    )
    return () => clearInterval(timer)
  }, [failure])
  return (
    <>
      {!failure && (
        <div className="move-outcome" role="status">
          <CloudUpload aria-hidden className="breathing" />
          <h3>Migrando a la nube…</h3>
          <p className="quiet">Esto puede tardar un momento. No cierres la aplicación.</p>
        </div>
      )}
      <ul className="move-stages">
        {STAGES.map(([Icon, label], index) => {
          const isDone = !failure && index < active
          const isActive = !failure && index === active
          return (
            <li key={label} className={joinClasses(isDone && "done", isActive && "active")}>
              {isDone ? <CircleCheck aria-hidden /> : isActive ? <Spinner /> : <Icon aria-hidden />}
              {label}
            </li>
          )
        })}
      </ul>
      {failure && (
        <Alert variant="destructive" className="items-center">
          <div className="flex items-center justify-between gap-3">
            {failure}
            <Button autoFocus variant="outline" size="sm" onClick={onRetry}>
              <CloudUpload aria-hidden />
              Reintentar subida
            </Button>
          </div>
        </Alert>
      )}
    </>
  )
}

const ResultStep = ({ moved: { created, migrated }, onClose }: { moved: Moved; onClose: () => void }) => (
  <>
    <div className="move-outcome" role="status">
      <CircleCheck aria-hidden className="is-good" />
      <h3>{created ? "Cuenta cloud activada" : "Conectado a la nube"}</h3>
      <p>
        {migrated
          ? "Tus datos se subieron correctamente. La nube es ahora tu maestro."
          : "Este equipo ya está trabajando contra tu cuenta cloud."}
      </p>
    </div>
    {migrated && (
      <Alert variant="warning">
        Cambia ahora todas las demás cajas al modo Nube: este equipo ya no recibe lo que vendan.
      </Alert>
    )}
    <DialogFooter>
      <Button autoFocus onClick={onClose}>
        Entendido
      </Button>
    </DialogFooter>
  </>
)
