import { randomBytes } from 'node:crypto'
import type {
  customerReturnables,
  productReturnItems,
  productReturnOutbox,
  productReturns,
} from '../database/schema/customers'
import type { RowOf } from '../database/schema/table'

export type ProductReturn = RowOf<typeof productReturns>
export type ProductReturnItem = RowOf<typeof productReturnItems>
export type ProductReturnEvent = RowOf<typeof productReturnOutbox>
/** What a customer owes of containers. */
export type CustomerReturnable = RowOf<typeof customerReturnables>

/** No counter stands behind it: two registers may take goods back in the same moment. */
export const newReturnNumber = (kind: 'DEV' | 'TROCA', stamp: string): string =>
  `${kind}-${Date.parse(stamp)}-${randomBytes(2).toString('hex').toUpperCase()}`
