import { isCloudService } from "./base-url.ts"

/** Lets a server refuse a change if the record isn't what the form has just read. The cloud service doesn't compare. */
export const madeFor = (stored: { updated_at: string } | undefined) =>
  stored && !isCloudService() ? { made_for: stored.updated_at } : {}
