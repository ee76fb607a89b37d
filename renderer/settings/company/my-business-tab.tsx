import { Building2, Hash, Target } from "lucide-react"
import { useState } from "react"
import { useSearchParams } from "react-router"
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { AdminInfoForm } from "./admin-info-form.tsx"
import { CompanyForm } from "./company-form.tsx"
import { ConsecutivosTab } from "./consecutivos-tab.tsx"

const SUB_TABS = [
  { value: "info", label: "Información", icon: Building2, Screen: CompanyForm },
  { value: "admin", label: "Información Administrativa", icon: Target, Screen: AdminInfoForm },
  { value: "consecutivos", label: "Consecutivos", icon: Hash, Screen: ConsecutivosTab },
]

const resolveInitialSubTab = (asked: string | null) =>
  SUB_TABS.find(({ value }) => value === asked)?.value ?? "info"

/** The business as its receipts and reports know it. A link may name the page that it wants. */
export function MyBusinessTab() {
  const [query] = useSearchParams()
  const [subTab, choose] = useState(() => resolveInitialSubTab(query.get("subTab")))
  return (
    <Tabs value={subTab} onValueChange={choose} className="settings-stack">
      <TabStrip aria-label="Mi Negocio">
        {SUB_TABS.map(({ value, label, icon: Icon }) => (
          <Tab key={value} value={value}>
            <Icon aria-hidden />
            {label}
          </Tab>
        ))}
      </TabStrip>
      {SUB_TABS.map(({ value, Screen }) => (
        <TabPanel key={value} value={value} tabIndex={-1}>
          <Screen />
        </TabPanel>
      ))}
    </Tabs>
  )
}
