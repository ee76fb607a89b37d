/** An archive that the server keeps, as `GET /backup` lists it. */
export interface BackupLogEntry {
  id: number
  /** The file's name without ".zip". */
  name: string
  /** Of who made it. */
  full_name: string
  created_at: string
}

/** A file dialog that gave nothing: the user closed it, or something failed. */
export type NoFile =
  | { success: false; canceled: true; error?: undefined }
  | { success: false; canceled?: undefined; error: string }

export type SaveZipReply = { success: true; filePath: string } | NoFile
export type PickZipReply = { success: true; fileName: string; data: Uint8Array } | NoFile
