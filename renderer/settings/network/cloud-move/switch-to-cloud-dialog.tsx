/*
 * Puts the cloud move in a dialog after asking the bridge how far the migration has come.
 * FreshRead makes that request and shows a waiting sign, a failure notice or, once the answer is
 * there, CloudMove. The `done` flag of the answer picks both the heading and the path CloudMove
 * takes, so the two agree.
 */
import { type ReactNode, useState } from "react"
import { bridge } from "../../../shell/bridge.ts"
import { FreshRead, Waiting } from "../../../shell/forms/fresh-read.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import type { SwitchDialogProps } from "../use-mode-switch.ts"
import { CloudMove } from "./cloud-move.tsx"

/** Moves the shop into the cloud, once, or connects this machine to its account there again. */
export function SwitchToCloudDialog({ open, onClose }: SwitchDialogProps) {
  // CloudMove raises this through onMoving. While it is true the close button is hidden and
  // requests to close are dropped, so a running move keeps its dialog.
  const [isMoving, setMoving] = useState(false)
  return (
    <Dialog open={open} onOpenChange={() => !isMoving && onClose()}>
      <DialogContent hideClose={isMoving}>
        <FreshRead
          read={() => bridge().config.getCloudMigrationState()}
          what="el estado de la migración"
          waiting={<Headed content={<Waiting />} />}
          failed={(notice) => <Headed content={notice} />}
        >
          {({ done }) => (
            <Headed
              alreadyMigrated={done}
              content={<CloudMove alreadyMigrated={done} onMoving={setMoving} onClose={onClose} />}
            />
          )}
        </FreshRead>
      </DialogContent>
    </Dialog>
  )
}

/**
 * The waiting and failed states pass no flag, since the answer is not known then, so they carry
 * the heading of a first migration.
 */
const Headed = ({ alreadyMigrated = false, content }: { alreadyMigrated?: boolean; content: ReactNode }) => (
  <>
    <DialogHeader>
      <DialogTitle>{alreadyMigrated ? "Reconectar a tu cuenta cloud" : "Migrar a la nube"}</DialogTitle>
      <DialogDescription>
        {alreadyMigrated
          ? "Conecta este equipo a la cuenta cloud que ya creaste."
          : "Lleva tu operación a la nube. La migración inicial sube todos tus datos una sola vez."}
      </DialogDescription>
    </DialogHeader>
    {content}
  </>
)
