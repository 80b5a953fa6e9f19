import { gunzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ReportExportPayload, ReportResult } from '../../../common/reports/result'
import { dismissToast, notify } from '../../shell/kit/notices/notify'
import { closeReport } from '../frame/open-report'
import { emptySelection, firstView, leaveReports, type ReportsState, reports, setReports } from '../store'
import { exportReport } from './export-report'

vi.mock('../../shell/kit/notices/notify', { spy: true })

const sales: ReportResult = {
  summary: [],
  columns: [
    { key: 'customer', label: 'Cliente' },
    { key: 'total', label: 'Total', type: 'money' },
    { key: 'actions', label: 'Abrir' },
  ],
  rows: [
    { customer: 'Ana', total: 20 },
    { customer: 'Bia', total: 3 },
    { customer: 'Anabela', total: 100 },
  ],
  selectedFilters: [{ label: 'Lista reduzida', value: '500 de 900 vendas.' }],
}

/** What the main process answers to each request, and what it was asked. */
let answers: Record<string, unknown>
let asked: [channel: string, request: Record<string, unknown>][]
beforeEach(() => {
  asked = []
  answers = { 'reports:run': sales, 'reports:export-pdf': { ok: true, fileName: 'a.pdf' } }
  const invoke = async (channel: string, request: Record<string, unknown>) => {
    asked.push([channel, request])
    if (answers[channel] instanceof Error) throw answers[channel]
    return answers[channel]
  }
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
  open('sales')
})
afterEach(() => {
  leaveReports()
  dismissToast()
  vi.clearAllMocks()
})

const open = (type: string, state: Partial<ReportsState> = {}) =>
  setReports({
    open: { type, title: 'Vendas' },
    // On the screen stands an older answer, and a part of it.
    result: { ...sales, rows: [] },
    ...{ dateFrom: '2026-07-01', dateTo: '2026-07-31', operatorNames: ['Rita'] },
    view: { ...firstView, columns: ['total', 'actions', 'gone', 'customer'], search: 'ana', sort: 'total:desc' },
    ...state,
  })

async function exported(): Promise<ReportExportPayload> {
  await exportReport('reports:export-pdf')
  return asked.at(-1)![1] as ReportExportPayload
}
const filters = async () => (await exported()).selectedFilters!.map(({ label, value }) => `${label}: ${value}`)

test('an export asks again, and takes all rows as the dialog searches, orders and shows them', async () => {
  expect(await exported()).toMatchObject({
    title: 'Vendas',
    dateFrom: '2026-07-01',
    columns: [sales.columns[1], sales.columns[0]],
    rows: [sales.rows[2], sales.rows[0]],
  })
  expect(asked[0]).toEqual(['reports:run', expect.objectContaining({ operatorNames: ['Rita'] })])
  expect(notify).toHaveBeenLastCalledWith('PDF salvo: a.pdf', 'success', undefined)
})

test('a document names only filters that hold for its report', async () => {
  expect(await filters()).toEqual([
    'Funcionários: Rita',
    'Turnos: Todos',
    'Caixas: Todos',
    'Busca no resultado: ana (2 de 3 linhas; os indicadores são de todas)',
    'Lista reduzida: 500 de 900 vendas.',
  ])
  answers['reports:run'] = { ...sales, selectedFilters: undefined }
  open('finance', { view: firstView })
  expect(await filters()).toEqual([])
  open('sales', {
    view: firstView,
    operatorNames: Array.from({ length: 15 }, (_, at) => `P${at}`),
    includeWaste: false,
  })
  expect(await filters()).toEqual([
    'Funcionários: P0, P1, P2, P3, P4, P5, P6, P7, P8, P9, P10, P11 e mais 3',
    'Turnos: Todos',
    'Caixas: Todos',
    'Resultado: sem desperdícios',
  ])

  answers['reports:products-sold'] = { rows: [] }
  answers['products:get'] = { name: 'Café' }
  const selection = { ...emptySelection, productIds: [7], sizes: ['M'], hourFrom: '14:00' }
  open('fashion_grade_sales', { view: firstView, operatorNames: [], selection })
  expect(await filters()).toEqual([
    'Categorias: Todas',
    'Subcategorias: Todas',
    'Produtos: Café',
    'Fornecedores: Todos',
    'Agrupamento: Produto',
    'Tamanhos: M',
    'Horário: 14:00 até 23:59',
  ])
})

test('a double press is one document; nothing closes meanwhile, and after a failure the next try works', async () => {
  answers['reports:export-pdf'] = new Error('O arquivo está aberto em outro programa.')
  const first = exportReport('reports:export-pdf')
  await exportReport('reports:print-generic')
  expect(closeReport()).toBe(false)
  await first
  expect(notify).toHaveBeenLastCalledWith('O arquivo está aberto em outro programa.', 'error', 9000)
  expect([asked.length, reports().exporting, reports().result]).toEqual([2, '', expect.anything()])

  vi.mocked(notify).mockClear()
  answers['reports:export-pdf'] = { ok: false, canceled: true }
  await exportReport('reports:export-pdf')
  expect(asked).toHaveLength(4)
  expect(notify).not.toHaveBeenCalled()
})

test('many rows travel packed', async () => {
  const rows = Array.from({ length: 501 }, (_, total) => ({ customer: 'João “Zé”', total }))
  answers['reports:run'] = { ...sales, rows }
  open('sales', { view: firstView })
  const packed = (await exported()).rows as string
  expect(JSON.parse(gunzipSync(Buffer.from(packed, 'base64')).toString())).toEqual(rows)
})
