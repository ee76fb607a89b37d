/** What a service answers when it has done its work; a refusal is thrown. */
export type Done<Outcome> = { success: true; message: string } & Outcome

/** An outcome whose values are null, and whose lists are empty, while nothing was done. */
export type Blankable<Outcome> = {
  [Name in keyof Outcome]: Outcome[Name] extends unknown[] ? Outcome[Name] : Outcome[Name] | null
}

/** What a window is told of a change to a ticket. */
export type SaleReply<Outcome> = Blankable<Outcome> & {
  success: boolean
  message: string
  /** Of a refusal that asks for more than its message: see refusal-codes.ts. */
  code?: string
  /** The server is away: the change waits in the outbox. */
  queued?: boolean
  /** A refusal that a till keeps until `outbox.confirmRefusal` says that its cashier has read it. */
  refusalId?: string
}

/** What a window is told of a read: the record under its name, or why there is none. */
export type ReadReply<Name extends string, Value, Missing = null> =
  | ({ success: true; message?: undefined } & Record<Name, Value>)
  | ({ success: false; message: string } & Record<Name, Missing>)

export type TicketNoteReply =
  { success: true; notes: string | null; message?: undefined } | { success: false; message: string }
