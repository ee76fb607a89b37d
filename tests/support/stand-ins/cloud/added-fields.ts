import { z } from "zod"
import type { Cloud } from "./cloud.ts"
import { type CloudRequest, type Signature, strictly } from "./request.ts"

/** Adds fields to the record, or to each of the list of records, that the real server answers on these paths. */
export function addFields<Row extends object>(
  cloud: Cloud,
  signatures: Signature[],
  fieldsOf: (row: Row, request: CloudRequest) => object | undefined,
): void {
  for (const signature of signatures) {
    cloud.around<Row | Row[] | null>(signature, async (request, next) => {
      const extend = (row: Row) => ({ ...row, ...fieldsOf(row, request) })
      const payload = await next()
      return Array.isArray(payload) ? payload.map(extend) : payload && extend(payload)
    })
  }
}

export const TICKET_READS: Signature[] = ["GET /sales", "GET /sales/:id"]
export const PRODUCT_READS: Signature[] = ["GET /inventory", "GET /inventory/:id"]

/** Hands over the body of every product that is saved, once the real server has taken it. */
export function onProductSaved(
  cloud: Cloud,
  remember: (id: number, body: CloudRequest["body"]) => void,
): void {
  for (const signature of ["POST /inventory", "PUT /inventory/:id"] as const) {
    cloud.around<{ id: number }>(signature, async ({ body }, next) => {
      const product = await next()
      remember(product.id, body)
      return product
    })
  }
}

export const CUSTOMER_READS: Signature[] = ["GET /customers", "GET /customers/:id"]

/** Checks the fields of `shape` that a saved customer carries, and hands them over once the real server has taken it. */
export function onCustomerSaved<Shape extends z.ZodRawShape>(
  cloud: Cloud,
  shape: Shape,
  remember: (id: number, sent: Partial<z.infer<z.ZodObject<Shape>>>) => void,
): void {
  for (const signature of ["POST /customers", "PUT /customers/:id"] as const) {
    cloud.around<{ id: number }>(signature, async ({ body }, next) => {
      const own = Object.fromEntries(Object.entries(body).filter(([name]) => name in shape))
      strictly(own, z.object(shape).partial().shape)
      const customer = await next()
      remember(customer.id, own as Parameters<typeof remember>[1])
      return customer
    })
  }
}
