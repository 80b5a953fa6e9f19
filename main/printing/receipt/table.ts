import { type Fields, idOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** How the people of the house call the table of a sale. */
export function tableOf(sale: Fields): string {
  const id = idOf(sale.table_id)
  const table = statement<Fields>(state.db, 'SELECT name, code FROM restaurant_tables WHERE id = ?').get(id)
  return textOf(table?.name) || textOf(table?.code) || (id ? String(id) : textOf(sale.number))
}
