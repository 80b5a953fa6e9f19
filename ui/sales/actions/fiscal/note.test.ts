import { beforeEach, expect, test, vi } from 'vitest'
import { refusalOf } from './HostNote'
import { endOfIssue, endOfRetry, issueNote } from './note'

const invoke = vi.hoisted(() => vi.fn())
const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/client', () => ({ rendererApi: { invoke } }))
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told }))

const sale = { id: 7, number: 'V-7', sync_uuid: 'a7' }
const nobody = { document: '', customerId: null }
beforeEach(() => {
  invoke.mockReset()
  told.mockReset()
})

test('an authorized note is one, though the sale cannot be read again', async () => {
  invoke.mockResolvedValue({ ok: true, authorized: true, document: null })
  await issueNote(sale, nobody, () => Promise.reject(new Error('Sem resposta.')))
  expect(told.mock.calls).toEqual([['Nota autorizada e vinculada à venda.', 'success', undefined]])
})

test('while a note is on its way nobody asks for it again; after a failure one may', async () => {
  const other = { ...sale, sync_uuid: 'a8' }
  invoke.mockRejectedValue(new Error('A venda continua intacta.'))
  const reread = vi.fn(async () => {})
  await Promise.all([issueNote(other, nobody, reread), issueNote(other, nobody, reread)])
  expect(invoke).toHaveBeenCalledTimes(1)
  expect(told).toHaveBeenCalledWith('A venda continua intacta.', 'error', expect.any(Number))
  expect(reread).not.toHaveBeenCalled()
  await issueNote(other, nobody, reread)
  expect(invoke).toHaveBeenCalledTimes(2)
})

test.each([
  [{ authorized: false, document: { document_type: 'nfce', status: 'autorizada' } }, true, /^Nota autorizada/],
  [{ authorized: true, printError: 'sem papel' }, true, /impressão precisa/],
  [{ authorized: false, message: 'NCM inválido.' }, false, /^NCM inválido\.$/],
  [{ authorized: false }, false, /fila fiscal/],
])('the answer %j to a request for a note', (answer, authorized, message) =>
  expect(endOfIssue(answer as never)).toMatchObject({ authorized, message: expect.stringMatching(message) }),
)

test.each([
  [{ issued: 1, printFailed: 1 }, true, 'warning', /impressão precisa/],
  [{ issued: 0, reason: 'fiscal_656_cooldown' }, false, 'warning', /período de proteção/],
  [{ issued: 0, message: '' }, false, 'error', /continua salva para correção/],
])('the answer %j to another attempt', (answer, authorized, type, message) =>
  expect(endOfRetry(answer as never)).toMatchObject({ authorized, type, message: expect.stringMatching(message) }),
)

test.each([
  ['', '2580', ''],
  ['52998224725', '2580', ''],
  ['529982', '2580', 'Informe um CPF com 11 dígitos ou CNPJ com 14 dígitos.'],
  ['', '25', 'Informe o PIN fiscal com 4 a 8 números.'],
])('another register issues for "%s" under the PIN "%s": %s', (document, pin, refusal) =>
  expect(refusalOf(document, pin)).toBe(refusal),
)
