import type { Person } from "../../fixtures/people.ts"
import { tokenOf } from "../../fixtures/shop-people.ts"
import type { Cloud } from "./cloud.ts"
import { payloadOf } from "./real-server.ts"
import type { Signature } from "./request.ts"

/** Asks the stand-in as another till would: `await callerAt(cloud, "owner")("POST /loans", loan)`. */
export function callerAt(cloud: Pick<Cloud, "url">, person?: Person) {
  let token: Promise<string> | undefined
  return async <Payload>(signature: Signature, body?: object): Promise<Payload> => {
    const [method, path] = signature.split(" ")
    // The promise itself is kept, so calls made at the same time share one token, and later calls
    // reuse it.
    if (person) token ??= tokenOf(person)
    const isForm = body instanceof FormData
    // A form goes without a content type, because `fetch` must write the one that names its
    // boundary.
    const reply = await fetch(cloud.url + path, {
      method,
      headers: {
        ...(token && { authorization: `Bearer ${await token}` }),
        ...(!isForm && { "content-type": "application/json" }),
      },
      body: isForm ? body : JSON.stringify(body),
    })
    return payloadOf(reply)
  }
}
