import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { saleParts } from '../../sale/parts'

/**
 * What sales of other registers mean for the records that this computer keeps for all of them. Each part of the program
 * hears its own, a sale at a time.
 */
export function* hearNews(sales: readonly Fields[]): Generator<void, void> {
  for (const sale of sales) {
    const told = recordOf(sale.payload)
    const register = textOf(sale.device_name) || textOf(sale.register_code)
    for (const part of saleParts) part.heard?.(told, register)
    yield
  }
}
