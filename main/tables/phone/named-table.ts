import { type Fields, idOf, textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { RestaurantTable } from '../types'

/** The table that a phone means. Its code says more than a number that another Host may have given it. */
export function namedTable({ tableId, tableCode, tableName }: Fields): RestaurantTable | undefined {
  const tables = statement<RestaurantTable>(
    state.db,
    'SELECT * FROM restaurant_tables WHERE active = 1 ORDER BY sort_order, id',
  ).all()
  const [id, code, name] = [idOf(tableId), textOf(tableCode), foldSearchText(tableName)]
  return (
    tables.find(table => code && table.code === code) ??
    tables.find(table => table.id === id) ??
    tables.find(table => name && foldSearchText(table.name) === name)
  )
}
