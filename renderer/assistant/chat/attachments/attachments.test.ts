/*
 * Checks the path of an attachment from picked file to uploaded record: sorting a batch, writing
 * sizes, parsing what the service answers, and the upload list that ties them together. The
 * network is one mocked fetch, and `answer` sets what it replies until changed, so a test can let
 * an upload fail and a later retry succeed. Uploads start inside `add_files` and settle later, so
 * tests read "uploading" straight away and poll for the outcome.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest"
import { standInWindow } from "../../../../tests/support/stand-ins/window-stand-in.ts"
import { initApiUrl } from "../../../shell/http/base-url.ts"
import { isAttachmentExpired, parseAttachment, parseAttachmentList } from "./ai-attachment.ts"
import { checkAttachmentFiles, formatFileSize } from "./file-checks.ts"
import { readyAttachments } from "./pending-attachments.ts"
import { createUploadList } from "./upload-list.ts"

const MB = 1024 * 1024
/**
 * The size is defined on the object itself, where it hides the one File derives from its content.
 * That lets a file of 15 MB be tested with one byte of data.
 */
const fileOf = (name: string, type = "", size = 10) => {
  const file = new File(["x"], name, { type })
  Object.defineProperty(file, "size", { value: size })
  return file
}
const photo = (name = "foto.png") => fileOf(name, "image/png")
const sent = {
  id: "f1",
  file_name: "a.pdf",
  mime_type: "application/pdf",
  size_bytes: 5,
  expires_at: "2025-09-05T18:00:00Z",
}

// The outcome is either the resolved MIME type or the refusal. Accepted types and errors are
// joined before comparing, so a single expected string also shows that a file is not both accepted
// and refused.
test.each<[string, File, string]>([
  ["PDF without a type", fileOf("FACTURA.PDF"), "application/pdf"],
  ["photo of an unknown type", fileOf("a.b.JPeG", "application/octet-stream"), "image/jpeg"],
  ["type in capitals", fileOf("sin extensión", "Image/HEIC"), "image/heic"],
  ["largest file", fileOf("a.pdf", "", 15 * MB), "application/pdf"],
  [
    "text named as a PDF",
    fileOf("notas.pdf", "text/plain"),
    "«notas.pdf» no es una foto ni un PDF. Usa JPG, PNG, WEBP, HEIC o PDF.",
  ],
  [
    "name that an object has",
    fileOf("constructor"),
    "«constructor» no es una foto ni un PDF. Usa JPG, PNG, WEBP, HEIC o PDF.",
  ],
  ["empty file", fileOf("a.pdf", "", 0), "«a.pdf» está vacío."],
  ["file that is too large", fileOf("a.pdf", "", 15 * MB + 1), "«a.pdf» pesa 15 MB; el máximo es 15 MB."],
])("a %s", (_, file, outcome) => {
  const { accepted, errors } = checkAttachmentFiles([file], 0)
  expect([...accepted.map(({ mime_type }) => mime_type), ...errors]).toEqual([outcome])
})

// The edges matter here: 1600 / 1024 is 1.56 and rounds to 2, one byte short of a megabyte is
// still counted in KB and rounds to "1.024 KB" with a dot for thousands, and a size that is
// negative or not finite gives "0 KB".
test("sizes are written as a person reads them", () => {
  const sizes = [0, 1, 1600, 340 * 1024, MB - 1, MB, 10.5 * MB, -1, Number.NaN, Number.POSITIVE_INFINITY]
  expect(sizes.map(formatFileSize)).toEqual([
    "1 KB",
    "1 KB",
    "2 KB",
    "340 KB",
    "1.024 KB",
    "1 MB",
    "10,5 MB",
    "0 KB",
    "0 KB",
    "0 KB",
  ])
})

test("what the service or the storage holds is an attachment only when it is whole", () => {
  const thumbnail_data_url = "data:image/jpeg;base64,AA"
  expect(parseAttachment({ ...sent, thumbnail_data_url, extra: 1 })).toEqual({ ...sent, thumbnail_data_url })
  // A thumbnail that is no acceptable data URL is dropped by itself; the attachment around it
  // survives. A bad required field, as in the next loop, costs the whole attachment.
  for (const wrong of ["https://a.co/b.png", `data:image/png,${"a".repeat(60_000)}`, 7])
    expect(parseAttachment({ ...sent, thumbnail_data_url: wrong })).toEqual(sent)
  for (const change of [
    { id: " " },
    { file_name: "" },
    { mime_type: "text/plain" },
    { size_bytes: -1 },
    { expires_at: "pronto" },
  ])
    expect(parseAttachment({ ...sent, ...change })).toBeUndefined()
  // The null is skipped and the seven whole entries are cut to five. Where no entry is usable, or
  // the value is no array, the result is undefined and not an empty list.
  expect(parseAttachmentList([null, ...Array(7).fill(sent)])).toHaveLength(5)
  expect([parseAttachmentList([{}]), parseAttachmentList(sent)]).toEqual([undefined, undefined])
  // The end itself already counts as expired: one millisecond before is the last valid moment.
  const end = Date.parse(sent.expires_at)
  expect([end - 1, end].map((now) => isAttachmentExpired(parseAttachment(sent)!, now))).toEqual([false, true])
})

const network = vi.fn<typeof fetch>()
/**
 * Builds a new Response for each call, because a response body can be read only once.
 */
const answer = (status: number, body: object) =>
  network.mockImplementation(async () => Response.json(body, { status }))
const list = () => {
  const uploads = createUploadList()
  return Object.assign(uploads, { states: () => uploads.getState().items.map(({ status }) => status) })
}

beforeAll(async () => {
  standInWindow({
    auth: { getToken: async () => "llave" },
    config: { getEffectiveUrl: async () => "http://nube", getMode: async () => "cloud" },
  })
  await initApiUrl()
})
// Sets the successful answer again before each test, so a status or a pending promise left by the
// previous one does not carry over.
beforeEach(() => {
  vi.stubGlobal("fetch", network)
  answer(201, { success: true, payload: sent })
})

test("two quick batches never hold more than five files between them", () => {
  const uploads = list()
  const { add_files } = uploads.getState()
  add_files([photo(), photo(), photo()])
  // Three are on the list, so of this batch the text is refused for its type, two photos fill
  // places four and five, and the last is left over. The count comes after the refusals of single
  // files.
  add_files([fileOf("notas.txt", "text/plain"), photo(), photo(), photo()])
  expect(uploads.states()).toHaveLength(5)
  expect(uploads.getState().errors).toEqual([
    expect.stringContaining("notas.txt"),
    "Máximo 5 archivos por mensaje: uno quedó por fuera.",
  ])
  // An empty batch changes nothing, so the two errors of the batch before are still there; the
  // next batch with files replaces them.
  add_files([])
  expect(uploads.getState().errors).toHaveLength(2)
  add_files([photo(), photo()])
  expect(uploads.getState().errors).toEqual(["Máximo 5 archivos por mensaje: 2 quedaron por fuera."])
  uploads.getState().reset()
  expect(uploads.getState()).toMatchObject({ items: [], errors: [] })
})

test("a file is uploaded at once, again when that failed, and one that was taken off stays off", async () => {
  const uploads = list()
  const { add_files, retry, remove } = uploads.getState()
  answer(500, {})
  add_files([fileOf("a.pdf"), fileOf("")])
  expect(uploads.states()).toEqual(["uploading"])
  await expect.poll(uploads.states).toEqual(["error"])
  expect(readyAttachments(uploads.getState().items)).toEqual([])

  const { local_id } = uploads.getState().items[0]!
  answer(201, { success: true, payload: sent })
  // The count is taken as a difference, since the first attempt has already called the network.
  const calls = network.mock.calls.length
  retry(local_id)
  // The first retry has already moved the item to "uploading", so this one is ignored, as is the
  // one after "done". Only one more request goes out.
  retry(local_id)
  await expect.poll(uploads.states).toEqual(["done"])
  retry(local_id)
  expect(network.mock.calls.length).toBe(calls + 1)
  expect(((network.mock.lastCall![1]!.body as FormData).get("file") as File).name).toBe("a.pdf")
  expect(readyAttachments(uploads.getState().items)).toEqual([sent])

  // Holds the answer back until the photo has been removed, to show that a late success does not
  // bring it back.
  const late = Promise.withResolvers<Response>()
  network.mockReturnValue(late.promise)
  add_files([photo()])
  remove(uploads.getState().items[1]!.local_id)
  late.resolve(Response.json({ payload: sent }))
  // Lets the promise callbacks of the late answer run before the list is read; without it the
  // check could pass too early.
  await new Promise(setImmediate)
  expect(uploads.states()).toEqual(["done"])
})

// A body's own message is shown for 422 alone, trimmed; the "boom" of a 500 stays hidden. The last
// row succeeds over HTTP but lacks its expiry, so parsing rejects it and it ends in the general
// message.
test.each<[number, object, string]>([
  [413, {}, "El archivo supera el máximo de 15 MB."],
  [422, { message: " El PDF tiene clave. " }, "El PDF tiene clave."],
  [422, {}, "El archivo no es válido. Usa una foto (JPG, PNG, WEBP, HEIC) o un PDF."],
  [403, { payload: { code: "AI_NOT_ENABLED" } }, "El asistente no está habilitado para tu negocio."],
  [403, {}, "Tu rol no tiene acceso al asistente."],
  [503, {}, "No hay conexión con el servidor. Revisa tu internet."],
  [500, { error: "boom" }, "No se pudo subir el archivo. Intenta de nuevo."],
  [200, { payload: { ...sent, expires_at: undefined } }, "No se pudo subir el archivo. Intenta de nuevo."],
])("an upload answered with %d and %j says what to do", async (status, body, message) => {
  answer(status, body)
  const uploads = list()
  uploads.getState().add_files([photo()])
  await expect.poll(() => uploads.getState().items[0]!.error_message).toBe(message)
})
