import type { SwitchSetting } from "../../common/access/app-settings.ts"
import { LoadFailure } from "../shell/forms/load-failure.tsx"
import { CLOUD_ONLY } from "../shell/profile/app-mode.ts"
import { type AppSetting, useAppSetting, useHasSetting } from "../shell/settings/app-settings.ts"
import { SwitchCard, type SwitchCardTexts } from "./switch-card.tsx"

/** "Only in the cloud" would read as if the thing itself, such as selling on credit, didn't work here. */
const ALWAYS_ON = "Aquí siempre está activo: solo en modo nube se puede apagar."

/** The card of one on/off setting of the business. Its position is read anew each time that it appears. */
export function SettingSwitch({
  setting,
  toldOn,
  toldOff,
  defaultOn = false,
  ...texts
}: SwitchCardTexts & {
  setting: AppSetting<SwitchSetting>
  toldOn: string
  toldOff: string
  defaultOn?: boolean
}) {
  const isOffered = useHasSetting(setting)
  const { data, isFetching, error, refetch } = useAppSetting(setting, { refetchOnMount: "always" })
  return (
    <SwitchCard
      {...texts}
      isOn={isOffered && data ? data.enabled : defaultOn}
      isBusy={isFetching}
      unavailable={isOffered ? undefined : defaultOn ? ALWAYS_ON : CLOUD_ONLY}
      failure={error && <LoadFailure what="este ajuste" error={error} onRetry={refetch} />}
      save={async (enabled) => ((await setting.update({ enabled })).enabled ? toldOn : toldOff)}
    />
  )
}
