/** A change that a window sends to the cloud service by way of its machine. */
export interface CloudChange {
  /** The window and its machine know the change by this. */
  id: string
  method: "POST" | "PUT" | "PATCH" | "DELETE"
  path: string
  body: object | undefined
  /** The window reads the answer while it is written. */
  inPieces?: boolean
}
