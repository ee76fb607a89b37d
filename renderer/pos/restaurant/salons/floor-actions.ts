/*
 * Puts a question before each change that archives a salon or table or detaches a table, and makes
 * the change only on a yes. The actions pass their wording and a function to one shared routine,
 * so no request starts before the answer. After a success the mutations refresh the lists
 * themselves.
 */
import type { RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { bridge } from "../../../shell/bridge.ts"
import { failureAlert } from "../../../shell/forms/alert-failure.ts"
import { useSalonMutations, useTableMutations } from "../floor/floor-queries.ts"

interface Question {
  title: string
  message: string
  /**
   * Heads the alert after a failed change, with failed as its text.
   */
  failedTitle: string
  failed: string
}

async function ask({ title, message, failedTitle, failed }: Question, change: () => Promise<unknown>) {
  // The closing question is added here, so a message has to end as a full sentence. On a no,
  // change is never called.
  if (await bridge().dialog.confirm(`${message} ¿Continuar?`, title)) {
    await change().catch(failureAlert(failed, failedTitle))
  }
}

/** What takes something off the floor: each asks first, and tells only of a failure. */
export function useFloorActions() {
  const salons = useSalonMutations()
  const tables = useTableMutations()
  return {
    archiveSalon: ({ id, name }: Salon) =>
      ask(
        {
          title: "¿Archivar salón?",
          message: `Se archivará "${name}". Las mesas creadas dentro del salón se archivarán con él; las mesas que solo estaban ancladas quedarán sueltas. No se puede deshacer.`,
          failedTitle: "Archivar salón",
          failed: "No se pudo archivar el salón.",
        },
        () => salons.archive.mutateAsync(id),
      ),
    // Needs the salon's id as well, because the request's path names both.
    detachTable: ({ id, name }: RestaurantTable, salonId: number) =>
      ask(
        {
          title: "¿Desanclar mesa?",
          message: `"${name}" quedará como mesa suelta (sin salón).`,
          failedTitle: "Desanclar mesa",
          failed: "No se pudo desanclar la mesa.",
        },
        () => salons.detach.mutateAsync({ salonId, tableId: id }),
      ),
    archiveTable: ({ id, name }: RestaurantTable) =>
      ask(
        {
          title: "¿Archivar mesa?",
          message: `Se archivará "${name}". No se puede deshacer.`,
          failedTitle: "Archivar mesa",
          failed: "No se pudo archivar la mesa.",
        },
        () => tables.archive.mutateAsync(id),
      ),
  }
}
