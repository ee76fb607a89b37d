/*
 * Shows the product matrix page: an explanation, the chart and a card for each quadrant. The sales
 * are fetched in one request, turned into a layout once per answer and passed to the chart. Only
 * the chart's panel waits for the data, so the explanation and the cards are there from the start.
 */
import { useQuery } from "@tanstack/react-query"
import { ChartScatter } from "lucide-react"
import { useMemo } from "react"
import type { TopProductRow } from "../../../common/reports/top-products.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { api, payloadOf } from "../../shell/http/api.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { MatrixChart } from "./matrix-chart.tsx"
import { buildMatrixLayout, QUADRANTS } from "./matrix-layout.ts"

/** Enough for the least sold of the chart to be the least sold of nearly any shop. */
const FETCH_LIMIT = 5000

/**
 * The limit is part of the key, so lists of different lengths are cached apart.
 */
const useTopProducts = (limit: number) =>
  useQuery({
    queryKey: ["top-products", limit],
    // The rows arrive as the server totals them; choosing which become points is left to
    // buildMatrixLayout.
    queryFn: () => payloadOf(api.get<TopProductRow[]>("/dashboard/top-products", { params: { limit } })),
  })

/**
 * The text speaks of the 10 highest and 10 lowest on each axis. That number is TOP_PER_AXIS in the
 * layout, and the two have to be changed together.
 */
export function ProductMatrix() {
  const sold = useTopProducts(FETCH_LIMIT)
  // The empty list stands in inside the memo, so the dependency stays undefined while loading
  // instead of being a new array on each render. The layout is null then as well as when nothing
  // was sold.
  const layout = useMemo(() => buildMatrixLayout(sold.data ?? []), [sold.data])

  // As a null layout has two meanings, it is read only inside Loaded, which deals with waiting and
  // failure first. There it can only mean that no product sold at least one unit, and the empty
  // state takes the place of the chart. The cards follow the order of the keys in QUADRANTS.
  return (
    <>
      <header className="panel flex-row gap-3 p-4">
        <span className="tile info lg">
          <ChartScatter aria-hidden />
        </span>
        <div>
          <h2 className="text-lg font-semibold">Matriz de análisis de cartera de productos</h2>
          <p className="quiet text-sm [&>b]:font-semibold [&>b]:text-foreground">
            Análisis de rentabilidad y popularidad de tu inventario. Cada producto es un punto según su{" "}
            <b>rotación</b> (unidades vendidas, eje X) y su <b>margen</b> (% de ganancia, eje Y). Las líneas
            cruzan en el <b>centro del cuadro</b> y dividen el plano en cuatro cuadrantes. El eje de rotación
            usa escala logarítmica para distribuir mejor los productos. Se muestran los{" "}
            <b>10 más altos y los 10 más bajos</b> por rotación y por margen, para cubrir los cuatro
            cuadrantes.
          </p>
        </div>
      </header>
      <div className="panel h-[460px] items-center justify-center p-3">
        <Loaded query={sold} what="la matriz" waiting={<Spinner label="Cargando las ventas" />}>
          {() =>
            layout ? (
              <MatrixChart layout={layout} />
            ) : (
              <ReportEmptyState
                icon={ChartScatter}
                title="Aún no hay ventas suficientes para construir la matriz."
              />
            )
          }
        </Loaded>
      </div>
      <div className="grid gap-3 md:grid-cols-2">
        {Object.values(QUADRANTS).map(({ color, label, tagline, description }) => (
          <section key={label} className="panel quadrant-card" style={{ "--mark": color }}>
            <h3>{label}</h3>
            <small>{tagline}</small>
            <p>{description}</p>
          </section>
        ))}
      </div>
    </>
  )
}
