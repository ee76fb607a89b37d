import { sql } from "kysely"
import type { SupplierAnalytics } from "../../../../../common/purchasing/suppliers.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import type { Cloud } from "../cloud.ts"

/** Tells how many suppliers were new last month, where a shop's own server compares the two months. */
export default function supplierTrend(cloud: Cloud) {
  cloud.around<SupplierAnalytics>("GET /suppliers/analytics", async (_, next) => {
    const analytics = await next()
    const { month_previous } = await getDataSource()
      .selectFrom("suppliers")
      .select(({ fn }) => fn.countAll<number>().as("month_previous"))
      .where(sql<boolean>`date_trunc('month', created_at) = date_trunc('month', now()) - interval '1 month'`)
      .executeTakeFirstOrThrow()
    return { ...analytics, evolution: { month_previous } }
  })
}
