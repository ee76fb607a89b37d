/*
 * Lays out the expenses page. Those who may see fixed expenses get two tabs, variable and fixed,
 * with the chosen one taken from the address; the others get the variable expenses directly,
 * without tabs.
 */
import { CalendarClock, Receipt } from "lucide-react"
import { EXPENSES_TAB_FIXED, EXPENSES_TAB_VARIABLE } from "../../shell/expenses-tabs.ts"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useAddressTab } from "../../shell/routing/use-address-tab.ts"
import { FixedExpenses } from "../fixed-expenses/fixed-expenses.tsx"
import { VariableExpenses } from "./variable-expenses.tsx"

export function Expenses() {
  const { canAccessFixedExpenses } = usePermissions()
  // Called before the permission is looked at, since hooks must run in the same order on each
  // render. Without the right its value is not used, so an address that names the fixed tab still
  // shows the variable expenses.
  const [tab, chooseTab] = useAddressTab([EXPENSES_TAB_VARIABLE, EXPENSES_TAB_FIXED])
  // `tabIndex={-1}` keeps the panels themselves out of the Tab order; the controls inside remain
  // reachable.
  return (
    <div className="treasury-page">
      <ReportHeader title="Gastos" subtitle="Controla los egresos del negocio en un único lugar" />
      {canAccessFixedExpenses ? (
        <Tabs value={tab} onValueChange={chooseTab} className="-mt-2">
          <TabStrip aria-label="Tipo de gasto" className="mb-4">
            <Tab value={EXPENSES_TAB_VARIABLE}>
              <Receipt aria-hidden />
              Variables
            </Tab>
            <Tab value={EXPENSES_TAB_FIXED}>
              <CalendarClock aria-hidden />
              Fijos
            </Tab>
          </TabStrip>
          <TabPanel value={EXPENSES_TAB_VARIABLE} tabIndex={-1}>
            <VariableExpenses />
          </TabPanel>
          <TabPanel value={EXPENSES_TAB_FIXED} tabIndex={-1}>
            <FixedExpenses />
          </TabPanel>
        </Tabs>
      ) : (
        <VariableExpenses />
      )}
    </div>
  )
}
