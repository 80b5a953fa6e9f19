/*
 * Adds up, for one product, what unpaid orders in transit carry as goods and as the containers
 * around them.
 */
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { OtherGoodsAway } from '../../../../main/stock/away/documents'
import { containersOnTheRoad } from './containers'
import { orderLines } from './reserved'

/** What drivers have with them that nobody has paid yet. */
export const goodsOnTheRoad: OtherGoodsAway = {
  where: 'na rua',
  // The negative rows that a count notes are left out, or they would cancel goods that are still
  // away.
  of: productId =>
    statement<number>(
      state.db,
      `SELECT COALESCE(SUM(quantity), 0) FROM (${orderLines("o.status = 'in_transit'")})
       WHERE product_id = @productId AND quantity > 0`,
    )
      .pluck()
      .get({ productId, order: 0 })! + containersOnTheRoad(productId).reduce((sum, { quantity }) => sum + quantity, 0),
}
