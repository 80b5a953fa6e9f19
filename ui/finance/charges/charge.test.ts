/*
 * Checks the rules for charges without rendering anything: the words for a state, the turns in
 * which debts are asked about, the filter, and what stays in sight. All cases start from one
 * issued, open slip and change only the fields that matter to them.
 */
import { expect, test } from 'vitest'
import { type Charge, chargesInSight, debtsOfRound, everyCharge, isAskedFor, stateOf } from './charge'

/**
 * The cast allows fields to be missing, so a test that needs an `id` or a name has to give it.
 */
const charge = (fields: Partial<Charge> = {}) =>
  ({
    status: 'open',
    booklet_payment_kind: 'boleto',
    booklet_payment_id: '7',
    booklet_payment_url: 'https://banco.test/7',
    booklet_payment_status: 'pending',
    due_date: '2026-08-01',
    credit_sale_id: 1,
    ...fields,
  }) as Charge

// A slip without an address still counts as pending, while a Pix needs only its id. The upper-case
// status shows that its spelling does not matter for having ended.
test.each<[Partial<Charge>, string]>([
  [{}, 'Aguardando pagamento'],
  [{ status: 'overdue' }, 'Vencido'],
  [{ status: 'paid' }, 'Pago'],
  [{ booklet_payment_url: '' }, 'Emissão pendente'],
  [{ booklet_payment_url: '', booklet_payment_kind: 'pix' }, 'Aguardando pagamento'],
  [{ booklet_payment_id: '', booklet_payment_status: 'scheduled' }, 'Emissão programada'],
  [{ booklet_payment_status: 'rejected' }, 'Recusado pelo provedor'],
  [{ booklet_payment_status: 'EXPIRED' }, 'Encerrado no provedor'],
])('%o: %s', (fields, text) => expect(stateOf(charge(fields))).toBe(text))

test('of many debts each is asked about in its turn, what is due first before the others', () => {
  // Built backwards, from debt 23 due on the 23rd to debt 1 due on the 1st, so the expected order
  // appears only if the dates are sorted.
  const charges = Array.from({ length: 23 }, (_, at) =>
    charge({ credit_sale_id: 23 - at, due_date: `2026-08-${String(23 - at).padStart(2, '0')}` }),
  )
  // None of these may be asked about: paid, ended, on the shop's own key, never issued.
  const others = [
    charge({ credit_sale_id: 50, status: 'paid' }),
    charge({ credit_sale_id: 51, booklet_payment_status: 'Cancelled' }),
    charge({ credit_sale_id: 52, booklet_payment_id: 'MANUAL-1' }),
    charge({ credit_sale_id: 53, booklet_payment_id: '' }),
  ]
  const rounds = [0, 1, 2, 3].map(round => debtsOfRound([...charges, ...others], round))
  // 23 debts make 3 rounds of at most 10. Round 3 leaves a remainder of 0 and begins again with
  // the first ten.
  expect(rounds.map(debts => debts.length)).toEqual([10, 10, 3, 10])
  expect(rounds[0]).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
  // The four rounds hold 33 entries, of which 23 differ, so no debt was left out.
  expect(new Set(rounds.flat()).size).toBe(23)
  // Without debts the number of rounds is held at 1, which avoids a remainder by zero.
  expect(debtsOfRound([], 5)).toEqual([])
})

test('somebody is found without accents, and what was never issued apart from what is over', () => {
  const found = (fields: Partial<Charge>, filter: Partial<typeof everyCharge>) =>
    isAskedFor(charge(fields), { ...everyCharge, ...filter })
  expect(found({ customer_name: 'Célia Araújo' }, { search: 'celia arau' })).toBe(true)
  expect(found({ booklet_payment_id: '' }, { status: 'unissued' })).toBe(true)
  // Having no id is not enough: a paid charge no longer waits to be issued.
  expect(found({ booklet_payment_id: '', status: 'paid' }, { status: 'unissued' })).toBe(false)
  expect(found({ status: 'overdue' }, { status: 'open' })).toBe(true)
  expect(found({}, { kind: 'pix' })).toBe(false)
})

test('a charge that is paid while somebody looks stays in sight; who looks anew finds what is open', () => {
  const open = { ...everyCharge, status: 'open' }
  // The first call puts id 1 into `seen`, which keeps it in the second although it is paid by
  // then. An empty set finds nothing.
  const [seen, paid] = [new Set<number>(), charge({ id: 1, status: 'paid' })]
  expect(chargesInSight([charge({ id: 1 }), charge({ id: 2, status: 'paid' })], open, seen)).toHaveLength(1)
  expect(chargesInSight([paid], open, seen)).toEqual([paid])
  expect(chargesInSight([paid], open, new Set())).toEqual([])
})
