/*
 * Defines what each column of the product table shows and picks the columns for a mode. A column
 * joins a head, widths, an alignment and a function that draws the cell from one product; COLUMNS
 * holds them by id, and inventoryColumns turns a list of ids into the array that the table draws
 * from left to right. The cells keep no state, so a product's own fields settle what is drawn.
 */
import { Eye, EyeOff } from "lucide-react"
import type { ReactNode } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { resolveImageSrc } from "../../shell/catalogue/image-source.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ProductImage, ProductThumb } from "../../shell/kit/product-image.tsx"
import { LOW_STOCK } from "../filters/inventory-filters.ts"
import { lastPurchaseOrCreated, productInventoryCost } from "./inventory-figures.ts"
import type { ListMode } from "./list-mode.ts"

export interface InventoryColumn {
  /**
   * Also the key that the table looks up in SORT_KEYS; a column without an entry there gets a
   * plain head that cannot be pressed.
   */
  id: string
  header: string
  align?: "right" | "center"
  /** In pixels, in a narrow window and in a wide one; the column without them takes the rest. */
  width?: [narrow: number, wide: number]
  /** The first click on the head sorts from the largest down. */
  desc_first?: boolean
  /** What the product's form calls this figure: whoever presses it wants to change it. */
  field?: string
  cell: (product: NormalizedProduct) => ReactNode
}

/** "5 mar 2025" */
const formatShortDate = (moment: string) => formatInMachineZone(moment, "D MMM YYYY")

/**
 * Null and an empty text both end as the dash, so a cell is not left blank.
 */
const textCell = (text: string | null, className?: string) =>
  text ? <Cut as="div" className={className} text={text} /> : <span className="quiet">—</span>

const nameCell = ({ name, parent_id, product_type, archived, image_url }: NormalizedProduct) => (
  <div className={joinClasses("product", parent_id !== null && "child")} title={name}>
    {parent_id !== null && <span aria-hidden>–</span>}
    <ProductImage
      url={resolveImageSrc(image_url)}
      alt=""
      className="thumb"
      fallback={<ProductThumb name={name} />}
    />
    <Cut text={name} />
    {product_type === "COMBO" && <Badge tone="info">Combo</Badge>}
    {archived && <Badge>Archivado</Badge>}
  </div>
)

/**
 * Shared is tested first: a product that is both shared and a copy shows "Compartido".
 */
function originCell({ is_shared, is_clone }: NormalizedProduct) {
  if (is_shared) return <Badge tone="primary">Compartido</Badge>
  return is_clone ? <Badge tone="info">Copia</Badge> : <Badge>Propio</Badge>
}

/**
 * The figure is rounded to three decimals, so a remainder such as -0.0003 from adding fractions is
 * set to 0 first and cannot appear as a zero with a minus sign. At -0.0005 it is passed on as it
 * is. The "low" class looks at the stock before this step.
 */
const stockCell = ({ stock_display: stock }: NormalizedProduct) => (
  <span className={joinClasses(stock < LOW_STOCK && "low")}>
    {formatNumber(Math.abs(stock) < 0.0005 ? 0 : stock, 3)}
  </span>
)

/**
 * Looks at the first price alone. No price, no percentage, zero and a negative percentage all read
 * "Exento"; a missing tax amount beside a valid percentage shows as zero money.
 */
function taxCell({ prices: [main] }: NormalizedProduct) {
  if (!main?.iva_percentage || main.iva_percentage <= 0) return <span className="quiet">Exento</span>
  return (
    <div className="text-sm">
      {formatCurrency(main.tax_amount ?? 0)}
      <small className="quiet block text-2xs">{formatNumber(main.iva_percentage)}% IVA</small>
    </div>
  )
}

/**
 * The icon is hidden from screen readers, so the span around it takes the role of an image and
 * carries the label.
 */
function tillCell({ show_in_pos }: NormalizedProduct) {
  const label = show_in_pos ? "Visible en POS" : "Oculto en POS"
  return (
    <span
      className={joinClasses("eye", !show_in_pos && "is-due")}
      role="img"
      aria-label={label}
      title={label}
    >
      {show_in_pos ? <Eye aria-hidden /> : <EyeOff aria-hidden />}
    </span>
  )
}

/**
 * A combo comes out as 0, since its goods are counted in its components. An oversold base gives a
 * negative total, which is marked: cost 500 with stock -2 shows -1000.
 */
function totalCostCell(product: NormalizedProduct) {
  const total = productInventoryCost(product)
  return <b className={joinClasses(total < 0 && "low")}>{formatCurrency(total)}</b>
}

/**
 * "as const" keeps align as the literal "right"; as a plain string it would not fit
 * InventoryColumn once spread into a column.
 */
const FIGURE = { align: "right", desc_first: true } as const

/**
 * "satisfies" checks each entry but keeps the exact keys, so inventoryColumns can accept just
 * these ids. The name has no width because it takes the room that the others leave.
 */
const COLUMNS = {
  name: { header: "Producto", cell: nameCell },
  packaging: {
    header: "Empaque",
    width: [98, 128],
    cell: ({ packaging }) => textCell(formatPackagingLabel(packaging)),
  },
  origin: { header: "Origen", width: [104, 120], cell: originCell },
  sku_code: { header: "SKU", width: [72, 130], cell: ({ sku_code }) => textCell(sku_code, "code") },
  bar_code: {
    header: "Código de barras",
    width: [112, 160],
    cell: ({ bar_code }) => textCell(bar_code, "code"),
  },
  stock_display: { header: "Stock", width: [88, 108], ...FIGURE, field: "stock", cell: stockCell },
  cost: {
    header: "Costo unitario",
    width: [104, 136],
    ...FIGURE,
    field: "cost",
    cell: ({ cost }) => formatCurrency(cost),
  },
  sale_price: {
    header: "Precio Venta",
    width: [108, 132],
    ...FIGURE,
    field: "prices.0.sale_price",
    cell: ({ prices: [main] }) => (main ? <b>{formatCurrency(main.sale_price)}</b> : "-"),
  },
  iva: { header: "IVA", width: [92, 116], ...FIGURE, cell: taxCell },
  show_in_pos: { header: "POS", width: [46, 72], align: "center", cell: tillCell },
  inventory_cost: { header: "Costo total", width: [112, 144], ...FIGURE, cell: totalCostCell },
  last_purchase: {
    header: "Última compra",
    width: [90, 132],
    align: "right",
    // A product that has not been bought yet shows its creation date here.
    cell: (product) => textCell(formatShortDate(lastPurchaseOrCreated(product)), "code"),
  },
  created: {
    header: "Creación",
    width: [88, 120],
    align: "right",
    cell: ({ created_at }) => textCell(formatShortDate(created_at), "code"),
  },
} satisfies Record<string, Omit<InventoryColumn, "id">>

/**
 * The origin column depends on has_shared_products in both modes, while fe_enabled matters in the
 * simple one alone: the auditor's list has no IVA column.
 */
export function inventoryColumns({
  mode,
  fe_enabled,
  has_shared_products,
}: {
  mode: ListMode
  fe_enabled: boolean
  has_shared_products: boolean
}): InventoryColumn[] {
  const ids: (keyof typeof COLUMNS | false)[] = [
    "name",
    "packaging",
    has_shared_products && "origin",
    "sku_code",
    "bar_code",
    "stock_display",
  ]
  if (mode === "auditor") ids.push("inventory_cost", "cost", "last_purchase", "created")
  else ids.push("cost", "sale_price", fe_enabled && "iva", "show_in_pos")
  // Conditions that did not hold have left false in the list; they go out before the lookup. The
  // order of the ids is the order on screen.
  return ids.filter((id) => id !== false).map((id) => ({ id, ...COLUMNS[id] }))
}
