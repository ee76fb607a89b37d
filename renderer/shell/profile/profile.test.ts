/*
 * Checks the profile query through the real query client, with the window and fetch stubbed. Each
 * load runs the query, which tells the back end the selling mode and fills the cache that
 * `getKnownProfile` reads. That cache is not emptied between cases, so every load has to go past
 * what is already there.
 */
import { beforeEach, expect, it, vi } from "vitest"
import { profileOf } from "../../../tests/support/fixtures/people.ts"
import { standInWindow } from "../../../tests/support/stand-ins/window-stand-in.ts"
import { initApiUrl } from "../http/base-url.ts"
import { queryClient } from "../http/query-client.ts"
import { getKnownProfile, PROFILE_QUERY } from "./profile.ts"

const setMode = vi.fn(async () => ({ success: true }))
const payload = profileOf("owner")

const load = (body: object) => {
  vi.stubGlobal("fetch", async () => new Response(JSON.stringify(body)))
  // With a stale time of 0 cached data does not count as fresh, so the new stub is really asked.
  return queryClient.fetchQuery({ ...PROFILE_QUERY, staleTime: 0 })
}

beforeEach(async () => {
  standInWindow({
    auth: { getToken: async () => "key" },
    config: { getEffectiveUrl: async () => "http://server:3800", getMode: async () => "client" },
    pos: { setMode },
  })
  await initApiUrl()
})

it.each([
  ["lender", "lender"],
  ["restaurant", "restaurant"],
  ["bakery", "retail"],
  [undefined, "retail"],
])("the business and who is signed in; one of mode %s sells as %s", async (pos_mode, told) => {
  const business = structuredClone(payload)
  // The first day there is no company yet.
  if (pos_mode) Object.assign(business.company_profile.primary!, { pos_mode })
  else Object.assign(business.company_profile, { primary: null })
  await load({ success: true, payload: business })
  expect(getKnownProfile().userProfile?.name).toBe("Marcela")
  expect(setMode).toHaveBeenLastCalledWith(told)
})

it("half a profile is a failure, and the whole one from before is kept", async () => {
  await load({ success: true, payload })
  // An empty `company_profile` object still passes its own check; the missing `user_profile` is
  // what makes the query reject. The rejection leaves the cached data of the first load in place.
  await expect(load({ success: true, payload: { company_profile: {} } })).rejects.toThrow(
    "El perfil del usuario o la empresa no está disponible",
  )
  expect(getKnownProfile().userProfile?.name).toBe("Marcela")
})
