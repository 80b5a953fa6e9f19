import { expect, test } from 'vitest'
import type { PaymentRow, PosPaymentMethod } from '../../../pos/types'
import { rebalancePayments } from './rebalance'

const methods = [
  { id: 1, code: 'cash', name: 'Dinheiro', kind: 'cash', provider: 'manual' },
  { id: 2, code: 'pix', name: 'PIX', kind: 'pix', provider: 'manual' },
] as PosPaymentMethod[]

const row = (methodId: number, amount: number, more: Partial<PaymentRow> = {}): PaymentRow => ({
  methodId,
  methodCode: methods[methodId - 1]!.code,
  methodKind: methods[methodId - 1]!.kind,
  provider: 'manual',
  amount,
  receivedAmount: amount,
  installments: 1,
  externalPaymentId: null,
  status: 'approved',
  ...more,
})
const paid = { externalPaymentId: 'pix-1' }

test.each<[string, PaymentRow[], number, [amount: number, received: number][]]>([
  [
    'the last open row shrinks',
    [row(2, 60), row(2, 40)],
    90,
    [
      [60, 60],
      [30, 30],
    ],
  ],
  ['and goes when nothing is left for it', [row(2, 60), row(2, 40)], 50, [[50, 50]]],
  [
    'an increase is the last one’s',
    [row(2, 60), row(2, 40, paid)],
    120,
    [
      [80, 80],
      [40, 40],
    ],
  ],
  [
    'what is missing beside a confirmed row comes in cash',
    [row(2, 40, paid)],
    55,
    [
      [40, 40],
      [15, 15],
    ],
  ],
  ['cash that was counted stays counted', [row(1, 80, { receivedAmount: 100 })], 70, [[70, 100]]],
  [
    'thirds of a real stay whole cents',
    [row(2, 33.33), row(2, 33.33), row(2, 33.34)],
    99.99,
    [
      [33.33, 33.33],
      [33.33, 33.33],
      [33.33, 33.33],
    ],
  ],
])('%s', (_, rows, total, expected) => {
  expect(rebalancePayments(rows, total, methods).map(({ amount, receivedAmount }) => [amount, receivedAmount])).toEqual(
    expected,
  )
})

test('never touches money that has come in', () => {
  expect(() => rebalancePayments([row(2, 40, paid)], 30, methods)).toThrow('O novo total é menor')
  expect(() => rebalancePayments([row(2, 40, paid)], 55, methods.slice(1))).toThrow(
    'Selecione uma forma de pagamento para o novo restante.',
  )
})
