let revision = 0

/** Rises whenever the cloud confirmed sales or stock movements: what was laid over its stock for them is no longer due. */
export const stockOverlayAckRevision = (): number => revision

export function raiseStockOverlayAckRevision(): void {
  revision++
}
