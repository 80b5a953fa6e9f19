import { idOf, textOf } from '../../../common/fields'
import type { LedgerFilter } from '../../../common/finance/ledger'
import { foldSearchText } from '../../../common/text'

/** Still to be paid, as the ledger's view names it. */
export const isOpen = "ledger_status IN ('open', 'overdue')"

/** Where those that are open are looked for: an installment or an entry of its own says so. Years of others stay out. */
export const amongOpen = `id IN (
  SELECT account_id FROM credit_installments WHERE status IN ('open', 'overdue')
  UNION ALL SELECT id FROM accounts WHERE type IN ('payable', 'receivable') AND status IN ('open', 'overdue'))`

/** A receivable of nobody in particular. What a supplier owes belongs to the supplier. */
export const isUnlinked = "type = 'receivable' AND COALESCE(linked_customer_id, 0) = 0 AND COALESCE(supplier_id, 0) = 0"

const open = `${isOpen} AND ${amongOpen}`
const statuses: Record<string, string> = {
  open,
  partial: `${open} AND ledger_paid > 0 AND ledger_paid < ledger_amount`,
  overdue: `${open} AND ledger_due < @today`,
}

/** Both places where a customer's id may stand, each with its index. */
const mayBeCustomers = `id IN (SELECT id FROM accounts WHERE customer_id = @customerId
  UNION ALL SELECT i.account_id FROM credit_sales c JOIN credit_installments i ON i.credit_sale_id = c.id
  WHERE c.customer_id = @customerId)`

const searched = ['description', 'party_name', 'document_number', 'category']

export type LedgerCondition = { where: string; values: Record<string, string | number> }

/** What a filter asks of the ledger's rows. Deleted entries are never among them. */
export function ledgerCondition(filter: LedgerFilter, today: string): LedgerCondition {
  const [type, status, search] = [filter.type, filter.status, filter.search].map(textOf)
  const asked: [isAsked: unknown, condition: string][] = [
    [true, "COALESCE(deleted_at, '') = ''"],
    [type, 'type = @type'],
    [idOf(filter.customerId), `linked_customer_id = @customerId AND ${mayBeCustomers}`],
    [idOf(filter.supplierId), 'supplier_id = @supplierId'],
    [filter.standalone, 'credit_installment_id IS NULL'],
    [filter.unlinked, isUnlinked],
    [status && status !== 'all', (Object.hasOwn(statuses, status!) && statuses[status!]) || 'ledger_status = @status'],
    [search, `(${searched.map(column => `${column} GLOB @search`).join(' OR ')})`],
    [filter.dateFrom, 'ledger_due >= @dateFrom'],
    [filter.dateTo, 'ledger_due <= @dateTo'],
  ]
  return {
    where: asked.flatMap(([isAsked, condition]) => (isAsked ? [condition] : [])).join(' AND '),
    values: {
      today,
      type: type!,
      status: status!,
      search: containing(search!),
      customerId: idOf(filter.customerId),
      supplierId: idOf(filter.supplierId),
      dateFrom: textOf(filter.dateFrom),
      dateTo: textOf(filter.dateTo),
    },
  }
}

const accented: Record<string, string> = { a: 'áàâãä', c: 'ç', e: 'éèêë', i: 'íìîï', n: 'ñ', o: 'óòôõö', u: 'úùûü' }

/** "joao" as a pattern that finds "João" too, without calling the program for each of thousands of rows. */
function containing(text: string): string {
  const pattern = [...foldSearchText(text)].map(letter => {
    const same = letter + (accented[letter] ?? '')
    const capitals = same.toUpperCase()
    return same !== capitals || '*?['.includes(letter) ? `[${same}${capitals}]` : letter
  })
  return `*${pattern.join('')}*`
}
