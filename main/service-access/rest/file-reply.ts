import { open } from "node:fs/promises"
import type { Response } from "express"
import { streamTo } from "./streamed-replies.ts"

/** What a route answers to send a file as it is, in place of a payload in the envelope. */
export class FileReply {
  readonly path: string
  readonly headers: Record<string, string>

  constructor(path: string, headers: Record<string, string>) {
    this.path = path
    this.headers = headers
  }

  async sendTo(response: Response): Promise<void> {
    await using file = await open(this.path)
    response.set({ ...this.headers, "Content-Length": String((await file.stat()).size) })
    await streamTo(response, file.createReadStream())
  }
}
