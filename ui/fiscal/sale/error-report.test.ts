/*
 * Checks the text of the fiscal error report line by line, and the messages around copying to the
 * clipboard. The client and the notices are replaced by mocks, so nothing leaves the test.
 */
import { expect, test, vi } from 'vitest'
import { copyFiscalText, fiscalErrorReport } from './error-report'

/**
 * Vitest lifts vi.mock above the imports, so the mocks its factories use must be hoisted as well.
 */
const invoke = vi.hoisted(() => vi.fn())
const told = vi.hoisted(() => vi.fn())
vi.mock('../../shell/client', () => ({ rendererApi: { invoke } }))
vi.mock('../../shell/kit/notices/notify', () => ({ notify: told }))

test('a refused note with all that somebody must know to help', () => {
  const record = {
    ...{ id: 9, sale_id: 4, sale_number: '123', document_type: 'nfce', status: 'waiting_correction' },
    ...{ last_error: 'Rejeição: 778 - NCM inexistente [nItem:1] código: qv-ab-12', created_at: '2026-03-02' },
    customer_document: '52998224725',
  }
  // The record has no field for the code or the request: 778, qv-ab-12 and item 1 are all read out
  // of last_error. The missing series, name and key show their fallback words.
  expect(fiscalErrorReport(record).split('\n')).toEqual([
    'ERRO FISCAL — QUORVOONLINE',
    'Documento: NFCE 123 / série —',
    'ID do documento: 9',
    'Venda: 123',
    'Status: Corrigir dados',
    'Código SEFAZ (cStat): 778',
    'ID da requisição: qv-ab-12',
    'Data: 02/03/2026',
    'Cliente/fornecedor: Consumidor não identificado — 529.982.247-25',
    'Chave: ainda não gerada',
    '',
    expect.stringMatching(/^Orientação: NCM rejeitado pela SEFAZ \(778\) no item 1\./),
    '',
    `Erro técnico: ${record.last_error}`,
  ])
  // An error text left on an authorised note is not reported.
  expect(fiscalErrorReport({ status: 'autorizada', errorMessage: 'antigo' })).toMatch(/Erro técnico: Não informado$/)
})

test('nothing to copy is said, and copied text is confirmed', async () => {
  await copyFiscalText('  ')
  expect(told).toHaveBeenLastCalledWith('Não há conteúdo disponível para copiar.', 'warning')
  // Holds only while the blank copy comes first, as the mock is not reset in between.
  expect(invoke).not.toHaveBeenCalled()
  await copyFiscalText('351', 'Chave copiada.')
  expect(invoke).toHaveBeenCalledWith('clipboard:write', { text: '351' })
  expect(told).toHaveBeenLastCalledWith('Chave copiada.')
})
