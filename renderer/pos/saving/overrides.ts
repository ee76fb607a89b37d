import { INSUFFICIENT_STOCK, MINIMUM_MARGIN } from "../../../common/refusal-codes.ts"
import { bridge } from "../../shell/bridge.ts"
import { getKnownPermissions } from "../../shell/profile/permissions.ts"

export interface Overrides {
  override_margin?: boolean
  override_stock?: boolean
}

/** How the questions name what is being authorised. */
export interface OverrideWording {
  /** "la venta" */
  subject: string
  /** "procesar el pago" */
  goOn: string
  /** The button that authorises. */
  button: string
}

const OBSTACLES = [
  {
    code: MINIMUM_MARGIN,
    flag: "override_margin",
    title: "Margen por debajo del mínimo",
    fallback: "Margen por debajo del mínimo permitido.",
    detail: ({ goOn }: OverrideWording) =>
      `Como administrador puedes autorizar esta venta. ¿Deseas continuar y ${goOn}?`,
  },
  {
    code: INSUFFICIENT_STOCK,
    flag: "override_stock",
    title: "Stock insuficiente",
    fallback: "Stock insuficiente para completar la venta.",
    detail: ({ subject }: OverrideWording) =>
      `Como administrador puedes autorizar ${subject} aunque el stock no alcance. El inventario quedará en negativo y será necesario ajustarlo después.`,
  },
] as const

/**
 * Handles a sale that was refused for its low margin or its missing stock. An administrator is asked to authorise it,
 * and the sale is sent again. Returns the last reply; nothing if the user may not authorise it, or says no.
 */
export async function negotiateOverrides<Answer extends { success: boolean; code?: string; message: string }>(
  first: Answer,
  resend: (overrides: Overrides) => Promise<Answer>,
  wording: OverrideWording,
): Promise<Answer | undefined> {
  let reply = first
  let granted: Overrides = {}
  for (const { code, flag, title, fallback, detail } of OBSTACLES) {
    if (reply.success || reply.code !== code) continue
    const message = reply.message || fallback
    if (!getKnownPermissions().isAdmin) {
      await bridge().dialog.alert(message, "warning", title)
      return
    }
    const { response } = await bridge().dialog.show({
      type: "warning",
      title,
      message,
      detail: detail(wording),
      buttons: [wording.button, "Cancelar"],
      defaultId: 1,
      cancelId: 1,
    })
    if (response !== 0) return
    granted = { ...granted, [flag]: true }
    reply = await resend(granted)
  }
  return reply
}
