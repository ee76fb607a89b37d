import type { CompanyProfile, ProfilePayload } from "../../../../../common/access/profile.ts"
import { BusinessError } from "../../../../../common/business-error.ts"
import type { Cloud } from "../cloud.ts"

/** What the cloud adds to the profile. A window sees a change when it loads the profile again. */
export default function profile(cloud: Cloud) {
  const state = {
    posMode: cloud.options.posMode ?? "retail",
    electronicBilling: cloud.options.electronicBilling ?? false,
    isActive: true,
    branchesEnabled: false,
    /** By the id in the person's profile. Whoever is not here charges if the real server lets them. */
    chargesOrders: new Map<number, boolean>(),
  }

  const inCloud = (company: CompanyProfile): CompanyProfile => ({
    pos_mode: state.posMode,
    is_active: state.isActive,
    electronic_billing_enabled: state.electronicBilling,
    ...company,
  })

  cloud.around<ProfilePayload>("GET /auth/profile", async (_request, next): Promise<ProfilePayload> => {
    const { company_profile, user_profile: user } = await next()
    const { primary, companies } = company_profile
    const chosen = user.type === "employee" ? state.chargesOrders.get(user.id) : true
    return {
      company_profile: { primary: primary && inCloud(primary), companies: companies.map(inCloud) },
      user_profile: {
        branches_enabled: state.branchesEnabled,
        can_charge_orders: chosen ?? user.permissions.includes("canViewAllSales"),
        ...user,
      },
    }
  })
  return state
}

export function requireElectronicBilling(cloud: Cloud) {
  if (cloud.feature(profile).electronicBilling) return
  throw new BusinessError("La facturación electrónica no está habilitada", {
    status: 403,
    code: "ELECTRONIC_BILLING_DISABLED",
  })
}
