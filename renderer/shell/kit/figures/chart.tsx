import { type ComponentProps, type ComponentType, createContext, type ReactNode, use, useId } from "react"
import { type LegendPayload, ResponsiveContainer, Tooltip, type TooltipPayloadEntry } from "recharts"
import { DEFAULT_LOCALE } from "../../../../common/formats/numbers.ts"
import { joinClasses } from "../join-classes.ts"

/** One selector prefix for each colour mode. */
const THEMES = { light: "", dark: ".dark" } as const

interface Series {
  /** The name that people read. */
  label?: ReactNode
  icon?: ComponentType
  /** One colour for both modes, or one for each in `theme`. */
  color?: string
  theme?: Partial<Record<keyof typeof THEMES, string>>
}

/** What is drawn, by series key; the drawing takes a series' colour from `var(--color-<key>)`. */
export type ChartConfig = Record<string, Series>

const ChartContext = createContext<ChartConfig>({})

/** The frame of every chart. Give it a height, such as `h-[280px]`; without one it is 16:9. */
export function ChartContainer({
  id,
  className,
  config,
  children,
}: {
  id?: string
  className?: string
  config: ChartConfig
  children: ComponentProps<typeof ResponsiveContainer>["children"]
}) {
  const uniqueId = useId().replaceAll(":", "")
  const chartId = `chart-${id ?? uniqueId}`
  return (
    <ChartContext value={config}>
      <div data-chart={chartId} className={joinClasses("chart-box", className)}>
        <ChartStyle id={chartId} config={config} />
        <ResponsiveContainer>{children}</ResponsiveContainer>
      </div>
    </ChartContext>
  )
}

/** The colours of one chart's series, as style variables that no other chart sees. */
function ChartStyle({ id, config }: { id: string; config: ChartConfig }) {
  const coloured = Object.entries(config).filter(([, series]) => series.color || series.theme)
  if (coloured.length === 0) return null
  const rules = Object.entries(THEMES).map(([mode, prefix]) => {
    const colours = coloured.map(([key, { theme, color }]) => {
      const colour = theme?.[mode as keyof typeof THEMES] ?? color
      return colour ? `--color-${key}: ${colour};` : ""
    })
    return `${prefix} [data-chart="${id}"] { ${colours.join(" ")} }`
  })
  return <style>{rules.join("\n")}</style>
}

/** The series that a tooltip's or a legend's item belongs to. */
function getPayloadConfigFromPayload(config: ChartConfig, item: unknown, key: string): Series | undefined {
  if (typeof item !== "object" || item === null) return undefined
  if (Object.hasOwn(config, key)) return config[key]
  const row = "payload" in item && typeof item.payload === "object" ? item.payload : null
  const named = row && "key" in row && typeof row.key === "string" ? row.key : key
  return config[named]
}

export const ChartTooltip = Tooltip

const firstText = (...candidates: unknown[]): string =>
  String(candidates.find((candidate) => typeof candidate === "string" || typeof candidate === "number"))

/** What a chart says about the point under the pointer; give it to `ChartTooltip` as its `content`. */
export function ChartTooltipContent({
  active,
  payload,
  label,
  indicator = "dot",
  hideLabel = false,
  hideIndicator = false,
  labelFormatter,
  labelClassName,
  formatter,
  color,
  nameKey,
  labelKey,
  className,
}: {
  active?: boolean
  payload?: readonly TooltipPayloadEntry[]
  label?: string | number
  indicator?: "dot" | "line" | "dashed"
  hideLabel?: boolean
  hideIndicator?: boolean
  labelFormatter?: (label: ReactNode, items: readonly TooltipPayloadEntry[]) => ReactNode
  labelClassName?: string
  /** Draws the whole line of a series. */
  formatter?: (
    value: NonNullable<TooltipPayloadEntry["value"]>,
    name: string | number,
    item: TooltipPayloadEntry,
    index: number,
    row: unknown,
  ) => ReactNode
  /** One colour for every mark. */
  color?: string
  nameKey?: string
  labelKey?: string
  className?: string
}) {
  const config = use(ChartContext)
  const first = payload?.[0]
  if (!active || !payload || !first) return null

  const ownLabel =
    !labelKey && typeof label === "string"
      ? (config[label]?.label ?? label)
      : getPayloadConfigFromPayload(config, first, firstText(labelKey, first.dataKey, first.name, "value"))
          ?.label
  const heading = labelFormatter ? labelFormatter(ownLabel ?? label, payload) : ownLabel
  const title =
    !hideLabel && heading ? <div className={joinClasses("title", labelClassName)}>{heading}</div> : null
  const nested = payload.length === 1 && indicator !== "dot"

  return (
    <div className={joinClasses("chart-tip", className)}>
      {!nested && title}
      {payload.map((item, index) => {
        const series = getPayloadConfigFromPayload(
          config,
          item,
          firstText(nameKey, item.name, item.dataKey, "value"),
        )
        const key = `${item.graphicalItemId} ${index}`
        if (formatter && item.value !== undefined && item.name !== undefined) {
          return (
            <div key={key} className="row">
              {formatter(item.value, item.name, item, index, item.payload)}
            </div>
          )
        }
        const Icon = series?.icon
        const markColor = color ?? item.payload?.fill ?? item.color
        return (
          <div key={key} className="row">
            {Icon ? (
              <Icon />
            ) : (
              !hideIndicator && <i className={indicator} style={{ "--mark": markColor }} aria-hidden />
            )}
            <span className="name">
              {nested && title}
              {series?.label ?? item.name}
            </span>
            {Boolean(item.value) && <b>{item.value!.toLocaleString(DEFAULT_LOCALE)}</b>}
          </div>
        )
      })}
    </div>
  )
}

/** The series of a chart in one row; give it to the chart's legend as its `content`. */
export function ChartLegendContent({
  payload,
  hideIcon = false,
  verticalAlign = "bottom",
  nameKey,
}: {
  payload?: readonly LegendPayload[]
  hideIcon?: boolean
  verticalAlign?: "top" | "bottom" | "middle"
  nameKey?: string
}) {
  const config = use(ChartContext)
  if (!payload?.length) return null
  return (
    <div className={joinClasses("chart-legend", verticalAlign === "top" ? "pb-3" : "pt-3")}>
      {payload.map((item) => {
        const key = firstText(nameKey, item.dataKey, "value")
        const series = getPayloadConfigFromPayload(config, item, key)
        const Icon = series?.icon
        return (
          <span key={key}>
            {Icon && !hideIcon ? <Icon /> : <i style={{ "--mark": item.color }} aria-hidden />}
            {series?.label}
          </span>
        )
      })}
    </div>
  )
}
