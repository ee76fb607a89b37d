// What the sales agent knows of a product. The cloud service keeps it, one for a base and all its presentations.

export interface ProductAttribute {
  name: string
  value: string
}

export type RelationKind = "upgrade" | "alternative" | "complement"

export interface RelatedProduct {
  product_id: number
  kind: RelationKind
  name: string
}

export interface AssistantProfile {
  description: string | null
  uses: string[]
  attributes: ProductAttribute[]
  /** What customers call it. */
  aliases: string[]
  related: RelatedProduct[]
}

export interface AssistantProfilePayload extends Omit<AssistantProfile, "description" | "related"> {
  description: string
  related: Omit<RelatedProduct, "name">[]
}

/** What the AI proposes; never related products. */
export type AssistantProfileSuggestion = Partial<
  Pick<AssistantProfilePayload, "description" | "uses" | "aliases" | "attributes">
>
