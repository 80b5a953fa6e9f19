/*
 * Checks the fields of a cost, brings them into the form of the table and writes them, either over
 * a stored entry or as a new series of one or more. Everything is validated before the database is
 * touched for writing. An edit answers with the entry itself, a new cost with the count, the group
 * and the rows, and callers tell the two apart by that.
 */
import { randomUUID } from 'node:crypto'
import { idOf, numberOf, positive, textOf } from '../../../common/fields'
import type { CostEntry, CostPaymentMethod } from '../../../common/finance/cost'
import { soundAmount } from '../../../common/money'
import { monthsAfter } from '../../../common/pricing/installments'
import { costEntries } from '../../database/schema/finance'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { activeCost, type CostFields, costDate, costSeries, existingDay, goneEntry, includeFlags } from './entry'

type SavedCosts = { ok: true; count: number; group: string; rows: CostEntry[] }

const methods: readonly CostPaymentMethod[] = ['cash', 'pix', 'debit', 'credit', 'bank_transfer', 'boleto', 'other']
const recurrences: readonly CostEntry['recurrence'][] = ['one_time', 'monthly', 'installment']
const mostMonths = 120

/** Changes one entry, or writes a new one: as often as it is repeated, each time with the whole amount. */
export function saveCost(request: CostFields): SavedCosts | CostEntry {
  const stored = request.id ? activeCost(idOf(request.id)) : undefined
  if (request.id && !stored) throw new Error(goneEntry)
  // The kind is fixed once stored; what an edit sends for it is ignored.
  const kind = stored?.kind ?? (request.kind === 'waste' ? 'waste' : 'expense')
  const isWaste = kind === 'waste'
  const amount = soundAmount(positive(request.amount))
  if (!amount) throw new Error('Informe um valor maior que zero.')
  const reason = textOf(request.reason)
  const title = textOf(request.title) || reason
  if (!title) throw new Error(isWaste ? 'Informe o motivo do desperdício.' : 'Informe a descrição da despesa.')

  // Looks under the page's name first, then under the column's. An empty text under the first
  // still wins, since `??` passes over null and undefined only.
  const sent = (field: string, column: string) => textOf(request[field] ?? request[column])
  // An unknown code is not refused but becomes cash, just as an unknown recurrence becomes
  // one_time.
  const method = methods.find(code => code === sent('paymentMethod', 'payment_method')) ?? 'cash'
  const recurrence = recurrences.find(code => !isWaste && code === textOf(request.recurrence)) ?? 'one_time'
  const date = existingDay(costDate(request.entryDate ?? request.entry_date))
  const stamp = now()
  // Shared by edits and new entries. The kind, group, recurrence and numbering are missing here on
  // purpose of the split: an edit must leave them as stored.
  const entry = {
    title,
    category: textOf(request.category),
    amount,
    payment_method: isWaste ? 'other' : method,
    fixed_variable: costNature(sent('fixedVariable', 'fixed_variable'), stored ? 'one_time' : recurrence),
    reason,
    ...includeFlags(request),
    notes: textOf(request.notes),
    updated_at: stamp,
  }

  const { db } = state
  // The whole set of fields is written, so a category or note that was not sent is emptied.
  if (stored) {
    updateRow(db, costEntries, stored.id, { ...entry, entry_date: date })
    return activeCost(stored.id)!
  }
  const asked = numberOf(request.installmentCount ?? request.installment_count ?? request.installments)
  // 500 becomes 120, 2.7 becomes 2 and 0 becomes 1.
  const count = recurrence === 'one_time' ? 1 : Math.min(mostMonths, Math.max(1, Math.trunc(asked)))
  // Joining an existing group makes the answer's `rows` hold its earlier active entries too, while
  // `count` covers just the new ones.
  const group = sent('recurrenceGroup', 'recurrence_group') || randomUUID()
  // Inserted together, so a failure halfway leaves no partial series. Counting from the first date
  // keeps a 31st from drifting: after March 3 comes March 31.
  db.transaction(() => {
    for (let month = 0; month < count; month++)
      insertRow(db, costEntries, {
        ...entry,
        kind,
        entry_date: monthsAfter(date, month),
        recurrence,
        recurrence_group: group,
        installment_number: month + 1,
        installment_count: count,
        created_at: stamp,
      })
  })()
  return { ok: true, count, group, rows: costSeries(group) }
}

/**
 * A clear choice stands; otherwise a monthly cost is taken as fixed and the others as variable.
 */
function costNature(sent: string, recurrence: CostEntry['recurrence']): CostEntry['fixed_variable'] {
  if (sent === 'fixed' || sent === 'variable') return sent
  return recurrence === 'monthly' ? 'fixed' : 'variable'
}
