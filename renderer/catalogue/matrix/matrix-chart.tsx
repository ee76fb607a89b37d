/*
 * Draws the product matrix as a scatter chart: units sold across on a logarithmic scale, margin
 * upwards, and four tinted areas that meet at the split lines. All positions and bounds come ready
 * from the layout, and the colours and labels from QUADRANTS; nothing is classified here. The
 * tooltip shows the figures of the point under the cursor.
 */
import {
  CartesianGrid,
  ReferenceArea,
  ReferenceLine,
  Scatter,
  ScatterChart,
  XAxis,
  YAxis,
  ZAxis,
} from "recharts"
import { formatMargin, formatNumber } from "../../../common/formats/numbers.ts"
import { Cut } from "../../shell/kit/cut.tsx"
import { ChartContainer, ChartTooltip } from "../../shell/kit/figures/chart.tsx"
import { type MatrixLayout, type MatrixPoint, QUADRANTS } from "./matrix-layout.ts"

/**
 * Both ends of the ZAxis range take this value, which gives every point the same size.
 */
const POINT_SIZE = 110
const QUIET = "hsl(var(--muted-foreground))"

/** 1, 2, 5, 10, 20, 50 ... between the bounds. */
const roundTicks = (min: number, max: number) =>
  Array.from({ length: 30 }, (_, step) => [1, 2, 5][step % 3]! * 10 ** Math.floor(step / 3)).filter(
    (tick) => tick >= min && tick <= max,
  )

export function MatrixChart({ layout }: { layout: MatrixLayout }) {
  // The logarithmic scale needs a lower bound above zero; the layout keeps xDomainMin at 1 or more
  // and xDomainMax above it.
  const { points, splitX, splitY, xDomainMin, xDomainMax, yDomainMin, yDomainMax } = layout
  // Left and right share splitX as their border, so the areas leave no gap between them.
  const [left, right] = [
    { x1: xDomainMin, x2: splitX },
    { x1: splitX, x2: xDomainMax },
  ]
  const [lower, upper] = [
    { y1: yDomainMin, y2: splitY },
    { y1: splitY, y2: yDomainMax },
  ]
  // Each quadrant is one horizontal and one vertical half. The pairing has to agree with how the
  // layout classifies points: grail is much sold with a high margin, so right and upper. If the
  // two differ, points lie in an area of another colour. Each label sits in the outer corner of
  // its area, away from where the split lines cross.
  const areas = [
    { quadrant: "grail", corner: "insideTopRight", ...right, ...upper },
    { quadrant: "specialty", corner: "insideTopLeft", ...left, ...upper },
    { quadrant: "traffic", corner: "insideBottomRight", ...right, ...lower },
    { quadrant: "dog", corner: "insideBottomLeft", ...left, ...lower },
  ] as const

  // The ticks are given by hand so that the logarithmic axis shows round numbers: with bounds of 2
  // and 150 they are 2, 5, 10, 20, 50 and 100. The areas come before the points, which are
  // therefore painted on top of them. Each point gets its fill from its quadrant, as all of them
  // belong to one Scatter.
  return (
    <ChartContainer config={{}} className="matrix-chart h-full">
      <ScatterChart margin={{ top: 8, right: 16, bottom: 4, left: 4 }}>
        <CartesianGrid strokeDasharray="3 3" />
        <XAxis
          type="number"
          dataKey="x"
          name="Rotación"
          scale="log"
          domain={[xDomainMin, xDomainMax]}
          ticks={roundTicks(xDomainMin, xDomainMax)}
          tickFormatter={(units: number) => formatNumber(units)}
          tickLine={false}
          axisLine={false}
          height={44}
          label={{ value: "Rotación (unidades vendidas) →", position: "insideBottom", fill: QUIET }}
        />
        <YAxis
          type="number"
          dataKey="y"
          name="Margen"
          unit="%"
          domain={[yDomainMin, yDomainMax]}
          tickLine={false}
          axisLine={false}
          width={68}
          label={{ value: "Margen (%) →", angle: -90, position: "insideLeft", fill: QUIET }}
        />
        <ZAxis range={[POINT_SIZE, POINT_SIZE]} />
        {areas.map(({ quadrant, corner, ...bounds }) => {
          // What is left in bounds after taking out quadrant and corner is x1, x2, y1 and y2,
          // which go to the area as they are.
          const { color, label } = QUADRANTS[quadrant]
          return (
            <ReferenceArea
              key={quadrant}
              {...bounds}
              fill={color}
              fillOpacity={0.06}
              label={{ value: label, position: corner, fill: color, fontWeight: 600, offset: 10 }}
            />
          )
        })}
        <ReferenceLine x={splitX} strokeDasharray="6 4" />
        <ReferenceLine y={splitY} strokeDasharray="6 4" />
        <ChartTooltip
          cursor={{ strokeDasharray: "3 3" }}
          isAnimationActive={false}
          content={<MatrixTooltip />}
        />
        <Scatter
          data={points.map((point) => ({ ...point, fill: QUADRANTS[point.quadrant].color }))}
          fillOpacity={0.85}
          isAnimationActive={false}
        />
      </ScatterChart>
    </ChartContainer>
  )
}

/**
 * The chart creates this element without props; Recharts fills in active and payload when it
 * renders the tooltip, which is why both are optional.
 */
function MatrixTooltip({ active, payload }: { active?: boolean; payload?: { payload: MatrixPoint }[] }) {
  // The outer payload is Recharts' list of entries; the inner one is the object passed to Scatter,
  // here a MatrixPoint with its fill.
  const point = payload?.[0]?.payload
  // Without a point under the cursor there is nothing to show, and payload may be missing or
  // empty.
  if (!active || !point) return null
  // The margin shown is point.margin, worked out from total profit and sales, and not the rounded
  // y that places the point.
  const { color, label } = QUADRANTS[point.quadrant]
  return (
    <div className="chart-tip w-56 grid-cols-1">
      <Cut as="div" className="title" text={point.name} />
      <div className="row">
        <span className="name">Rotación</span>
        <b>{formatNumber(point.x, 3)} und</b>
      </div>
      <div className="row">
        <span className="name">Margen</span>
        <b>{formatMargin(point.margin)}</b>
      </div>
      <div className="row border-t border-border pt-1.5 font-semibold" style={{ color, "--mark": color }}>
        <i className="rounded-full" aria-hidden />
        {label}
      </div>
    </div>
  )
}
