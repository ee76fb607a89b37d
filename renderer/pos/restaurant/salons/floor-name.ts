/*
 * Trims a name first, so spaces alone count as empty.
 */
import { z } from "zod"

const MAX_NAME = 100

export const floorName = (required: string) =>
  z.string().trim().min(1, required).max(MAX_NAME, `Máximo ${MAX_NAME} caracteres`)
