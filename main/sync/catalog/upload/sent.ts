/** What a product was like when it was sent; an answer speaks about that state alone. */
export type SentProduct = {
  productId: number
  updatedAt: string
  deleted: boolean
  active: 0 | 1
  metadataHash: string
  localStateHash: string
  imageSignature: string
  removeImage: boolean
  /**
   * Where the stock here took the place of the cloud's: how often the product had been counted by then. The cloud has
   * that count, and the next one is still to come.
   */
  stockCounts: number | null
}

/** By catalog key. */
export type SentBatch = ReadonlyMap<string, SentProduct>
