/*
 * Decides who may load the main business's inventory into a branch, and words the choices and the
 * results. The summaries are built from the counts in the server's answer, while the hook combines
 * the profile and the permissions into one flag and the list of active branches.
 */
import { useMemo } from "react"
import type { CloneProductsResult, ShareProductsResult } from "../../../common/access/branches.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import { activeBranchesOf } from "../../shell/profile/branches.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useProfile } from "../../shell/profile/profile.ts"

export type LoadMode = "clone-all" | "share-all"

export const LOAD_MODE_OPTIONS: { value: LoadMode; title: string; description: string }[] = [
  {
    value: "clone-all",
    title: "Clonar todo el inventario",
    description: "Copia independiente: la sucursal maneja su propio stock.",
  },
  {
    value: "share-all",
    title: "Compartir todo el inventario",
    description: "Mismo inventario: la sucursal vende del stock del principal.",
  },
]

export const isShareMode = (mode: LoadMode | undefined) => mode === "share-all"

export function cloneSummaryText({ created, skipped }: CloneProductsResult): string {
  const copied = formatCount(created, "producto clonado", "productos clonados")
  if (skipped.length === 0) return copied
  // One reason other than "combo" is enough for the second wording: a combo and a repeated SKU
  // together read "2 omitidos por duplicado".
  const cause = skipped.every(({ reason }) => reason === "combo") ? "por ser combos" : "por duplicado"
  return `${copied} · ${formatCount(skipped.length, "omitido", "omitidos")} ${cause}`
}

export const shareSummaryText = ({ mode, shared }: ShareProductsResult): string =>
  mode === "all"
    ? "Se compartió todo el inventario con la sucursal"
    : `${formatCount(shared, "producto compartido", "productos compartidos")} con la sucursal`

const SKIP_REASONS = new Map([
  ["name", "nombre duplicado"],
  ["sku", "SKU duplicado"],
  ["barcode", "código de barras duplicado"],
  ["combo", "es un combo (su receta vive en el negocio principal)"],
])

/**
 * A reason without a label is shown as it came.
 */
export const cloneSkipReasonLabel = (reason: string) => SKIP_REASONS.get(reason) ?? reason

/** Only the owner hands out the inventory, and only from the main business. */
export function useLoadProductsToBranch() {
  const company = useProfile((profile) => profile.companyProfile)
  const isEnabled = useProfile((profile) => profile.userProfile?.branches_enabled)
  const { userType } = usePermissions()
  const activeBranches = useMemo(() => activeBranchesOf(company?.companies ?? []), [company])
  // Compared with false on purpose: while no company profile is there the value is undefined, and
  // that must not pass for the main business.
  const isMain = company?.primary?.is_branch === false
  const canLoad = userType === "owner" && isEnabled === true && isMain && activeBranches.length > 0
  return { activeBranches, canLoad }
}
