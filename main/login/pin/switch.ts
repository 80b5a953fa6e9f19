/*
 * Moves the till between a cash session's operator and an owner or administrator while that
 * session stays open. Both directions follow one order: check the local state, wait for the
 * operator session to be claimed, check again, enter the till with an audit entry, and only then
 * change `state.activeCashSessionOverrideId`. That id links the two halves: the takeover sets it,
 * and the return refuses to run without it.
 */
import { authorizeOwnerAdminPin } from '../../access/authorize'
import type { UserRow } from '../../access/operators/pin-hash'
import { userById } from '../../access/operators/view'
import { currentOperatorIsOwnerAdmin } from '../../access/rights'
import { presentFromNow } from '../../access/till/presence'
import { claimOperatorSession } from '../../access/till/single-device'
import { anyOpenCashSession, getCurrentOpenCashSession, openCashSessionById } from '../../cash/sessions'
import { scheduleOperationalSync } from '../../changes/schedule'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { whileSomebodyWaits } from '../../server/patience'
import { cashSessionFacts, enterTill } from './login'

/** An owner or administrator takes over the till in the middle of a sale; the cash session stays its operator's. */
export async function switchToAdmin({ pin }: { pin: string }) {
  // Called for its errors alone: with nobody logged in or no cash session open, neither the PIN
  // check nor the claim is started.
  tillToTakeOver()
  await claimOperatorSession(authorizeOwnerAdminPin(pin, 'trocar o funcionário com o caixa aberto'))

  // The cloud may have taken its time: who is here and what is open counts now.
  const { previous, cashSession } = tillToTakeOver()
  // The answer from before the wait is not reused: the person who enters the till and stands in
  // the audit is the one the PIN gives now.
  const administrator = authorizeOwnerAdminPin(pin, 'trocar o funcionário com o caixa aberto')
  const operator = enterTill(administrator, () =>
    audit(administrator.id, 'operator.admin_handoff_with_open_cash', {
      cashSessionId: cashSession.id,
      originalCashOperatorId: cashSession.operator_id || previous.id,
      originalCashOperatorName: cashSession.operator_name,
      previousOperatorId: previous.id,
      previousOperatorName: previous.name,
      salePreserved: true,
      cashPreserved: true,
    }),
  )
  // Set after `enterTill` has returned, so an error in there leaves no new override behind.
  // `tillToGiveBack` finds the session by this id.
  state.activeCashSessionOverrideId = cashSession.id
  presentFromNow()
  scheduleOperationalSync('operator-admin-handoff')
  return {
    ...operator,
    assumedCashSession: cashSessionFacts(cashSession),
    handoff: {
      active: true,
      originalOperatorId: cashSession.operator_id || previous.id,
      originalOperatorName: cashSession.operator_name,
    },
  }
}

/**
 * Takes no arguments and keeps nothing, so each call reads the state as it is at that moment.
 */
function tillToTakeOver() {
  const previous = state.currentOperator
  if (!previous) throw new Error('O funcionário atual não está conectado.')
  const cashSession = getCurrentOpenCashSession() ?? anyOpenCashSession()
  if (!cashSession) throw new Error('O caixa não está aberto. Use a troca normal de funcionário.')
  return { previous, cashSession }
}

/** Hands the till back to the person whose cash session it is. */
export async function returnToCashOperator() {
  // What the cloud says too late is heard with the next heartbeat.
  await whileSomebodyWaits(claimOperatorSession(tillToGiveBack().cashOperator))

  // Read again after the wait: if the administrator has left or the session was closed meanwhile,
  // this throws before anybody is entered.
  const { administrator, cashSession, cashOperator } = tillToGiveBack()
  const operator = enterTill(cashOperator, () =>
    audit(administrator.id, 'operator.returned_to_cash_operator', {
      cashSessionId: cashSession.id,
      returnedOperatorId: cashOperator.id,
      returnedOperatorName: cashOperator.name,
      administratorId: administrator.id,
      administratorName: administrator.name,
      salePreserved: true,
      cashPreserved: true,
    }),
  )
  // Ends the handoff: another return is refused from here on, until the next takeover sets an id.
  state.activeCashSessionOverrideId = null
  presentFromNow()
  scheduleOperationalSync('operator-return-to-cashier')
  return { ...operator, handoff: { active: false }, restoredCashSession: cashSessionFacts(cashSession) }
}

function tillToGiveBack() {
  const administrator = state.currentOperator
  if (!administrator || !currentOperatorIsOwnerAdmin())
    throw new Error('Somente o administrador que assumiu o caixa pode devolver o atendimento.')
  if (!state.activeCashSessionOverrideId) throw new Error('Não há uma troca administrativa ativa neste caixa.')
  const cashSession = openCashSessionById(state.activeCashSessionOverrideId)
  if (!cashSession) throw new Error('O caixa original não está mais aberto.')

  // A session without an operator id is matched by name. If active users 3 and 9 share that name,
  // the lower id, 3, gets the till.
  const cashOperator = cashSession.operator_id
    ? userById(cashSession.operator_id)
    : statement<UserRow>(state.db, 'SELECT * FROM users WHERE name = ? AND active = 1 ORDER BY id LIMIT 1').get(
        cashSession.operator_name,
      )
  if (!cashOperator?.active) throw new Error('O funcionário original não está mais disponível.')
  return { administrator, cashSession, cashOperator }
}
