/*
 * Lays out the read-only pieces of the kit in three panels: marks, alerts and data rows. Marks
 * takes no props, keeps no state of its own and passes literal values straight to the widgets, so
 * what appears depends only on those widgets. The amounts are the exception, as they go through
 * formatCurrency first.
 */
import { CreditCard, Package, Store, Truck } from "lucide-react"
import { formatCurrency } from "../../common/formats/numbers.ts"
import { Alert } from "../shell/kit/alert.tsx"
import { Badge, CountPill } from "../shell/kit/badge.tsx"
import { ConnectionStatusBadge } from "../shell/kit/connection-status-badge.tsx"
import { Cut } from "../shell/kit/cut.tsx"
import { ProgressBar } from "../shell/kit/figures/progress-bar.tsx"
import { ProductDrawing, ProductImage, ProductThumb } from "../shell/kit/product-image.tsx"
import { CollapsibleSection } from "../shell/kit/sections/collapsible-section.tsx"
import { InfoRow, SectionHeader } from "../shell/kit/sections/section-header.tsx"
import { Row, Specimen } from "./specimen.tsx"

/**
 * Returns a fragment, so the three panels become direct children of whatever layout the caller
 * provides; a wrapper element here would turn them into a single item of a parent grid or flex
 * box.
 */
export function Marks() {
  // Several samples stand for a variant by what they omit. Only the stable connection gets a
  // latency, ProductImage has no source and so supplies a fallback, the last Alert leaves out its
  // variant, and the second collapsible section lacks defaultOpen. InfoRow is given both plain
  // text and elements, and the long name is held to a maximum width to give Cut something to
  // shorten. The figures are independent samples: 45000 and 120000 add up to 165000, not to the
  // 99480 shown as the total.
  return (
    <>
      <Specimen title="Marcas">
        <Row>
          <CountPill count={64} singular="venta" plural="ventas" />
          <Badge tone="good">Pagado</Badge>
          <Badge tone="due">Vigente</Badge>
          <Badge tone="bad">Vencido</Badge>
          <Badge tone="info">Combo</Badge>
        </Row>
        <Row>
          <Badge tone="good" caps>
            Venta
          </Badge>
          <Badge tone="due" caps>
            Pedido
          </Badge>
          <Badge tone="bad" caps>
            Anulada
          </Badge>
          <Badge tone="primary">Base</Badge>
          <kbd className="kbd">Esc</kbd>
        </Row>
        <Row>
          <ConnectionStatusBadge state="connecting" />
          <ConnectionStatusBadge state="stable" latencyMs={12} />
          <ConnectionStatusBadge state="unstable" />
          <ConnectionStatusBadge state="down" />
        </Row>
        <ProgressBar
          value={0.47}
          tone="due"
          marker={0.5}
          markerLabel="Ritmo esperado a hoy"
          ariaLabel="Meta del mes"
        />
        <Row>
          <ProductDrawing name="Café molido" />
          <ProductDrawing name="Huevos AA x 30" kind="presentation" />
          <ProductDrawing name="Canasta básica" kind="combo" />
          <ProductThumb name="Queso campesino" />
          <ProductImage alt="Sin foto" fallback={<Package className="size-5" aria-hidden />} />
        </Row>
      </Specimen>

      <Specimen title="Avisos">
        <Alert variant="destructive">La contraseña ingresada es incorrecta</Alert>
        <Alert variant="warning">Está pagando parcialmente el ticket.</Alert>
        <Alert variant="success">El correo quedó verificado.</Alert>
        <Alert>Los precios incluyen IVA.</Alert>
      </Specimen>

      <Specimen title="Datos">
        <SectionHeader icon={Store} title="Negocio" />
        <dl>
          <InfoRow label="Modo" value="Servidor" />
          <InfoRow label="Dirección" value="192.168.1.20:3900" mono />
          <InfoRow
            label="Nombre"
            value={<Cut as="div" className="max-w-48" text="Distribuidora La Peña del Ñandú S.A.S." />}
          />
          <InfoRow label="Estado" value={<Badge tone="good">Conectado</Badge>} />
        </dl>
        <div className="folds">
          <CollapsibleSection
            grouped
            defaultOpen
            icon={CreditCard}
            iconTone="good"
            title="Abonos y movimientos"
            subtitle="2 registrados"
            trailing={<Badge>2</Badge>}
          >
            <dl>
              <InfoRow label="Efectivo" value={formatCurrency(45000)} />
              <InfoRow label="Transferencia" value={formatCurrency(120000)} />
            </dl>
          </CollapsibleSection>
          <CollapsibleSection grouped icon={Truck} title="Transporte" subtitle="Sin asignar">
            Elige quién lleva la compra.
          </CollapsibleSection>
        </div>
        <div className="display to-pay">
          <span>Total</span>
          <b className="money">{formatCurrency(99480)}</b>
        </div>
      </Specimen>
    </>
  )
}
