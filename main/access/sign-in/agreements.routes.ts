import { resource } from "../../service-access/rest/resource.ts"
import { acceptAgreement, listAcceptances } from "./agreements.ts"

export const agreements = resource("/agreements", {
  "GET /acceptances": { access: "signed-in", run: listAcceptances },
  "POST /accept": { access: "signed-in", status: 201, run: ({ body }) => acceptAgreement(body) },
})
