import type { AiCard } from "../../cards/ai-card.ts"
import type { AiAttachment } from "../attachments/ai-attachment.ts"

/** A tool that the assistant used for an answer. */
export interface ChatToolTrace {
  /** Once in each answer. */
  name: string
  label: string
  status: "running" | "done" | "error"
}

export interface ChatMessage {
  id: string
  role: "user" | "assistant"
  /** For a failed answer, why it failed. */
  content: string
  /** Milliseconds since the epoch, as are the conversation's moments. */
  created_at: number
  attachments?: AiAttachment[]
  is_streaming?: boolean
  /** It failed before anything of it had arrived. */
  is_error?: boolean
  /** It failed after a part of it had arrived, which stays. */
  interrupted?: boolean
  /** What the service adds to an answer, or why it was interrupted. */
  notice?: string
  tools?: ChatToolTrace[]
  cards?: AiCard[]
}

export interface ChatConversation {
  id: string
  title: string
  created_at: number
  updated_at: number
  messages: ChatMessage[]
}
