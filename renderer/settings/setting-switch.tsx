import type { SwitchSetting } from "../../common/access/app-settings.ts"
import { LoadFailure } from "../shell/forms/load-failure.tsx"
import { CLOUD_ONLY } from "../shell/profile/app-mode.ts"
import { type AppSetting, useAppSetting, useHasSetting } from "../shell/settings/app-settings.ts"
import { SwitchCard, type SwitchCardTexts } from "./switch-card.tsx"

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
      unavailable={isOffered ? undefined : CLOUD_ONLY}
      failure={error && <LoadFailure what="este ajuste" error={error} onRetry={refetch} />}
      save={async (enabled) => ((await setting.update({ enabled })).enabled ? toldOn : toldOff)}
    />
  )
}
