import { open } from "node:fs/promises"
import { pipeline } from "node:stream/promises"
import type { Response } from "express"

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
    await pipeline(file.createReadStream(), response).catch((error) => {
      // The caller has changed its mind.
      if (error.code !== "ERR_STREAM_PREMATURE_CLOSE") throw error
    })
  }
}
