/*
 * Filters the steps through soldObstacleHere, where an empty text means allowed, so a row's last
 * column is what remains possible for that sale.
 */
import { expect, test } from 'vitest'
import { type SoldStep, soldObstacle, soldObstacleHere } from './sale-steps'

/**
 * The filter keeps this order and toEqual compares it, so expected lists must follow it.
 */
const steps: SoldStep[] = ['return goods', 'correct goods', 'correct payment', 'issue note', 'cancel']
const sold = { id: 7, status: 'completed' }
const receipt = { ...sold, sale_type: 'credit_receipt' }
const elsewhere = { id: 'remote:a1', status: 'completed', access: { isOriginDevice: false } }

// Only an explicit false in `access` refuses a command, so `elsewhere` without marks gets three
// steps at the Host. Spread after `receipt`, it replaces id 7 with 'remote:a1' but leaves
// sale_type, and the debt rule cuts them to one.
test.each([
  ['a sale', sold, false, steps],
  ['a cancelled sale', { ...sold, status: 'cancelled' }, false, []],
  ['one whose cancellation stopped half way', { ...sold, status: 'refund_pending' }, false, ['cancel']],
  ['an online order', { ...sold, id: 'online:4' }, true, []],
  ['money for a debt', receipt, false, ['correct payment']],
  ['another register’s sale', elsewhere, false, []],
  ['another register’s sale, at the Host', elsewhere, true, ['correct payment', 'issue note', 'cancel']],
  ['another register’s money for a debt, at the Host', { ...receipt, ...elsewhere }, true, ['correct payment']],
  ['one that may not be managed', { ...elsewhere, access: { canManage: false } }, true, []],
])('%s: what can be done', (_, sale, host, possible) =>
  expect(steps.filter(step => !soldObstacleHere(sale, step, host))).toEqual(possible),
)

test('whoever wants to cancel a receipt reads where it is undone', () =>
  expect(soldObstacle(receipt, 'cancel')).toContain('Desfaça o recebimento em Fiados'))
