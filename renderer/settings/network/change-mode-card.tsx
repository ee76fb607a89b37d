import { ArrowLeftRight } from "lucide-react"
import { useState } from "react"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SwitchToCloudDialog } from "./cloud-move/switch-to-cloud-dialog.tsx"
import { ModeChoices } from "./mode-choices.tsx"
import { SwitchToClientDialog } from "./switch-to-client-dialog.tsx"
import { SwitchToOfflineDialog } from "./switch-to-offline-dialog.tsx"
import { SwitchToServerDialog } from "./switch-to-server-dialog.tsx"

const ALL_MODES: AppMode[] = ["server", "client", "cloud"]

/** The other modes, each with the dialog that leads there. The shop's data are moved by its owner only. */
export function ChangeModeCard({ currentMode, hasCloud }: { currentMode: AppMode; hasCloud: boolean }) {
  const { isAdmin } = usePermissions()
  const [openDialog, setOpenDialog] = useState<AppMode | "offline">()
  const offered = ALL_MODES.filter(
    (mode) => mode !== currentMode && (mode !== "cloud" || (isAdmin && hasCloud)),
  )
  const propsOf = (dialog: typeof openDialog) => ({
    open: openDialog === dialog,
    onClose: () => setOpenDialog(undefined),
  })
  return (
    <SettingsCard
      icon={ArrowLeftRight}
      title="Cambiar modo de operación"
      description="Selecciona cómo quieres que este equipo almacene y comparta los datos."
    >
      <ModeChoices
        modes={offered}
        prefix="Pasar a "
        onChoose={(mode) => setOpenDialog(currentMode === "cloud" ? "offline" : mode)}
      />
      <SwitchToServerDialog {...propsOf("server")} />
      <SwitchToClientDialog {...propsOf("client")} />
      <SwitchToCloudDialog {...propsOf("cloud")} />
      <SwitchToOfflineDialog {...propsOf("offline")} />
    </SettingsCard>
  )
}
