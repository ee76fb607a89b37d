/**
 * `success` decides which is filled: the payload's message or the error.
 */
export type AssistantReply =
  { success: true; payload: { message: string } } | { success: false; payload: null; error: string }
