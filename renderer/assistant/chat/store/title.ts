/*
 * Makes a conversation's title from its first question, or from its attachments when there is no
 * text.
 */
import { type AiAttachment, describeAttachmentsTitle } from "../attachments/ai-attachment.ts"

const MAX_TITLE_LENGTH = 60
const UNTITLED = "Nueva conversación"

/** The first question as a title: one line, without its marks. */
export function deriveTitle(text: string): string {
  const line = text
    .replace(/[\r\n]+/g, " ")
    .replace(/^#{1,6}\s+/, "")
    .replace(/[*_`>]/g, "")
    .replace(/\s+/g, " ")
    .trim()
  if (line.length <= MAX_TITLE_LENGTH) return line || UNTITLED
  const cut = line.slice(0, MAX_TITLE_LENGTH)
  // A last space at index 30 or earlier is ignored, as cutting there would leave thirty characters
  // or fewer.
  const lastSpace = cut.lastIndexOf(" ")
  return `${(lastSpace > MAX_TITLE_LENGTH / 2 ? cut.slice(0, lastSpace) : cut).trimEnd()}…`
}

export const titleOfQuestion = (text: string, attachments: AiAttachment[]) =>
  deriveTitle(text || describeAttachmentsTitle(attachments))
