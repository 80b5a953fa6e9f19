import type { SaleLine } from '../../../../main/sale/sale-line'
import { takenFromShelf } from '../../../../main/stock/away/taken-from-shelf'
import type { ReservedLine } from '../records'

/** What priced lines hold of the shelf, in units of stock. A container goes with what is in it: nobody is refused for one. */
export const deliveryStock524 = (lines: readonly SaleLine[]): ReservedLine[] =>
  lines.filter(line => !line.returnable_charge).flatMap(takenFromShelf)
