/**
 * What the sale engine promised before money was asked for outside the drawer. The charge keeps it, and the sale is
 * stored by it, whatever changed in the catalog, the price lists or the shop's clock meanwhile.
 */
export type SaleAgreement = {
  requestId: string
  /** After discounts, surcharges and credits. */
  total: number
  /** What remains to be received now: the total less what a table's guests have paid already. */
  balance: number
  /** The engine's own seal over the priced sale. "sales:create" takes it back, letter by letter, as `agreement`. */
  seal: string
}

/** A line of a sale that was stored earlier, so that the screen can tell what it holds and what it doesn't. */
export type SoldLine = {
  productId: number | null
  variantId: number | null
  name: string
  quantity: number
  total: number
}
