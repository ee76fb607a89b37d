import { serveFiles } from "../file-worker.ts"
import { writeExport } from "./export-file.ts"

serveFiles(writeExport)
