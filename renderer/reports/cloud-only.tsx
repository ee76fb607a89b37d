import { CloudOff } from "lucide-react"
import type { ReactNode } from "react"
import { ReportEmptyState } from "../shell/kit/lists/report-rows.tsx"
import { CLOUD_ONLY, useAppMode } from "../shell/profile/app-mode.ts"

/** Around a page that only the cloud service answers. The navigation leads to it in that mode alone. */
export function CloudOnly({ children }: { children: ReactNode }) {
  const mode = useAppMode()
  if (!mode) return null
  return mode === "cloud" ? children : <ReportEmptyState icon={CloudOff} title={CLOUD_ONLY} />
}
