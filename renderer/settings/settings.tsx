import { Tabs } from "radix-ui"
import { lazy, Suspense, useState } from "react"
import { useSearchParams } from "react-router"
import { Waiting } from "../shell/forms/fresh-read.tsx"
import { Cut } from "../shell/kit/cut.tsx"
import { moveAtOnce } from "../shell/kit/move-at-once.ts"
import { ReportHeader } from "../shell/kit/sections/report-header.tsx"
import { Tab } from "../shell/kit/sections/tabs.tsx"
import { useAppMode } from "../shell/profile/app-mode.ts"
import { usePermissions } from "../shell/profile/permissions.ts"
import { settingsTabs } from "../shell/routing/screens.ts"
import { useSalesAgentAccess } from "../shell/sales-agent/agent-access.ts"
import { resolveSettingsNav } from "./tab-table.ts"

/** Each tab's code is loaded when the tab is chosen. */
const SCREENS = new Map(
  Object.entries(settingsTabs).map(([tab, load]) => [tab, lazy(async () => ({ default: await load() }))]),
)

export function Settings() {
  const groups = resolveSettingsNav({
    ...usePermissions(),
    mode: useAppMode(),
    salesAgentEnabled: useSalesAgentAccess().enabled,
  })
  const tabs = groups.flatMap((group) => group.tabs.map(([tab]) => tab))
  // A link to one of the business's own pages leads to its tab.
  const [query] = useSearchParams()
  const [chosen, choose] = useState<string | undefined>(() =>
    query.has("subTab") && tabs.includes("company") ? "company" : tabs[0],
  )
  const Screen = tabs.some((tab) => tab === chosen) && SCREENS.get(chosen!)

  return (
    <div className="settings-page">
      <ReportHeader title="Configuraciones" subtitle="Administra la configuración general del sistema" />
      <Tabs.Root value={chosen} onValueChange={choose} orientation="vertical" activationMode="manual">
        <Tabs.List className="settings-nav" aria-label="Configuraciones" onKeyDownCapture={moveAtOnce}>
          {groups.map(({ label, tabs }) => (
            <div key={label} role="presentation">
              <h2 role="presentation">{label}</h2>
              {tabs.map(([tab, name, Icon]) => (
                <Tab key={tab} value={tab} title={name}>
                  <i className="tile" aria-hidden>
                    <Icon />
                  </i>
                  <Cut text={name} />
                </Tab>
              ))}
            </div>
          ))}
        </Tabs.List>
        {Screen && (
          <Tabs.Content key={chosen} value={chosen!} tabIndex={-1} className="settings-tab">
            <Suspense fallback={<Waiting />}>
              <Screen />
            </Suspense>
          </Tabs.Content>
        )}
      </Tabs.Root>
    </div>
  )
}
