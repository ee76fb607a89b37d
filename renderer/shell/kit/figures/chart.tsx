import type { ComponentProps, ReactNode } from "react"
import { ResponsiveContainer, Tooltip, type TooltipPayloadEntry } from "recharts"
import { joinClasses } from "../join-classes.ts"

/** What is drawn, by series key; the drawing takes a series' colour from `var(--color-<key>)`. */
export type ChartConfig = Record<string, { label?: string; color?: string }>

/** The frame of every chart. Give it a height, such as `h-[280px]`; without one it is 16:9. */
export const ChartContainer = ({
  className,
  config,
  children,
}: {
  className?: string
  config: ChartConfig
  children: ComponentProps<typeof ResponsiveContainer>["children"]
}) => (
  <div
    className={joinClasses("chart-box", className)}
    style={Object.fromEntries(Object.entries(config).map(([key, { color }]) => [`--color-${key}`, color]))}
  >
    <ResponsiveContainer>{children}</ResponsiveContainer>
  </div>
)

export const ChartTooltip = Tooltip

/** What a chart says about the point under the pointer; give it to `ChartTooltip` as its `content`. */
export function ChartTooltipContent({
  active,
  payload,
  label,
  hideLabel = false,
  labelFormatter = (label) => label,
  formatter,
}: {
  active?: boolean
  payload?: readonly TooltipPayloadEntry[]
  label?: string | number
  hideLabel?: boolean
  labelFormatter?: (label: ReactNode, items: readonly TooltipPayloadEntry[]) => ReactNode
  /** Draws the whole line of a series. */
  formatter: (
    value: NonNullable<TooltipPayloadEntry["value"]>,
    name: string | number,
    item: TooltipPayloadEntry,
  ) => ReactNode
}) {
  if (!active || !payload?.length) return null
  const heading = !hideLabel && labelFormatter(label, payload)
  return (
    <div className="chart-tip">
      {heading && <div className="title">{heading}</div>}
      {payload.map(
        (item, index) =>
          item.value !== undefined &&
          item.name !== undefined && (
            <div key={`${item.graphicalItemId} ${index}`} className="row">
              {formatter(item.value, item.name, item)}
            </div>
          ),
      )}
    </div>
  )
}
