/*
 * Checks the sentences and the notice type that the two message builders give. Each table row
 * changes a few fields of a good answer and compares the whole result, so a changed full stop or
 * space fails too.
 */
import { expect, test } from 'vitest'
import type { ChargeResult } from '../../../main/credit/booklet/types'
import { consultedMessage, preparedMessage } from './words'

const page = (result: Partial<ChargeResult>) => ({ installmentId: 1, ...result })
/**
 * The base case has nothing missing, 2 - 2 - 0 = 0, and a skipped page that must not count as
 * failed. Parts are spread last and so override it.
 */
const booklet = (parts: object) =>
  ({
    bookletCode: 'CAR-1',
    total: 2,
    readyCount: 2,
    scheduledCount: 0,
    fallbackCount: 0,
    results: [page({ ok: true }), page({ skipped: true })],
    pdf: { ok: true },
    pdfError: '',
    ...parts,
  }) as Parameters<typeof preparedMessage>[0]

/**
 * Ends in a full stop on purpose: the builder strips it, merges the two equal warnings into one
 * and closes the message with a single stop.
 */
const expired = 'O QR anterior venceu.'
test.each([
  [{}, 'success', 'CAR-1 pronto: 2 parcela(s) e PDF salvo.'],
  [{ bookletCode: '', pdf: null }, 'success', 'Carnê pronto: 2 parcela(s).'],
  [
    { fallbackCount: 1 },
    'warning',
    'CAR-1 pronto: 2 parcela(s) e PDF salvo; 1 QR Code(s) usaram o PIX manual de contingência.',
  ],
  [
    {
      results: [
        page({ ok: false, reused: true, warning: expired }),
        page({ ok: false, reused: true, warning: expired }),
      ],
    },
    'warning',
    `CAR-1 pronto: 2 parcela(s) e PDF salvo. ${expired}`,
  ],
  [
    {
      readyCount: 1,
      results: [page({ ok: true }), page({ ok: false, warning: 'Sem resposta' })],
      pdfError: 'Disco cheio.',
    },
    'warning',
    'CAR-1: 1 de 2 parcela(s) sem cobrança. Sem resposta. Disco cheio.',
  ],
])('a booklet with %j: %s', (parts, type, message) =>
  expect(preparedMessage(booklet(parts))).toEqual({ message, type }),
)

/**
 * The number expected in the text is the installment's 2, not its id 4.
 */
const refused = { installmentId: 4, installmentNumber: 2, customerName: 'Ana', error: 'Valor diferente.' }
// Errors default to an empty list below, so a row names them only when a payment was refused.
test.each([
  [{ paid: 0 }, 'success', 'Consulta concluída. Nenhum novo pagamento confirmado.'],
  [{ paid: 2 }, 'success', '2 parcela(s) confirmada(s) e baixada(s) na data do pagamento.'],
  [{ paid: 0, errors: [refused] }, 'warning', 'Ana, parcela 2: Valor diferente.'],
  [
    { paid: 1, errors: [refused] },
    'warning',
    '1 parcela(s) confirmada(s) e baixada(s) na data do pagamento. Ana, parcela 2: Valor diferente.',
  ],
  [{ paid: 0, skipped: true }, 'warning', 'Nenhum provedor está conectado: os pagamentos não foram consultados.'],
])('the providers answered %j', (answer, type, message) =>
  expect(consultedMessage({ errors: [], ...answer } as never)).toEqual({ message, type }),
)
