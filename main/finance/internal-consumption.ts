/*
 * Lists what one customer or employee took, each consumption with its items, for operators who may
 * see finances. The rights are checked before the first query, so a refusal reads nothing.
 */
import { currentOperatorCanViewManagementFinancials, currentOperatorHas } from '../access/rights'
import type { internalConsumptionItems, internalConsumptions } from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { state } from '../frame/state'

export type InternalConsumption = RowOf<typeof internalConsumptions> & {
  items: RowOf<typeof internalConsumptionItems>[]
}

type Subject = { subjectType: 'customer' | 'employee'; subjectId: number; limit?: number }

/** What somebody took out of the shop without buying it, newest first. */
export function listInternalConsumptions({ subjectType, subjectId, limit = 500 }: Subject): InternalConsumption[] {
  // Either right is enough; only an operator with neither is refused.
  if (!currentOperatorCanViewManagementFinancials() && !currentOperatorHas('finance'))
    throw new Error(
      'Este funcionário não possui permissão financeira para consultar o consumo interno. Libere a função Financeiro no cadastro dele.',
    )
  // One statement serves all consumptions: it runs once for each row found below.
  const items = statement<RowOf<typeof internalConsumptionItems>>(
    state.db,
    'SELECT * FROM internal_consumption_items WHERE consumption_id = ? ORDER BY id',
  )
  // The id decides between two consumptions of the same moment, so the limit cuts at the same
  // place each time.
  return statement<RowOf<typeof internalConsumptions>>(
    state.db,
    `SELECT * FROM internal_consumptions WHERE subject_type = ? AND subject_id = ?
     ORDER BY consumption_at DESC, id DESC LIMIT ?`,
  )
    .all(subjectType, subjectId, limit)
    .map(row => ({ ...row, items: items.all(row.id) }))
}
