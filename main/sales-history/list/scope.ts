/*
 * Narrows the sales question a screen asks to what the current operator may see. Rights and device
 * role decide the scope first; the restrictions of that scope are then laid over a reduced copy of
 * the question. The scopes 'history' and 'day' have no restrictions, so for them the asked object
 * itself goes on unchanged. The open cash session is looked up in every case, because the answer
 * also describes it.
 */
import { textOf } from '../../../common/fields'
import type { CashSession } from '../../../common/selling/cash'
import { currentOperatorCanViewManagementFinancials, currentOperatorIsOwnerAdmin } from '../../access/rights'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { ownRegister } from '../../computer/register'
import { deviceRoleState } from '../../computer/role'
import { state } from '../../frame/state'
import type { SalesRestriction } from './query'
import type { CurrentCash, SalesPage, SalesQuery, SalesScope } from './types'

/**
 * The scopes that a request may name; text that matches none of them counts as 'history'.
 */
const scopes: readonly SalesScope[] = ['history', 'day', 'current_cash', 'open_cash']

/** Who asks, and which sales are that person's to see. */
export type ScopeInForce = SalesPage['scopeMeta'] & {
  /** The question as this person may ask it. */
  query: SalesQuery & SalesRestriction
}

/** Whoever is not of the management sees the own open register, whatever was asked. */
export function scopeInForce(asked: SalesQuery): ScopeInForce {
  const management = currentOperatorCanViewManagementFinancials()
  const wanted = scopes.find(scope => scope === textOf(asked.salesScope)) ?? 'history'
  const salesScope = management ? wanted : 'current_cash'
  const hostGlobalScope = currentOperatorIsOwnerAdmin() && deviceRoleState().isHost
  // Without management rights the scope is already 'current_cash' here, so such an operator who
  // asks for 'open_cash' gets the own register and not this error.
  if (salesScope === 'open_cash' && !hostGlobalScope)
    throw new Error(
      'A visão de todos os caixas abertos está disponível somente para administrador/proprietário no computador Host.',
    )
  // There may be no open session. restrictCashSessionId is then undefined while requireCashSession
  // stays true, so the two have to be read together.
  const session = getCurrentOpenCashSession()
  const restrictions: Partial<Record<SalesScope, SalesRestriction>> = {
    current_cash: {
      restrictOperatorId: management ? 0 : state.currentOperator?.id,
      restrictCashSessionId: session?.id,
      requireCashSession: true,
    },
    open_cash: { openCashOnly: true },
  }
  // Undefined for 'history' and 'day'.
  const restriction = restrictions[salesScope]
  return {
    salesScope,
    hostGlobalScope,
    currentCash: session && currentCash(session),
    // Only the listed fields pass: another name for the session must not widen what is seen.
    query: restriction ? { ...plainQuery(asked), source: 'pdv', ...restriction } : asked,
  }
}

/**
 * Copies by name, so a field added to SalesQuery reaches the restricted scopes only once it is
 * listed here. Left out are salesScope, already settled, and source, which the caller sets to
 * 'pdv'.
 */
function plainQuery(asked: SalesQuery): SalesQuery {
  const { period, dateFrom, dateTo, search, payment, paymentMethod, status } = asked
  const { device, register, operator, shift, page, pageSize, requestId } = asked
  return {
    ...{ period, dateFrom, dateTo, search, payment, paymentMethod, status },
    ...{ device, register, operator, shift, page, pageSize, requestId },
  }
}

/**
 * An empty text in the session falls through to the next choice just as null does, since the
 * fallbacks use "||".
 */
const currentCash = (session: CashSession): CurrentCash => ({
  id: session.id,
  operator_name: session.operator_name || state.currentOperator?.name || 'Operador',
  register_code: session.register_code || ownRegister().code,
  device_name: session.device_name || ownRegister().computer,
  opened_at: session.opened_at,
})
