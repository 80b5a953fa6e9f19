import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setWindows, windows } from '../../../pos/windows'
import type { FinishedSale } from './finished-sale'
import { issueFiscalAfterSale } from './issue-document'

const told = vi.hoisted(() => vi.fn())
const ask = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told }))
vi.mock('../../../shell/client', () => ({ rendererApi: { invoke: ask } }))

const finished = (parked = false) =>
  ({
    sale: { tabLabel: 'Seu Antônio', operationTableId: '' },
    stored: { id: 5, number: 'V-5', printAfterSale: true },
    parked,
    active: !parked,
  }) as unknown as FinishedSale

const answerAfter = (ms: number, answer: unknown) =>
  ask.mockImplementation(() => new Promise(resolve => setTimeout(() => resolve(answer), ms)))

beforeEach(() => {
  vi.useFakeTimers()
  told.mockClear()
  setWindows({ fiscalProgress: null })
})
afterEach(() => void vi.useRealTimers())

test('the panel tells an early answer and goes; after a late one there is only the notice', async () => {
  answerAfter(1000, { authorized: true })
  issueFiscalAfterSale(finished(), 'nfce')
  expect(windows().fiscalProgress).toMatchObject({ stage: 3, status: 'loading' })
  await vi.advanceTimersByTimeAsync(1000)
  expect(windows().fiscalProgress).toMatchObject({ stage: 5, status: 'success' })
  await vi.advanceTimersByTimeAsync(3000)
  expect(windows().fiscalProgress).toBeNull()

  answerAfter(9000, { authorized: true })
  issueFiscalAfterSale(finished(), 'nfce')
  await vi.advanceTimersByTimeAsync(4200)
  expect(windows().fiscalProgress).toBeNull()
  await vi.advanceTimersByTimeAsync(5000)
  expect(windows().fiscalProgress).toBeNull()
  expect(told).toHaveBeenLastCalledWith('Nota da venda V-5 autorizada e enviada para impressão.')
})

test('in a pause of the tax office nobody says that it was slow to answer', async () => {
  const pausedUntil = '2026-07-31T18:00:00.000Z'
  answerAfter(1, { message: 'Bloqueado.', automaticRetry: true, pausedUntil })
  issueFiscalAfterSale(finished(), 'nfce')
  await vi.advanceTimersByTimeAsync(1)
  const { message, error } = windows().fiscalProgress!
  expect(error).toBe('Bloqueado.')
  expect(message).toContain(`uma pausa até ${new Date(pausedUntil).toLocaleString('pt-BR')}`)
})

test.each([
  [
    'a printer without paper',
    { authorized: true, printError: 'sem papel' },
    'Seu Antônio: PIX confirmado. Nota da venda V-5 autorizada. Impressão pendente: sem papel',
  ],
  [
    'a refusal',
    { message: 'NCM inválido.', help: 'Corrija o produto.' },
    'Seu Antônio: PIX confirmado. Venda V-5 concluída. Nota fiscal pendente: NCM inválido. Corrija o produto. Abra a Central Fiscal, corrija o motivo e tente novamente somente essa nota.',
  ],
  [
    'a silent authority',
    { error: 'Sem resposta.', queue: { status: 'PENDING' }, provisionalPrinted: true },
    'Seu Antônio: PIX confirmado. Venda V-5 concluída. Nota fiscal pendente: Sem resposta. Nova tentativa automática agendada. Comprovante provisório impresso.',
  ],
])('%s behind another tab is told by the name of that tab', async (_, answer, message) => {
  answerAfter(1, answer)
  issueFiscalAfterSale(finished(true), 'nfce')
  await vi.advanceTimersByTimeAsync(1)
  expect(windows().fiscalProgress).toBeNull()
  expect(told).toHaveBeenLastCalledWith(message, 'warning', 9000)
})
