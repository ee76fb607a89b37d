/*
 * Frames the closure page and decides whether it has one view or two. The rule in
 * shouldShowBranchesClosure is fed from permissions, app mode and profile; when it says yes, a tab
 * strip offers the day and the branches, with the choice kept by useAddressTab. Otherwise the day
 * stands alone without tabs.
 */
import { CalendarDays, Store } from "lucide-react"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { useAppMode } from "../../shell/profile/app-mode.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useProfile } from "../../shell/profile/profile.ts"
import { useAddressTab } from "../../shell/routing/use-address-tab.ts"
import { shouldShowBranchesClosure } from "./branches-rule.ts"
import { BranchesSummary } from "./branches-summary.tsx"
import { DaySummary } from "./day-summary.tsx"

/** The closure of a day; where one person has several businesses, that of each too. */
export function Finanzas() {
  const [tab, chooseTab] = useAddressTab(["day", "branches"])
  const { isAdminLevel } = usePermissions()
  const appMode = useAppMode()
  const user = useProfile((profile) => profile.userProfile)
  const company = useProfile((profile) => profile.companyProfile)
  // The profiles may be absent, hence the optional chaining and the empty list of companies. The
  // answer can therefore change once they arrive.
  const hasBranches = shouldShowBranchesClosure({
    isAdminLevel,
    appMode,
    isBranch: company?.primary?.is_branch,
    branchesEnabled: user?.branches_enabled,
    companies: company?.companies ?? [],
  })
  // Without branches the value is forced to "day", so an address that names "branches" doesn't
  // select a tab that isn't drawn. DaySummary sits at a different place in the tree in each case:
  // when hasBranches changes, React mounts it anew and a date chosen in it goes back to today.
  return (
    <Tabs value={hasBranches ? tab : "day"} onValueChange={chooseTab} className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Resumen"
        subtitle="Resumen del día: dinero recogido, ventas y ganancia del negocio."
      />
      {hasBranches && (
        <TabStrip aria-label="Resumen">
          <Tab value="day">
            <CalendarDays aria-hidden />
            Resumen del día
          </Tab>
          <Tab value="branches">
            <Store aria-hidden />
            Resumen Sucursales
          </Tab>
        </TabStrip>
      )}
      {hasBranches ? (
        <>
          <TabPanel value="day" tabIndex={-1} className="grid grid-cols-1 gap-4">
            <DaySummary />
          </TabPanel>
          <TabPanel value="branches" tabIndex={-1} className="grid grid-cols-1 gap-4">
            <BranchesSummary />
          </TabPanel>
        </>
      ) : (
        <DaySummary />
      )}
    </Tabs>
  )
}
