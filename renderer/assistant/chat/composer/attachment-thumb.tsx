import { FileText, Image } from "lucide-react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { isImageMime } from "../attachments/ai-attachment.ts"

interface AttachmentThumbProps {
  mime_type: string
  thumbnail_data_url?: string | null
  /** On a coloured ground, such as the user's own bubble. */
  tone?: "default" | "inverted"
}

/** A square with the photo's preview, or a mark of what the file is. Whoever shows it gives its size. */
export function AttachmentThumb({ mime_type, thumbnail_data_url, tone = "default" }: AttachmentThumbProps) {
  const classes = "tile attachment-thumb"
  if (thumbnail_data_url) return <img className={classes} src={thumbnail_data_url} alt="" draggable={false} />
  const isImage = isImageMime(mime_type)
  const Icon = isImage ? Image : FileText
  return (
    <span className={joinClasses(classes, tone === "inverted" ? "inverted" : !isImage && "bad")}>
      <Icon aria-hidden />
    </span>
  )
}
