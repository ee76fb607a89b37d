import { resource } from "../service-access/rest/resource.ts"

export const reports = resource("/reports", {})
