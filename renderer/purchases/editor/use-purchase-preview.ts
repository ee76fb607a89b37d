import { useMutation } from "@tanstack/react-query"
import { useState } from "react"
import { queryClient } from "../../shell/http/query-client.ts"
import { getPurchaseById, PURCHASES_QUERY_KEYS } from "../purchase-service.ts"

const readPurchase = (id: number) =>
  queryClient.fetchQuery({
    queryKey: PURCHASES_QUERY_KEYS.byId(id),
    queryFn: () => getPurchaseById(id),
    staleTime: 0,
    meta: { inSnapshot: false },
  })

/** From the list of the supplier's open purchases to one of them, and back. */
export function usePurchasePreview() {
  const [isListOpen, setIsListOpen] = useState(false)
  const [purchaseId, setPurchaseId] = useState<number | null>(null)
  const { mutate, reset, isPending, isError, variables } = useMutation({ mutationFn: readPurchase })

  const setListOpen = (isOpen: boolean) => {
    // A purchase that arrives later opens nothing any more.
    reset()
    setIsListOpen(isOpen)
  }
  return {
    isListOpen,
    setListOpen,
    loadingPurchaseId: isPending ? variables : null,
    selectError: isError ? "No se pudo abrir la compra. Intenta de nuevo." : null,
    selectPurchase: (id: number) => {
      if (isPending) return
      mutate(id, {
        onSuccess: () => {
          setIsListOpen(false)
          setPurchaseId(id)
        },
      })
    },
    purchaseId,
    closePreview: () => {
      setPurchaseId(null)
      setListOpen(true)
    },
  }
}
