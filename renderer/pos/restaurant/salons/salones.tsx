/*
 * Puts the two tabs, salons and tables, on one page and mounts the three dialogs that they open.
 * The dialogs stand outside the tab panels because they are opened through stores, and the table
 * form serves both tabs: from a salon's card and from the list of tables.
 */
import { Navigate } from "react-router"
import { ReportHeader } from "../../../shell/kit/sections/report-header.tsx"
import { Tab, TabPanel, TabStrip, Tabs } from "../../../shell/kit/sections/tabs.tsx"
import { usePermissions } from "../../../shell/profile/permissions.ts"
import { useIsRestaurantMode } from "../../../shell/profile/profile.ts"
import { AttachTableModal } from "./attach-table-modal.tsx"
import { MesasTab } from "./mesas-tab.tsx"
import { SalonForm } from "./salon-form.tsx"
import { SalonsTab } from "./salons-tab.tsx"
import { TableForm } from "./table-form.tsx"

export function Salones() {
  const isRestaurant = useIsRestaurantMode()
  const { canAccessSalons } = usePermissions()
  // Comes after both hooks, which have to run on every render. `replace` keeps this address out of
  // the history, so going back doesn't lead into the redirect again.
  if (!isRestaurant || !canAccessSalons) return <Navigate to="/dashboard" replace />
  return (
    <Tabs defaultValue="salons" className="floor">
      <ReportHeader
        title="Salones y Mesas"
        subtitle="Organiza las mesas de tu restaurante en salones y gestiónalas."
      />
      <TabStrip aria-label="Salones y Mesas">
        <Tab value="salons">Salones</Tab>
        <Tab value="tables">Mesas</Tab>
      </TabStrip>
      <TabPanel value="salons" tabIndex={-1}>
        <SalonsTab />
      </TabPanel>
      <TabPanel value="tables" tabIndex={-1}>
        <MesasTab />
      </TabPanel>
      <SalonForm />
      <TableForm />
      <AttachTableModal />
    </Tabs>
  )
}
