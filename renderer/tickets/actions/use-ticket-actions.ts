import { bridge } from "../../shell/bridge.ts"

/** Prints on the thermal printer and tells of a failure itself. With a note's id, later notes are left out. */
async function handlePrint(
  ticketId: number,
  consolidated = false,
  includeNotes = false,
  upToNoteId?: number,
) {
  const { tickets, dialog } = bridge()
  try {
    const reply = await tickets.print(ticketId, consolidated, includeNotes, upToNoteId)
    if (!reply.success)
      await dialog.alert(reply.message || "Error al iniciar la impresión.", "error", "Error de Impresión")
  } catch (error) {
    console.error("Error al imprimir ticket:", error)
    await dialog.alert("Ocurrió un error al intentar imprimir.", "error", "Error")
  }
}

export type PrintHandler = typeof handlePrint

export const useTicketActions = () => ({ handlePrint })
