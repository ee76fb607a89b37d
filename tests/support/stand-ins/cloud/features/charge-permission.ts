/*
 * Adds to employee reads whether the person collects orders, and lets the owner change it. The
 * answer is kept by user in the map of the profile feature, so both features work from the same
 * one.
 */
import { z } from "zod"
import type { EmployeeRecord } from "../../../../../common/access/staff.ts"
import { addFields } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"
import profile from "./profile.ts"

/** Who among the employees collects orders, whatever their role. */
export default function chargePermission(cloud: Cloud) {
  const { chargesOrders } = cloud.feature(profile)
  // An employee without a user, or one never set, reads as false.
  addFields<EmployeeRecord>(cloud, ["GET /employees", "GET /employees/:id"], ({ user_id }) => ({
    can_charge_orders: user_id !== null && (chargesOrders.get(user_id) ?? false),
  }))
  cloud.route(
    "PUT /employees/:id/charge-permission",
    async ({ params, body, ask }) => {
      const { can_charge_orders } = strictly(body, { can_charge_orders: z.boolean() })
      // Read first, so an employee that can't be read stops the change before the map is touched.
      const employee = await ask<EmployeeRecord>(`GET /employees/${params.id}`)
      if (employee.user_id !== null) chargesOrders.set(employee.user_id, can_charge_orders)
      return { ...employee, can_charge_orders }
    },
    { access: "owner" },
  )
}
