/*
 * Lists the files of a question, each with a thumbnail, its name and its size, and marks the ones
 * that have expired.
 */
import { Clock } from "lucide-react"
import { Cut } from "../../../shell/kit/cut.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { type AiAttachment, isAttachmentExpired } from "../attachments/ai-attachment.ts"
import { formatFileSize } from "../attachments/file-checks.ts"
import { AttachmentThumb } from "../composer/attachment-thumb.tsx"

/** The files that went with a question. */
export const MessageAttachments = ({ attachments }: { attachments: AiAttachment[] }) => (
  <ul className="sent-files">
    {attachments.map((attachment) => {
      // Worked out at each drawing, so a file that expires while the page is open is marked at the
      // next drawing, not at that moment. An expired file shows a clock and "Vencido" where its
      // size would be, and its tooltip gives the reason.
      const isExpired = isAttachmentExpired(attachment)
      return (
        <li
          key={attachment.id}
          className={joinClasses(isExpired && "expired")}
          title={`${attachment.file_name}${isExpired ? " · vencido: el asistente ya no puede leerlo" : ""}`}
        >
          <AttachmentThumb {...attachment} tone="inverted" />
          <span className="about">
            <Cut as="b" text={attachment.file_name} />
            <small>
              {isExpired && <Clock aria-hidden />}
              {isExpired ? "Vencido" : formatFileSize(attachment.size_bytes)}
            </small>
          </span>
        </li>
      )
    })}
  </ul>
)
