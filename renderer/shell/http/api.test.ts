import { setImmediate } from "node:timers/promises"
import { beforeEach, describe, expect, it, onTestFinished, vi } from "vitest"
import { standInWindow } from "../../../tests/support/stand-ins/window-stand-in.ts"
import { swal, toast } from "../kit/layers/alerts.tsx"
import { api, payloadOf } from "./api.ts"
import { ApiError, codeOf, failureText } from "./api-error.ts"
import { initApiUrl } from "./base-url.ts"
import { queryClient } from "./query-client.ts"

/**
 * `forceLogout` calls `tellSessionEnded` and then `logout`; `removeToken` is reached only when
 * `logout` rejects.
 */
const auth = { getToken: vi.fn(), tellSessionEnded: vi.fn(), logout: vi.fn(), removeToken: vi.fn() }
/**
 * The back end's road to the cloud service. It gives a status and the body as raw text, or null
 * when no whole answer came.
 */
const change = vi.fn()
const isServerThere = vi.fn()
const network = vi.fn<typeof fetch>()
let { location } = standInWindow({})

/**
 * Builds a new Response for each call, because a body can be read only once. A string goes out as
 * it is, so "Bad gateway" arrives as something that is not JSON.
 */
const answer = (status: number, body: unknown) =>
  network.mockImplementation(
    async () =>
      new Response(typeof body === "string" ? body : JSON.stringify(body), { status, headers: KNOWS_KEYS }),
  )
/**
 * Read only when `initApiUrl` runs. A test that changes it must call that again, and must set it
 * back at its end, since `beforeEach` doesn't.
 */
let mode = "client"
/** What a server that knows keys says with every answer. */
const KNOWS_KEYS = { "Idempotency-Replayed": "false" }
/**
 * Turns the expected rejection into a value. Both handlers stand in one `then`, so the error
 * thrown by the first is not swallowed by the second and fails the test.
 */
const refusalOf = (path: string, body?: object): Promise<ApiError> =>
  (body ? api.post(path, body) : api.get(path)).then(
    () => expect.fail("the request was not refused"),
    (failure) => failure,
  )

beforeEach(async () => {
  // Has to come first: it also takes away the default answers, which are then given anew.
  vi.resetAllMocks()
  auth.getToken.mockResolvedValue("key")
  auth.logout.mockResolvedValue({ success: true })
  const config = {
    // The closing slash is there on purpose: `initApiUrl` cuts it off, and the address expected
    // below has a single slash before "inventory".
    getEffectiveUrl: async () => "http://server:3800/",
    getMode: async () => mode,
    isServerThere,
  }
  ;({ location } = standInWindow({ auth, config, cloud: { change } }))
  vi.stubGlobal("fetch", network)
  await initApiUrl()
})

describe("a request", () => {
  it("goes to the mode's server with the token of this moment, and gives the payload", async () => {
    answer(200, { success: true, payload: [7] })
    expect(await payloadOf(api.get("/inventory", { params: { archived: true, search: undefined } }))).toEqual(
      [7],
    )
    // The first answer has shown that the server knows keys, so the post brings one, while the
    // read before it had none. With no token there is no Authorization header to expect.
    auth.getToken.mockResolvedValue(null)
    await api.post("/inventory", { name: "Café" })

    const [[address, first], [, second]] = network.mock.calls as [
      [string, RequestInit],
      [string, RequestInit],
    ]
    expect(address).toBe("http://server:3800/inventory?archived=true")
    expect(first.headers).toMatchObject({ Authorization: "Bearer key" })
    expect(first.headers).not.toHaveProperty("Idempotency-Key")
    expect(second.headers).toEqual({
      "Content-Type": "application/json",
      "Idempotency-Key": expect.any(String),
    })
    expect(second.body).toBe('{"name":"Café"}')
  })

  // Reading through `Headers` ignores the case of names and gives null for a missing key, which
  // `toBeNull` below relies on.
  const keysSent = () =>
    network.mock.calls.map(([, sent]) => new Headers(sent!.headers).get("Idempotency-Key"))
  // What `fetch` does when no connection comes about: it rejects, and there is no status to read.
  const lose = async () => Promise.reject(new TypeError("Failed to fetch"))

  it("keeps the key of a change until that change is answered, for a server that knows keys", async () => {
    answer(200, { success: true })
    await api.get("/banks")
    // Clearing drops the recorded calls but keeps the implementation, so the first key found
    // belongs to this post. Its failure is swallowed, for only the key matters.
    const keyOfNext = async (amount: number) => {
      network.mockClear()
      await api.post("/expenses", { amount }).catch(() => {})
      return keysSent()[0]
    }
    network.mockImplementation(lose)
    const lost = await keyOfNext(5000)
    expect(await keyOfNext(6000)).not.toBe(lost)
    // A 502 doesn't settle the change either. The posts of 5000 that are lost, answered with 502
    // and answered with 200 share one key; the 200 ends the change, so the next post of 5000 gets
    // a new one.
    answer(502, "Bad gateway")
    expect(await keyOfNext(5000)).toBe(lost)
    answer(200, { success: true })
    expect(await keyOfNext(5000)).toBe(lost)
    expect(await keyOfNext(5000)).not.toBe(lost)

    // An answer without the header takes the knowledge back: the next change goes out with no key
    // at all.
    network.mockImplementation(async () => Response.json({ success: true }))
    await api.get("/banks")
    expect(await keyOfNext(5000)).toBeNull()
  })

  it("asks what became of a change that nobody answered, and never takes the browser's own repeat for a second press", async () => {
    // The first press already gets an answer marked as replayed. As this window had no earlier try
    // open, it counts as plain success and gives 7.
    const repeated = { headers: { "Idempotency-Replayed": "true" } }
    network.mockImplementation(async () => Response.json({ success: true, payload: 7 }, repeated))
    expect(await payloadOf(api.post("/banks", { name: "Caja" }))).toBe(7)

    // The post is lost, and the second call is the question about it, sent to `/changes/` with the
    // 36 characters of the key. "Done" becomes the refusal that tells the person the work is
    // registered.
    network.mockImplementationOnce(lose)
    network.mockImplementationOnce(async () =>
      Response.json({ success: true, payload: { done: true } }, repeated),
    )
    await expect(api.post("/banks", { name: "Caja" })).rejects.toThrow(/^Quedó registrado, /)
    expect(network.mock.lastCall![0]).toMatch(/\/changes\/[\w-]{36}$/)

    // Two losses, one for the post and one for the question, leave its fate open. The next press
    // is then a true repeat, and the replayed answer to it is told as a repeat that was skipped.
    network.mockImplementationOnce(lose)
    network.mockImplementationOnce(lose)
    await expect(api.post("/banks", { name: "Caja" })).rejects.toThrow("Servidor no disponible")
    await expect(api.post("/banks", { name: "Caja" })).rejects.toThrow(
      "Ya estaba registrado: no se registró otra vez",
    )
  })

  it("sends no changed second try before it knows what became of the first: both would pay", async () => {
    answer(200, { success: true, payload: { done: true } })
    await api.get("/banks")
    network.mockClear()
    network.mockImplementation(lose)
    // The name under which these payments are compared holds method, path and `paidBefore`, not
    // the amount. So 5000 and 7000 over the same 0 count as two tries of one payment.
    const pay = (amount: number) => api.post("/payments", { amount }, { keyInBody: true, paidBefore: 0 })
    for (const amount of [5000, 7000]) await expect(pay(amount)).rejects.toThrow("Servidor no disponible")
    // Questions have no body and drop out here. One body remains, that of 5000: the payment of
    // 7000 was held back while the question stayed unanswered.
    const sent = network.mock.calls.flatMap(([, request]) =>
      request!.body ? JSON.parse(request!.body as string) : [],
    )
    expect(sent).toMatchObject([{ amount: 5000 }])

    // Now the question is answered: the 5000 was done, so the 7000 is refused without being sent.
    answer(200, { success: true, payload: { done: true } })
    await expect(pay(7000)).rejects.toThrow(
      "El intento anterior ya estaba registrado, y este no se registró.",
    )
  })

  it("takes the same payment for another one once the debt shows the first", async () => {
    answer(200, { success: true, payload: { done: true } })
    await api.get("/banks")
    network.mockClear()
    const pay = (paidBefore: number) =>
      api.post("/credits", { amount: 5000 }, { keyInBody: true, paidBefore })
    // One loss is for the payment and one for the question. The second payment has the same amount
    // but stands over 5000 instead of 0, so it has another name and gets a key of its own.
    network.mockImplementationOnce(lose).mockImplementationOnce(lose)
    await expect(pay(0)).rejects.toThrow("Servidor no disponible")
    await pay(5000)
    const keys = network.mock.calls.flatMap(([, request]) =>
      request!.body ? JSON.parse(request!.body as string).client_operation_id : [],
    )
    expect(new Set(keys).size).toBe(2)
  })

  it("takes a refusal for one, though its status is that of a crash", async () => {
    const refuse = async (headers: object) => {
      network.mockClear()
      const reply = { success: false, error: "Saldo insuficiente en la caja" }
      network.mockImplementation(async () =>
        Response.json(reply, { status: 500, headers: { ...KNOWS_KEYS, ...headers } }),
      )
      await expect(api.post("/expenses", { amount: 9 })).rejects.toThrow("Saldo insuficiente en la caja")
      return network.mock.calls.length
    }
    // Counts requests. With the header `Refused` the 500 is final and one request is enough;
    // without it the same 500 leaves the outcome open, and a second request follows.
    expect([await refuse({ Refused: "true" }), await refuse({})]).toEqual([1, 2])
  })

  it("says nothing of an earlier try that never arrived, once the second is in", async () => {
    answer(200, { success: true, payload: { done: true } })
    await api.get("/banks")
    const told = vi.spyOn(toast, "fire").mockReturnValue()
    network.mockImplementationOnce(lose).mockImplementationOnce(lose)
    await expect(api.post("/expenses", { amount: 5 })).rejects.toThrow("Servidor no disponible")
    await api.post("/expenses", { amount: 5 })
    await expect.poll(() => network.mock.lastCall![0]).toMatch("/changes/")
    // The question has been sent by now, but its answer is still to be handled. One turn of the
    // event loop gives a wrong message the time to appear before the check.
    await setImmediate()
    expect(told).not.toHaveBeenCalled()
  })

  it("sets a value again that was set to another one since its answer was lost", async () => {
    answer(200, { success: true })
    await api.get("/banks")
    const keyOfSwitch = async (enabled: boolean) => {
      network.mockClear()
      await api.put("/app-settings/strict-inventory", { enabled }).catch(() => {})
      return keysSent()[0]
    }
    network.mockImplementationOnce(lose).mockImplementationOnce(lose)
    const lost = await keyOfSwitch(true)
    await keyOfSwitch(false)
    // With the old key the server could take this for a repeat of the first "true" and leave the
    // setting at "false".
    expect(await keyOfSwitch(true)).not.toBe(lost)
  })

  it("never asks what became of a sign-in, for nobody is signed in yet", async () => {
    answer(200, { success: true })
    await api.get("/banks")
    network.mockClear()
    network.mockImplementationOnce(lose)
    await expect(api.post("/auth/user", { username: "ana" })).rejects.toThrow("Servidor no disponible")
    await api.post("/auth/user", { username: "ana" })
    // The two sign-ins and nothing else: a question about the lost one would make three.
    expect(network).toHaveBeenCalledTimes(2)
  })

  it("goes to the cloud service by the back end, which never repeats it but asks at once whether it answers again", async () => {
    mode = "cloud"
    // The mode is read only here, so the change above has no effect until this call.
    await initApiUrl()
    change.mockResolvedValueOnce({ status: 200, body: '{"success":true,"payload":7}' })
    expect(await payloadOf(api.post("/loans", { amount: 5 }, { params: { a: 1 } }))).toBe(7)
    expect(change).toHaveBeenCalledWith(
      expect.objectContaining({ method: "POST", path: "/loans?a=1", body: { amount: 5 } }),
    )
    // Null means that no whole answer came. The window then asks the server's health over `fetch`,
    // and that is the only address found there: the loan itself didn't go that way.
    change.mockResolvedValueOnce(null)
    network.mockImplementation(async () => Response.json({ success: true }))
    await expect(api.post("/loans", { amount: 5 })).rejects.toThrow("Servidor no disponible")
    await expect
      .poll(() => network.mock.calls.map(([address]) => address))
      .toEqual(["http://server:3800/health"])
    mode = "client"
  })

  it("asks the person before it repeats, in the cloud, what nobody answered", async () => {
    mode = "cloud"
    await initApiUrl()
    network.mockImplementation(async () => Response.json({ success: true }))
    const asks = vi.spyOn(swal, "fire")
    const done = { status: 200, body: '{"success":true,"payload":7}' }
    const refused = { status: 500, body: '{"success":false,"error":"Saldo insuficiente"}' }
    const lend = (amount: number, keyInBody = false) =>
      payloadOf(api.post("/loans", { amount }, { keyInBody })).catch(({ message }) => message)

    // Leaves two loans open, one without an answer and one with a 502. The loan of 700 has other
    // content, so it passes without a question.
    change.mockResolvedValueOnce(null).mockResolvedValueOnce({ status: 502, body: "Bad gateway" })
    expect([await lend(500), await lend(600)]).toEqual([
      "Servidor no disponible. Verifica la conexión.",
      "Bad gateway",
    ])
    change.mockResolvedValue(done)
    expect(await lend(700)).toBe(7)
    expect(asks).not.toHaveBeenCalled()

    // As after an empty battery.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 6 * 365 * 86_400_000 })
    // Only `Date` is replaced, so timers and promises run on. The clock is put back even when an
    // expectation fails.
    onTestFinished(() => void vi.useRealTimers())
    asks.mockResolvedValue({ isConfirmed: false })
    expect([await lend(500), await lend(600)]).toEqual(
      Array(2).fill(expect.stringMatching(/^No se registró/)),
    )
    // Still the three calls for 500, 600 and 700: a repeat that the person declines isn't sent.
    expect(change).toHaveBeenCalledTimes(3)
    asks.mockResolvedValue({ isConfirmed: true })
    expect([await lend(500), await lend(500)]).toEqual([7, 7])
    // Two questions were declined and one confirmed. The last loan of 500 asked nothing, because
    // the confirmed one had been answered and was no longer open.
    expect(asks).toHaveBeenCalledTimes(3)

    // A refusal is an answer, a mark harms nobody, and a key in the body is known there.
    change.mockResolvedValueOnce(refused).mockResolvedValueOnce(done)
    expect([await lend(800), await lend(800)]).toEqual(["Saldo insuficiente", 7])
    change.mockResolvedValueOnce(null)
    await api.put("/app-alerts/3/read").catch(() => {})
    await api.put("/app-alerts/3/read")
    change.mockResolvedValueOnce(null)
    await lend(900, true)
    expect(await lend(900, true)).toBe(7)
    // Set otherwise since, it is no repeat.
    change.mockResolvedValueOnce(null)
    for (const enabled of [true, false, true])
      await api.put("/app-settings/strict-inventory", { enabled }).catch(() => {})
    // The count has not moved since the confirmed loan, so none of the later repeats has asked.
    expect(asks).toHaveBeenCalledTimes(3)
    mode = "client"
  })

  it("ends when its server has fallen silent, but not while that is at work", async () => {
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] })
    onTestFinished(() => void vi.useRealTimers())
    // A request that hangs: it gets no answer and ends only when its signal is aborted.
    network.mockImplementation(
      (_, sent) =>
        new Promise((_, reject) => {
          sent!.signal!.addEventListener("abort", () => reject(new TypeError("Failed to fetch")))
        }),
    )
    let end: string | undefined
    void refusalOf("/reports/year").then(({ message }) => {
      end = message
    })
    await expect.poll(() => network).toHaveBeenCalled()
    // Lines up one answer about the server and moves the clock on by six seconds. `end` stays
    // undefined as long as the request is pending.
    const look = async (isThere: boolean) => {
      isServerThere.mockResolvedValueOnce(isThere)
      await vi.advanceTimersByTimeAsync(6000)
      return end
    }
    // One silent look is not enough, and a look that finds the server sets the count back. The
    // fourth look is silent again, and only the one after it makes two in a row and ends the
    // request.
    expect([await look(true), await look(false), await look(true), await look(false)]).toEqual(
      Array(4).fill(undefined),
    )
    await look(false)
    await expect.poll(() => end).toBe("Servidor no disponible. Verifica la conexión.")

    // What fills a slow line keeps the looks waiting too.
    for (const body of [new FormData(), { products: "a".repeat(200_000) }]) {
      end = undefined
      // Without this the poll below would be content with the call of the request before, and the
      // clock could move before this one is sent.
      network.mockClear()
      void refusalOf("/inventory/bulk", body).then(({ message }) => {
        end = message
      })
      await expect.poll(() => network).toHaveBeenCalled()
      // Nineteen silent looks pass and the twentieth ends the request, where the small read above
      // ended after two in a row.
      for (let looks = 1; looks < 20; looks++) expect(await look(false)).toBeUndefined()
      await look(false)
      await expect.poll(() => end).toBe("Servidor no disponible. Verifica la conexión.")
    }
  })

  it("gives up a read that its screen repeats, though the server is there: the next may be answered", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
    onTestFinished(() => void vi.useRealTimers())
    network.mockImplementation(
      (_, sent) =>
        new Promise((_, reject) => {
          sent!.signal!.addEventListener("abort", () => reject(new TypeError("Failed to fetch")))
        }),
    )
    const ended = vi.fn()
    api.get("/comandas", { isRepeated: true }).catch(ended)
    // Were this read given up, the error thrown in its `catch` would go unhandled, which Vitest
    // reports as a failure of the run.
    api.get("/reports/year").catch(() => expect.fail("a long read was given up"))
    await expect.poll(() => network).toHaveBeenCalledTimes(2)
    // After 19 seconds the repeated read is still open; by 79 seconds in all it has been given up,
    // once.
    await vi.advanceTimersByTimeAsync(19_000)
    expect(ended).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(60_000)
    await expect.poll(() => ended).toHaveBeenCalledOnce()
  })

  it("sends a form with the type that the form brings itself", async () => {
    answer(200, { success: true })
    // For a form the browser writes the type itself, with the boundary that parts the fields. A
    // type set by hand would lack that boundary.
    await api.post("/inventory/1/image", new FormData())
    expect(network.mock.calls[0]?.[1]?.headers).not.toHaveProperty("Content-Type")
  })

  it("names a server that does not answer", async () => {
    network.mockRejectedValue(new TypeError("Failed to fetch"))
    const error = "Servidor no disponible. Verifica la conexión."
    expect(await refusalOf("/inventory")).toMatchObject({ status: 503, error, message: error })
  })
})

describe("a refusal", () => {
  // In a record under `error` the message goes before the code. A number is no text, so the field
  // is dropped and the message becomes "Error 500". In the last case the body has a `status` of
  // its own: the fields are copied after the HTTP status is set, so 460 replaces 409.
  it.each([
    [
      422,
      { success: false, error: "La billetera está archivada." },
      { error: "La billetera está archivada.", message: "La billetera está archivada.", success: false },
    ],
    [400, { error: { message: "Falta el nombre", code: "X" } }, { error: "Falta el nombre" }],
    [
      400,
      { error: { code: "LIMIT" }, message: "Hay un límite" },
      { error: "LIMIT", message: "Hay un límite" },
    ],
    [500, { error: 12 }, { error: undefined, message: "Error 500" }],
    [502, "Bad gateway", { error: "Bad gateway", message: "Bad gateway" }],
    [504, "", { error: "", message: "" }],
    [409, { status: 460, payload: { code: "STOCK" } }, { status: 460, payload: { code: "STOCK" } }],
  ])("of %i with %j carries its fields", async (status, body, expected) => {
    answer(status, body)
    expect(await refusalOf("/sales")).toMatchObject({ status, ...expected })
  })

  it("has the code of its payload before one beside it", () => {
    expect(codeOf({ code: "OUTER", payload: { code: "INNER" } })).toBe("INNER")
    expect(codeOf({ code: "OUTER", payload: {} })).toBe("OUTER")
    expect(codeOf(new Error("no reply"))).toBeUndefined()
  })

  // Blank texts and bare codes are passed over for the next candidate. With the code alone, the
  // error's own message is that code too, so the screen's words remain; an empty reply yields
  // "Error 500", which is passed over as well.
  it.each([
    [{ error: "Sin cupo", message: "Otro" }, "Sin cupo"],
    [{ error: " ", message: "Otro" }, "Otro"],
    [
      { error: "COMPANY_NAME_TAKEN", message: "Ya tienes un negocio con ese nombre" },
      "Ya tienes un negocio con ese nombre",
    ],
    [{ error: "COMPANY_NAME_TAKEN" }, "Falló"],
    [{ payload: { message: "Ya fue tomado" } }, "Ya fue tomado"],
    [{ error: "Ruta no encontrada" }, "El servidor tiene una versión anterior de Tendalix. Actualízalo."],
    [{}, "Falló"],
    [undefined, "Falló"],
  ])("%j is told in the server's words, else in the screen's: %s", (reply, said) => {
    // An undefined reply goes in as it is, to try a failure that is no object.
    expect(failureText(reply && new ApiError(500, reply), "Falló")).toBe(said)
  })

  it.each([{ code: "ELECTRONIC_BILLING_DISABLED" }, { payload: { code: "ELECTRONIC_BILLING_DISABLED" } }])(
    "for switched-off electronic billing reads the profile again: %j",
    async (body) => {
      // The entry has to exist beforehand, or there would be no state to mark as invalidated.
      queryClient.setQueryData(["profile"], {})
      answer(403, body)
      await refusalOf("/sales")
      expect(queryClient.getQueryState(["profile"])?.isInvalidated).toBe(true)
    },
  )
})

describe("an ended session", () => {
  // The choice goes by the whole path, not by its beginning: `/auth/profile` signs out though
  // other `/auth/` paths don't, and `/users/me/password` doesn't though `/users/me` does.
  it.each([
    ["/inventory", 1],
    ["/users/me", 1],
    ["/auth/profile", 1],
    ["/auth/user", 0],
    ["/auth/check", 0],
    ["/auth/register", 0],
    ["/auth/reset-password", 0],
    ["/auth/forgot-password", 0],
    ["/users/me/password", 0],
  ])("answered at %s signs out %i times", async (path, times) => {
    answer(401, { success: false, error: "No autorizado" })
    expect(await refusalOf(path)).toMatchObject({ status: 401, error: "No autorizado" })
    expect(auth.logout).toHaveBeenCalledTimes(times)
  })

  it("is also that of whoever no longer works here", async () => {
    // Here the status is 403, and the code inside the payload tells that the session is over.
    answer(403, { success: false, error: "Sin permisos", payload: { code: "OUT_OF_SERVICE" } })
    await refusalOf("/banks")
    expect(auth.logout).toHaveBeenCalledOnce()
  })

  it("signs out once for many refusals", async () => {
    answer(401, {})
    // The refusals come together, and `leave` returns at once while an earlier run is still
    // waiting for `logout`.
    await Promise.all([refusalOf("/banks"), refusalOf("/wallets"), refusalOf("/customers")])
    expect(auth.logout).toHaveBeenCalledOnce()
  })

  it.each([
    ["old", "new", 0],
    [null, "new", 0],
    ["old", null, 1],
  ])("for the token %s, while the machine has %s by now, signs out %i times", async (sent, kept, times) => {
    answer(401, {})
    // The first call gives the token that the request is sent with, later ones what the machine
    // holds when the refusal arrives. If a new token is there by then, the refusal concerns an
    // outdated request, and signing out would end a session that has just begun.
    auth.getToken.mockResolvedValueOnce(sent).mockResolvedValue(kept)
    expect(await refusalOf("/banks")).toMatchObject({ status: 401 })
    expect(auth.logout).toHaveBeenCalledTimes(times)
  })

  it("starts the window again where the back end cannot sign out", async () => {
    answer(401, {})
    // With both calls closed, `leave` swallows the second failure and goes on in the window
    // itself. Replacing the address changes only the hash, which loads nothing, so the reload is
    // needed to start again.
    auth.logout.mockRejectedValue(new Error("closed"))
    auth.removeToken.mockRejectedValue(new Error("closed"))
    await refusalOf("/banks")
    await expect.poll(() => location.reload).toHaveBeenCalledOnce()
    expect(location.replace).toHaveBeenCalledWith("#/")
  })
})
