/*
 * Tests the rules for a customer's document without rendering a form: the check digit, the key by
 * which documents are compared, and the fiscal part of the saved payload. The payload cases pass a
 * stored record through valuesOf first, as editing a customer does.
 */
import { expect, test } from "vitest"
import type { CustomerRecord } from "../../../common/access/customers.ts"
import { buildCustomerPayload, documentKey, valuesOf } from "./customer-values.ts"
import { calculateDianDv } from "./dian-check-digit.ts"

// For "8" the sum is 8 × 3 = 24, the rest by 11 is 2 and the digit 11 - 2 = 9; for "4" it is 12,
// and the rest of 1 stands as it is. The sixteen-digit number has one digit more than there are
// weights, and that one adds nothing.
test.each([
  ["800197268", "4"],
  ["890.903.938", "8"],
  ["860002964", "4"],
  ["800197268-4", calculateDianDv("8001972684")],
  ["0", "0"],
  ["4", "1"],
  ["8", "9"],
  ["7", "1"],
  ["9000000800197268", "4"],
  ["sin NIT", null],
  [undefined, null],
])("the check digit of %s is %s", (nit, digit) => expect(calculateDianDv(nit)).toBe(digit))

test.each([
  ["43.111.222", "43111222"],
  [" CC 43 111 222", "cc43111222"],
  ["890.903.938-8", "890903938"],
  ["T-28", "t28"],
  ["222222222222", ""],
  ["0", ""],
  [" - ", ""],
  [null, ""],
])("the document %j is compared as %j", (document, key) => expect(documentKey(document)).toBe(key))

const [CC, NIT] = [3, 6]
/**
 * One code is a number and the other a string, so the cases also cover their conversion to text.
 */
const catalogues = {
  documentTypes: [
    { id: CC, code: 13, name: "Cédula" },
    { id: NIT, code: "31", name: "NIT" },
  ],
}
const valuesWith = (stored: Partial<CustomerRecord>) => valuesOf({ doc_number: "800197268", ...stored })

test.each<[string, Partial<CustomerRecord>, number, string | null]>([
  ["a person without a kind of document", {}, CC, null],
  ["a company without one", { person_type: "COMPANY" }, NIT, "4"],
  ["a person with a NIT and a wrong digit", { type_document_identification_id: NIT, dv: "1" }, NIT, "4"],
  [
    "a company with a cédula",
    { person_type: "COMPANY", type_document_identification_id: CC, dv: "4" },
    CC,
    null,
  ],
])("%s", (_, stored, type_document_identification_id, dv) => {
  expect(buildCustomerPayload(valuesWith(stored), true, catalogues)).toMatchObject({
    type_document_identification_id,
    dv,
  })
})

test("what is stored of the fiscal data survives a save without the catalogues, or without electronic invoicing", () => {
  // The digit computed for this document would be 4, so a "1" in the payload shows that the stored
  // one was kept.
  const fiscal = { type_document_identification_id: NIT, dv: "1", municipality_id: 149 }
  expect(buildCustomerPayload(valuesWith(fiscal), true)).toMatchObject({
    ...fiscal,
    merchant_registration: null,
  })
  expect(Object.keys(buildCustomerPayload(valuesWith(fiscal), false)).join()).toBe(
    "person_type,name,email,phone,doc_number,address,category_id",
  )
})
