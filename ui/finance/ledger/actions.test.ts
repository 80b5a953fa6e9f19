/*
 * Checks, row by row, which step is proposed for a selection under given rights, and whether that
 * step is refused.
 */
import { expect, test } from 'vitest'
import type { LedgerEntry } from '../../../common/finance/ledger'
import { type LedgerAction, nextActionFor, refusalOf } from './actions'

/**
 * Each entry amounts to 10, so the overdue one with 3 paid still owes 7.
 */
const entry = (status: string, paid_amount = 0) => ({ status, amount: 10, paid_amount }) as LedgerEntry
const [open, paid, cancelled] = [entry('open'), entry('paid', 10), entry('cancelled')]

test.each<[string, LedgerEntry[], LedgerAction[], LedgerAction | undefined, string]>([
  ['what is open is paid', [open, entry('overdue', 3)], ['pay', 'edit'], 'pay', ''],
  ['what is cancelled comes back', [cancelled], ['pay', 'reactivate'], 'reactivate', ''],
  [
    'a mixed selection says what is in the way',
    [open, paid],
    ['pay', 'edit'],
    'pay',
    'Selecione somente contas com saldo em aberto.',
  ],
  ['what is paid can be edited', [paid], ['pay', 'edit'], 'edit', ''],
  ['who may not pay edits', [open], ['edit'], 'edit', ''],
  ['who may do nothing is offered nothing', [open], [], undefined, ''],
])('%s', (_, entries, rights, next, refusal) => {
  expect(nextActionFor(entries, action => rights.includes(action))).toBe(next)
  // Without a step there is nothing to refuse. Open plus paid yields 'pay' together with a
  // refusal: proposed, but blocked.
  expect(next ? refusalOf(next, entries) : '').toBe(refusal)
})
