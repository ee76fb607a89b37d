/*
 * Keeps the image change of one product form and sends it when syncImage is called. A change is
 * null for none, a File to upload, or "removal" for deleting the stored image, and what the form
 * shows is worked out from it and the product. The product must be saved first, because the upload
 * and the removal both need its id.
 */
import { useQuery } from "@tanstack/react-query"
import { useState } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { invalidateInventoryQueries } from "../../shell/catalogue/inventory-queries.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { DEFAULT_IMAGE_SETTINGS, type ImageSettings } from "./image-rules.ts"

function uploadProductImage(id: number, file: File) {
  const form = new FormData()
  form.set("image", file)
  return api.post(`/inventory/${id}/image`, form)
}

const removeProductImage = (id: number) => api.post(`/inventory/${id}/image/remove`)

/** Only the cloud service stores images. */
function useProductImageSettings(): ImageSettings {
  const { data } = useQuery({
    queryKey: ["inventory", "image-settings"],
    queryFn: () => payloadOf(api.get<Partial<ImageSettings>>("/inventory/image-settings")),
    enabled: useIsCloudMode(),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
    retry: false,
    meta: { inSnapshot: false },
  })
  // Without an answer, as in local mode or after a failed read, the defaults hold and images stay
  // off. An answer replaces only the fields it has: { enabled: true } keeps the limit of 2 MB.
  return { ...DEFAULT_IMAGE_SETTINGS, ...data }
}

export type ProductImageState = ReturnType<typeof useProductImage>

/** The image of one open form. What is picked or removed waits until the product itself is saved. */
export function useProductImage(product: NormalizedProduct | undefined) {
  const settings = useProductImageSettings()
  const [change, setChange] = useState<File | "removal" | null>(null)
  const [isUploading, setUploading] = useState(false)
  const isEnabled = settings.enabled === true

  return {
    settings,
    isEnabled,
    isUploading,
    pendingFile: change === "removal" ? null : change,
    previewUrl: change === "removal" ? null : product?.image_url,
    hasStoredImage: change !== "removal" && Boolean(product?.image),
    selectImage: (file: File) => setChange(file),
    // With no stored image there is nothing to delete, so this just forgets the picked file and
    // syncImage then sends nothing. With one, "removal" also takes the place of a file picked
    // earlier.
    removeImage: () => setChange(product?.image ? "removal" : null),
    reset: () => setChange(null),
    /** Answers why the image was not saved, or null. */
    syncImage: async (savedProductId: number): Promise<string | null> => {
      // Null here means there was nothing to send, which the caller can treat like success.
      if (!isEnabled || !change) return null
      setUploading(true)
      try {
        await (change === "removal"
          ? removeProductImage(savedProductId)
          : uploadProductImage(savedProductId, change))
        // The product's image fields come from the inventory queries, so they are read again
        // before the upload counts as finished.
        await invalidateInventoryQueries()
        return null
      } catch (failure) {
        // Returned and not thrown, because the product itself is already saved by now. The change
        // is kept, so another call sends it again; only reset or a new choice replaces it.
        return failureText(failure, "No se pudo guardar la imagen")
      } finally {
        setUploading(false)
      }
    },
  }
}
