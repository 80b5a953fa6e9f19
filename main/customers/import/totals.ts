import { toCents } from '../../../common/money'
import { normalizedImportHeader } from '../../../common/text'
import type { SheetCustomer } from './row'

const sums = /^(total|totais|sub ?total|soma)\b/
/** What people write beside it, as in "Total geral a receber: 12 clientes". No shop or person has such a name. */
const words =
  /\b(total|totais|sub|subtotal|soma|geral|a|r|de|do|da|dos|das|em|aberto|receber|fiados?|dividas?|debitos?|saldos?|valor|devedor|clientes?|\d+)\b/g

/**
 * The lines that only sum up the others. Stored as customers they would owe once more what all the others owe.
 * Whoever has a phone, a document or an address is somebody, whatever the name.
 */
export function totalsIn(rows: readonly SheetCustomer[]): Set<SheetCustomer> {
  const found = new Set<SheetCustomer>()
  let [sum, owing] = [0, 0]
  for (const row of rows) {
    const { name, external_code, credit_limit: _, store_credit_balance = 0, ...about } = row.values
    const money = toCents((row.debt?.amount ?? 0) - store_credit_balance)
    const title = normalizedImportHeader(name || external_code)
    const isNobody = !row.ownId && !Object.keys(about).length && (!title || sums.test(title))
    const isSum = owing > 1 && money === sum
    if (isNobody && (isSum || (title && !title.replace(words, '').trim()))) found.add(row)
    else {
      sum += money
      owing += Number(money !== 0)
    }
  }
  return found
}
