/*
 * Checks the wording of the charge panel, the test for connection errors, the minute counter and
 * the placing of the dock. The charges are partial objects cast to PendingCharge, so a case names
 * just the fields its wording depends on. Expected words are matched as a subset: a case fails on
 * a listed text, not on others that changed.
 */
import { expect, test } from 'vitest'
import type { PaymentRow, PendingCharge } from '../../../pos/types'
import { isOfflinePaymentError } from '../offline'
import { insideWindow } from '../parked/place'
import { elapsed } from '../steps'
import { chargeWords } from './words'

/**
 * The row has R$ 50,00 handed over for R$ 37,40, which gives the cash case its change of R$ 12,60.
 */
const charge = (type: PendingCharge['type'], also: Partial<PendingCharge> = {}, row: Partial<PaymentRow> = {}) =>
  ({
    type,
    provider: 'mercado_pago',
    index: 0,
    payments: [{ amount: 37.4, receivedAmount: 50, ...row }],
    startedAt: 0,
    stepNumber: 1,
    stepTotal: 1,
    remainingAfter: 0,
    ...also,
  }) as PendingCharge
/**
 * Currency formatting puts a no-break space after R$, which would never equal the plain space
 * typed in the expected texts.
 */
const plain = (text: unknown) => JSON.parse(JSON.stringify(text ?? null).replaceAll('\u00a0', ' '))

test.each([
  [
    'cash with change',
    charge('manual-cash'),
    {
      time: 'CONFIRMAR',
      hand: { text: 'Confirme somente depois de receber. Troco: R$ 12,60.', confirm: 'Recebi R$ 37,40' },
    },
  ],
  [
    'the last of two parts',
    charge('pix', { stepNumber: 2, stepTotal: 2, pix: { amountCents: 2000 } }),
    { eyebrow: 'ETAPA 2 DE 2', progress: { percent: 100, after: 'última parte' }, amount: 'R$ 20,00' },
  ],
  [
    'a lost connection',
    charge('pix', { offline: true }),
    {
      eyebrow: 'SEM CONEXÃO • CONSULTA PIX PAUSADA',
      noCode: { title: 'Conexão perdida · QR Code oculto' },
    },
  ],
  [
    'a provider that did not answer',
    charge('pix-unavailable', { pix: { amountCents: 1, offlineReason: 'Stone fora do ar' } }),
    { title: 'Receba manualmente para continuar', noCode: { text: 'Stone fora do ar' } },
  ],
  ['a paid one', charge('pix', { approved: true }), { time: 'OK', state: 'Pagamento aprovado' }],
])('%s', (_, given, words) => {
  expect(plain(chargeWords(given, 65_000))).toMatchObject(words)
})

test.each([
  [{ status: 502 }, true],
  [new Error('read ECONNRESET'), true],
  [new Error('O servidor está em manutenção'), true],
  [{ code: ' client_timeout ' }, true],
  [new Error('Mercado Pago ainda não confirmou a geração.'), false],
  [{}, false],
])('offline: %o', (error, offline) => {
  expect(isOfflinePaymentError(error)).toBe(offline)
})

test('minutes go on after the hour, and the dock stays in the window', () => {
  expect(elapsed(0, 3_665_000)).toBe('61:05')
  const dock = { width: 300, height: 100 }
  // 1366 - 300 - 10 = 1056 and 768 - 100 - 10 = 658. In the narrower window below, 200 - 300 - 10
  // is negative, so the left margin of 10 wins.
  expect(insideWindow({ left: 5000, top: 5000 }, dock, { width: 1366, height: 768 })).toEqual({ left: 1056, top: 658 })
  expect(insideWindow({ left: 40, top: 40 }, dock, { width: 200, height: 768 })).toEqual({ left: 10, top: 40 })
})
