/*
 * Runs the profile store against a stubbed window and a stubbed fetch, so a load passes through
 * the real service and store code. Each case sets one HTTP answer, lets the store fetch, then
 * checks the state left behind and the mode told to the back end. The store is a module singleton
 * shared by the cases, so it is reset before each one.
 */
import { beforeEach, expect, it, vi } from "vitest"
import { profileOf } from "../../../tests/support/fixtures/people.ts"
import { standInWindow } from "../../../tests/support/stand-ins/window-stand-in.ts"
import { initApiUrl } from "../http/base-url.ts"
import { useProfileStore } from "./profile-store.ts"

const setMode = vi.fn(async () => ({ success: true }))
const payload = profileOf("owner")

/**
 * Failures need no catch here: the store turns them into state, which is read again after the
 * fetch because each set replaces the state object.
 */
const load = async (status: number, body: object) => {
  vi.stubGlobal("fetch", async () => new Response(JSON.stringify(body), { status }))
  await useProfileStore.getState().fetchProfile()
  return useProfileStore.getState()
}

beforeEach(async () => {
  standInWindow({
    auth: { getToken: async () => "key", logout: async () => ({}) },
    config: { getEffectiveUrl: async () => "http://server:3800", getMode: async () => "client" },
    pos: { setMode },
  })
  await initApiUrl()
  // The `true` replaces the state instead of merging it; the initial state includes
  // `fetchProfile`, so the action survives.
  useProfileStore.setState(useProfileStore.getInitialState(), true)
})

it.each([
  ["lender", "lender"],
  ["restaurant", "restaurant"],
  ["bakery", "retail"],
])("keeps who is signed in; a business of mode %s sells as %s", async (mode, told) => {
  // The clone keeps the changed mode out of the payload that the other cases share.
  const business = structuredClone(payload)
  Object.assign(business.company_profile.primary!, { pos_mode: mode })
  const { userProfile, loaded } = await load(200, { success: true, payload: business })
  expect(userProfile?.name).toBe("Marcela")
  expect(loaded).toBe(true)
  expect(setMode).toHaveBeenLastCalledWith(told)
})

it("works before there is a company", async () => {
  const company_profile = { primary: null, companies: [] }
  const { error } = await load(200, { success: true, payload: { ...payload, company_profile } })
  expect(error).toBeNull()
  expect(setMode).toHaveBeenLastCalledWith("retail")
})

it.each([
  [
    200,
    { success: true, payload: { company_profile: {} } },
    "El perfil del usuario o la empresa no está disponible",
  ],
  [404, { success: false, error: "Empleado no encontrado" }, "Empleado no encontrado"],
  [500, {}, "Error 500"],
])("a load answered %i with %j keeps the profile and says why", async (status, body, expected) => {
  // A good load comes first, so that the failing one has a profile to lose.
  await load(200, { success: true, payload })
  const { error, userProfile } = await load(status, body)
  expect(error).toBe(expected)
  expect(userProfile?.name).toBe("Marcela")
  expect((await load(200, { success: true, payload })).error).toBeNull()
})

it("changes nothing while the window is being signed out", async () => {
  // The untouched initial values prove that a 401 returns before any `set`.
  expect(await load(401, {})).toMatchObject({ loaded: false, error: null })
})
