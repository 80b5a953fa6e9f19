import type { SaleLine } from '../../../../main/sale/sale-line'
import { takenFromShelf } from '../../../../main/stock/away/taken-from-shelf'
import type { ReservedLine } from '../records'

/** What priced lines take from the shelf, in units of stock. */
export const deliveryStock524 = (lines: readonly SaleLine[]): ReservedLine[] => lines.flatMap(takenFromShelf)
