import { describe, expect, it } from "vitest"
import { decode, encode } from "./wire.ts"

const pass = (value: unknown) => decode(encode(value))

describe("wire", () => {
  it.each([
    ["a record", { id: 7, lines: [{ name: "Café", price: 12.5, note: null }], paid: true }],
    ["bytes", new Uint8Array([0, 1, 254, 255])],
    ["nested bytes", { fileName: "copia.zip", parts: [new Uint8Array([80, 75]), new Uint8Array()] }],
    ["a text that looks like bytes", ["\0bAAAA", "\0u", "\0t", "\0", '"\\u0000']],
    ["a value left out between two given ones", ["Guardado", undefined, "Aviso"]],
  ])("carries %s unchanged", (_name, value) => {
    expect(pass(value)).toEqual(value)
  })

  it("carries a Buffer as bytes and a date as text", () => {
    expect(pass([Buffer.from("hola"), new Date(0)])).toEqual([
      new Uint8Array(Buffer.from("hola")),
      "1970-01-01T00:00:00.000Z",
    ])
  })
})
