import { readId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { getCompanyLocal, updateCompany } from "./company.ts"

/** Tickets and reports print the company, whoever asks for them. */
export const companies = resource("/companies", {
  "GET /": { access: "signed-in", run: getCompanyLocal },
  "PUT /:id": {
    access: "canAccessSettings",
    run: ({ params, body }) => updateCompany(readId(params.id), body),
  },
})
