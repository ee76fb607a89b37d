import { z } from "zod"

export const ALLOWED_ATTACHMENT_MIME_TYPES = [
  "image/jpeg",
  "image/png",
  "image/webp",
  "image/heic",
  "image/heif",
  "application/pdf",
] as const
export type AttachmentMime = (typeof ALLOWED_ATTACHMENT_MIME_TYPES)[number]

export const MAX_ATTACHMENTS_PER_MESSAGE = 5

/** The conversation is stored with its previews, so they stay small. */
const MAX_THUMBNAIL_DATA_URL_LENGTH = 60_000

export const isThumbnail = (address: string) =>
  address.startsWith("data:image/") && address.length <= MAX_THUMBNAIL_DATA_URL_LENGTH

const filledText = z.string().refine((text) => text.trim() !== "")

const aiAttachment = z.object({
  id: filledText,
  file_name: filledText,
  mime_type: z.enum(ALLOWED_ATTACHMENT_MIME_TYPES),
  size_bytes: z.number().nonnegative(),
  /** The cloud service deletes the file then. */
  expires_at: z.string().refine((moment) => !Number.isNaN(Date.parse(moment))),
  thumbnail_data_url: z.string().refine(isThumbnail).optional().catch(undefined),
})

/** A file that the cloud service holds for the chat. */
export type AiAttachment = z.infer<typeof aiAttachment>

/** Reads a record that the service sent or that was stored. */
export const parseAttachment = (value: unknown): AiAttachment | undefined =>
  aiAttachment.safeParse(value).data

export function parseAttachmentList(value: unknown): AiAttachment[] | undefined {
  if (!Array.isArray(value)) return undefined
  const attachments = value.flatMap((entry) => parseAttachment(entry) ?? [])
  return attachments.length ? attachments.slice(0, MAX_ATTACHMENTS_PER_MESSAGE) : undefined
}

export const isAttachmentExpired = ({ expires_at }: AiAttachment, now = Date.now()) =>
  Date.parse(expires_at) <= now

export const isImageMime = (mime_type: string) => mime_type.startsWith("image/")

/** Names the conversation when its first question is files alone. */
export function describeAttachmentsTitle([first, ...others]: Pick<AiAttachment, "file_name">[]): string {
  if (!first) return ""
  return others.length ? `${first.file_name} y ${others.length} más` : first.file_name
}
