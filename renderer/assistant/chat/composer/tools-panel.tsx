/*
 * Draws a button with the number of tools and, while open, a list with an icon, a label and
 * perhaps a summary for each. Whether it is open is kept here and starts as closed. The list is
 * mounted anew at each opening.
 */
import {
  Archive,
  ChartColumn,
  ChevronDown,
  CircleCheck,
  CirclePlus,
  Database,
  HandCoins,
  Landmark,
  type LucideIcon,
  PackageMinus,
  PackageSearch,
  Receipt,
  ShoppingCart,
  TrendingUp,
  Trophy,
  Users,
  Wallet,
  Wrench,
} from "lucide-react"
import { useState } from "react"
import { Button } from "../../../shell/kit/button.tsx"
import type { AiToolSummary } from "../availability/ai-status.ts"

const TOOL_ICONS: Record<string, LucideIcon> = {
  get_daily_summary: ChartColumn,
  list_sales: Receipt,
  get_performance_range: TrendingUp,
  get_top_products: Trophy,
  search_products: PackageSearch,
  get_low_stock: PackageMinus,
  get_debtors: HandCoins,
  search_customers: Users,
  get_expenses_summary: Wallet,
  get_treasury_accounts: Landmark,
  register_expense: CirclePlus,
  void_expense: Archive,
  confirm_expense_action: CircleCheck,
  prepare_sale: ShoppingCart,
  confirm_sale: CircleCheck,
}

/**
 * The check for an own key matters for names such as "constructor", which every plain object
 * inherits and which would yield something that is no icon. Unlisted names get Database.
 */
const describeToolIcon = (name: string) =>
  (Object.hasOwn(TOOL_ICONS, name) ? TOOL_ICONS[name] : undefined) ?? Database

/** None waits longer than the eighth. */
const entranceOf = (index: number) => `${Math.min(index, 8) * 30}ms`

/** What the assistant can look up, for whoever wonders what to ask. */
export function ToolsPanel({ tools, assistantName }: { tools: AiToolSummary[]; assistantName: string }) {
  const [isOpen, setIsOpen] = useState(false)
  // Has to stay below useState: React needs the same hooks in each render, also when the tools
  // arrive later.
  if (!tools.length) return null
  return (
    <div className="tools-panel">
      <Button variant="ghost" size="sm" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        <Wrench aria-hidden />
        Qué puede consultar {assistantName} ({tools.length})
        <ChevronDown className="chev" aria-hidden />
      </Button>
      {isOpen && (
        <ul>
          {tools.map(({ name, label, summary }, index) => {
            const Icon = describeToolIcon(name)
            // The name is the key, so it must be unique in the list. Delays grow by 30ms: the
            // fourth item waits 90ms, the ninth and later ones 240ms.
            return (
              <li key={name} style={{ animationDelay: entranceOf(index) }}>
                <Icon aria-hidden />
                <span>
                  <b>{label}</b>
                  {summary && <small>{summary}</small>}
                </span>
              </li>
            )
          })}
        </ul>
      )}
    </div>
  )
}
