import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'

/** A driver's round is over once none of its orders is on the road any more. */
export const closeRoutes = (stamp: string): void =>
  void statement(
    state.db,
    `UPDATE gas_routes522 SET status = 'completed', closed_at = ? WHERE status = 'in_transit'
       AND NOT EXISTS (SELECT 1 FROM gas_orders522 WHERE route_id = gas_routes522.id AND status = 'in_transit')`,
  ).run(stamp)
