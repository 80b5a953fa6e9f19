/*
 * Decides which finance right a request needs, from its channel name and a few fields of its
 * payload, and throws when the current operator lacks it. Channels under "finance:", some under
 * "credit:" and record operations on the accounts table each have their own rule; a request that
 * fits none passes through. The operator is read from the shared state at the moment of the call.
 */
import { financeRight } from '../../common/people/roles'
import { state } from './state'

type Fields = { status?: unknown; action?: unknown; table?: unknown }

/**
 * The first rule with a fitting name wins, so order matters where a channel contains two of these
 * words.
 */
const financeRights: [nameContains: string[], right: (fields: Fields) => string][] = [
  [['payment'], () => 'finance_settle'],
  [['set-status'], ({ status }) => (status === 'paid' ? 'finance_settle' : 'finance_cancel')],
  [['bulk-update'], ({ action }) => (action === 'cancel' ? 'finance_cancel' : 'finance_edit')],
  [['save', 'link-customers'], () => 'finance_edit'],
  [['spreadsheet:', 'boleto:choose'], () => 'finance_import'],
  [['export'], () => 'finance_export'],
]

const accountRights: Record<string, string> = {
  'db:list': 'finance',
  'db:page': 'finance',
  'db:insert': 'finance_edit',
  'db:update': 'finance_edit',
  'db:remove': 'finance_cancel',
}

/** Money matters are refused by the name of the request, so that no handler can forget them. */
export function assertChannelRight(channel: string, payload: unknown): void {
  // A payload that is no object counts as empty: a "set-status" without a status then asks for
  // 'finance_cancel'.
  const fields: Fields = typeof payload === 'object' && payload !== null ? payload : {}
  if (channel.startsWith('finance:')) {
    const rule = financeRights.find(([names]) => names.some(name => channel.includes(name)))
    // A finance channel that no rule names still needs the plain 'finance' right, so a new one is
    // not open by default.
    demand(rule ? rule[1](fields) : 'finance', 'Seu funcionário não tem permissão para esta operação financeira.')
  } else if (channel.startsWith('credit:') && /receive|pay$|bulk-update|bulk-delete/.test(channel)) {
    const right = /receive|pay$/.test(channel)
      ? 'finance_settle'
      : channel.includes('delete')
        ? 'finance_cancel'
        : 'finance_edit'
    demand(right, 'Seu funcionário não tem permissão para alterar estas dívidas.')
  } else if (fields.table === 'accounts' && Object.hasOwn(accountRights, channel)) {
    const right = accountRights[channel]!
    demand(right, `Sem permissão para ${right === 'finance' ? 'ver' : 'alterar'} contas.`)
  }
}

function demand(right: string, refusal: string): void {
  if (!financeRight(state.currentOperator, right)) throw new Error(refusal)
}
