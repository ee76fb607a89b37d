/*
 * Lets whoever is signed in list the numbering series, and asks for the settings right to change
 * the prefix of one.
 */
import { readId } from "../../service-access/rest/request-values.ts"
import { resource } from "../../service-access/rest/resource.ts"
import { changePrefix, listTicketSettings } from "./numbering-series.ts"

export const ticketSettings = resource("/ticket-settings", {
  "GET /": { access: "signed-in", run: listTicketSettings },
  "PUT /:id": {
    access: "canAccessSettings",
    run: ({ params, body }) => changePrefix(readId(params.id), body),
  },
})
