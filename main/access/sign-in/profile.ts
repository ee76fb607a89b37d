import type { CompanyProfile, ProfilePayload, UserProfile } from "../../../common/access/profile.ts"
import { BusinessError, notFound } from "../../../common/business-error.ts"
import { OUT_OF_SERVICE } from "../../../common/refusal-codes.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { Company } from "../../database/tables.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { resolveEffectivePermissions } from "../../identity/rights.ts"
import { readCompany } from "../business/company.ts"

/** The signed-in person with their rights, and the business they work for. */
export async function readProfile(user: CurrentUser): Promise<ProfilePayload> {
  const [person, company, permissions] = await Promise.all([
    user.account === "employee" ? readEmployee(user.user_id) : readUser(user.user_id),
    readCompany(),
    resolveEffectivePermissions(user),
  ])
  const primary = company ? buildCompanyData(company) : null
  return {
    company_profile: { primary, companies: primary ? [primary] : [] },
    user_profile: { ...person, permissions },
  }
}

type Person = Omit<UserProfile, "permissions">

async function readUser(id: number): Promise<Person> {
  const user = await getDataSource()
    .selectFrom("users")
    .select(["id", "name", "lastname", "email", "type", "created_at"])
    .where("id", "=", id)
    .executeTakeFirst()
  if (!user) throw notFound("Usuario no encontrado")
  return {
    ...user,
    created_at: user.created_at.toISOString(),
    can_view_profit: true,
    can_view_cash: true,
    can_view_product_margin: true,
    can_view_product_profit: true,
  }
}

async function readEmployee(userId: number): Promise<Person> {
  const employee = await getDataSource()
    .selectFrom("employees")
    .select(["id", "name", "email", "username", "created_at"])
    .select(["can_view_profit", "can_view_cash", "can_view_product_margin", "can_view_product_profit"])
    .where("user_id", "=", userId)
    .where("is_archived", "=", false)
    .where("login_enabled", "=", true)
    .executeTakeFirst()
  if (!employee) throw new BusinessError("Empleado no encontrado", { status: 404, code: OUT_OF_SERVICE })
  const { username, email, created_at, ...rest } = employee
  return {
    ...rest,
    lastname: "",
    email: email || username || "",
    type: "employee",
    created_at: created_at.toISOString(),
  }
}

const buildCompanyData = (company: Company): CompanyProfile => ({
  id: company.id,
  name: company.name,
  is_branch: false,
  balance: company.balance,
  document_number: company.document_number || null,
  address: company.address || null,
  email: company.email || null,
  phone_number: company.phone_number || null,
  created_at: company.created_at.toISOString(),
  updated_at: company.updated_at.toISOString(),
})
