/*
 * Shows the net worth page: the headline figures, then assets and liabilities side by side with
 * the subtraction that leads to the result. Control passes the permission check and CloudOnly
 * before the component that reads anything is rendered. The balance comes in one query; the
 * products behind the inventory come in a second one, which waits until somebody opens that line
 * and then fills in its rows.
 */
import { Scale } from "lucide-react"
import { useMemo, useState } from "react"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { NetWorthData } from "../../../common/reports/net-worth.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { fillOf } from "../../shell/kit/figures/fills.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { CloudOnly } from "../cloud-only.tsx"
import { NetWorthHero } from "./net-worth-hero.tsx"
import { NetWorthLine, type SideTone } from "./net-worth-line.tsx"
import { assetLines, liabilityLines } from "./net-worth-lines.ts"
import { useNetWorth, useNetWorthInventory } from "./net-worth-service.ts"

/**
 * The check sits outside NetWorth so that its query hook isn't mounted for someone without the
 * permission. Calling useNetWorth up here would start the request before the check could stop it.
 */
export function NetWorthReport() {
  const { canAccessNetWorthReport } = usePermissions()
  if (!canAccessNetWorthReport)
    return <ReportEmptyState icon={Scale} title="No tienes acceso al Informe Patrimonial" />
  return (
    <CloudOnly>
      <NetWorth />
    </CloudOnly>
  )
}

function NetWorth() {
  // After a failed refetch the query still holds its earlier data next to the error, which is why
  // the data is taken out by hand before Loaded gets the query.
  const netWorth = useNetWorth()
  // Carries its own separator, so the subtitle simply ends at "a hoy" while there is no date yet.
  const asOf = netWorth.data?.asOf && ` · ${formatInBogota(netWorth.data.asOf, "DD MMM YYYY · h:mm a")}`
  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Patrimonio"
        subtitle={`Activos − Pasivos · a hoy${asOf ?? ""}`}
        actions={<RefreshButton reads={["net-worth"]} />}
      />
      <Loaded
        // Accounts and debts move all day: what can't be read again is no net worth any more.
        query={{ ...netWorth, data: netWorth.error ? undefined : netWorth.data }}
        text="No se pudo calcular el patrimonio."
        waiting={
          <p role="status" className="quiet flex items-center justify-center gap-2 p-8">
            <Spinner />
            Calculando patrimonio…
          </p>
        }
      >
        {(data) => <Balance data={data} />}
      </Loaded>
    </div>
  )
}

function Balance({ data }: { data: NetWorthData }) {
  const { netWorth, assets, liabilities } = data
  // Turns true on the first opening of the inventory line and stays so while this component is
  // mounted. Closing the dialog therefore doesn't switch the query off, and later openings change
  // nothing.
  const [isInventoryWanted, setInventoryWanted] = useState(false)
  const products = useNetWorthInventory(isInventoryWanted)
  // The inventory is split off because it alone gets `detail` and `onOpen`. Until the products
  // arrive their data is undefined and assetLines falls back to an empty list: the line already
  // has its amount and count, only its rows are missing. The arrival changes a dependency, and the
  // lines are built again with them.
  const [inventory, ...others] = useMemo(() => assetLines(assets, products.data), [assets, products.data])
  const owed = useMemo(() => liabilityLines(liabilities), [liabilities])
  return (
    <>
      <NetWorthHero {...data} />
      <div className="worth-sides">
        <section aria-label="Activos">
          <SideHead label="Activos" total={assets.total} tone="good" />
          <NetWorthLine
            line={inventory}
            tone="good"
            sideTotal={assets.total}
            detail={products}
            onOpen={() => setInventoryWanted(true)}
          />
          {others.map((line) => (
            <NetWorthLine key={line.label} line={line} tone="good" sideTotal={assets.total} />
          ))}
        </section>
        <section aria-label="Pasivos">
          <SideHead label="Pasivos" total={liabilities.total} tone="bad" />
          {owed.map((line) => (
            <NetWorthLine key={line.label} line={line} tone="bad" sideTotal={liabilities.total} />
          ))}
          <div className="worth-result">
            <small>Resultado</small>
            <p className="money">
              <span className="is-good">{formatCurrency(assets.total)}</span> −{" "}
              <span className="is-bad">{formatCurrency(liabilities.total)}</span> ={" "}
              <b>{formatCurrency(netWorth)}</b>
            </p>
          </div>
        </section>
      </div>
    </>
  )
}

/**
 * The total is the one in the data and isn't added up from the lines below it. The dot takes its
 * colour from the same tone as those lines.
 */
const SideHead = ({ label, total, tone }: { label: string; total: number; tone: SideTone }) => (
  <h2 className="flex items-center gap-2">
    <i aria-hidden className="dot" style={{ background: `hsl(${fillOf(tone)})` }} />
    {label}
    <span className="money ml-auto">{formatCurrency(total)}</span>
  </h2>
)
