import { expect, test } from 'vitest'
import { reportRequestCatalog } from '../../../common/reports/catalogue'
import { parseReportRequest } from './parse'
import type { ReportRequestPlan } from './plan'

const today = '2026-10-08'
const ask = (sentence: string) => parseReportRequest(sentence, { today, catalog: reportRequestCatalog(false) })

const overMidnight = 'Divida horários que atravessam a meia-noite em duas consultas.'
const noHours =
  'Este relatório não oferece recorte por horário. Remova os horários ou escolha vendas por data e horário.'

test.each<[sentence: string, type: string, dateFrom: string, dateTo: string, more?: Partial<ReportRequestPlan>]>([
  [
    'Vendas de ontem das 14h às 18h',
    'smart_sales',
    '2026-10-07',
    '2026-10-07',
    { hourFrom: '14:00', hourTo: '18:00', preset: 'yesterday' },
  ],
  ['vendas entre 9:15 e 12h30', 'smart_sales', today, today, { hourFrom: '09:15', hourTo: '12:30' }],
  ['Relatório geral da semana passada', 'general_complete', '2026-09-28', '2026-10-04'],
  ['vendas da semana', 'sales', '2026-10-05', today, { preset: 'week' }],
  ['vendas deste mês', 'sales', '2026-10-01', today, { preset: 'month' }],
  ['vendas do mes passado', 'sales', '2026-09-01', '2026-09-30'],
  ['vendas do ano passado', 'sales', '2025-01-01', '2025-12-31'],
  ['Produtos sem vender há 60 dias', 'smart_dormant', '2026-08-10', today, { days: 60 }],
  ['despesas dos últimos 7 dias', 'finance', '2026-10-02', today, { preset: 'last7' }],
  ['Mais vendidos neste mês', 'smart_best', '2026-10-01', today],
  // A day and an hour look alike.
  ['produtos menos vendidos de 01/10/2026 até 08/10/2026', 'smart_least', '2026-10-01', today, { hourFrom: '' }],
  ['vendas de 5 até 7/10', 'sales', '2026-10-05', '2026-10-07', { hourFrom: '' }],
  ['vendas entre 5 e 10 de março', 'sales', '2026-03-05', '2026-03-10', { hourFrom: '' }],
  ['vendas do dia 1 ao dia 7 das 8h às 12h', 'smart_sales', '2026-10-01', '2026-10-07', { hourFrom: '08:00' }],
  // The last November, and the last Saturday.
  ['quanto vendemos em novembro?', 'sales', '2025-11-01', '2025-11-30'],
  ['vendas de sábado', 'sales', '2026-10-03', '2026-10-03'],
  ['vendas de quinta', 'sales', '2026-10-01', '2026-10-01'],
  ['produtos parados há mais de 3 meses', 'smart_dormant', '2026-07-11', today, { days: 90 }],
  ['vendas de ontem às 18h', 'smart_sales', '2026-10-07', '2026-10-07', { warnings: [expect.any(String)] }],
  ['vendas desde 1/10', 'sales', '2026-10-01', today],
  ['vendas com estoque baixo', 'inventory_balance', today, today],
  ['ficha do produto coca cola 2l neste mês', 'smart_product', '2026-10-01', today, { entitySearch: 'coca cola 2l' }],
  ['Ficha completa do produto hoje', 'smart_product', today, today, { entitySearch: '' }],
  ['ficha do produto café nos últimos 7 dias', 'smart_product', '2026-10-02', today, { entitySearch: 'cafe' }],
  ['ficha do produto café, desde 1/10', 'smart_product', '2026-10-01', today, { entitySearch: 'cafe' }],
  ['ficha do produto café a partir de 01/10', 'smart_product', '2026-10-01', today, { entitySearch: 'cafe' }],
  ['ficha do produto café no ano passado', 'smart_product', '2025-01-01', '2025-12-31', { entitySearch: 'cafe' }],
  [
    'ficha do produto coca cola de 01/10/2026 até 08/10/2026',
    'smart_product',
    '2026-10-01',
    today,
    { entitySearch: 'coca cola' },
  ],
  [
    'produtos do fornecedor Sol de 10 a 15 de setembro',
    'smart_supplier',
    '2026-09-10',
    '2026-09-15',
    { entitySearch: 'sol' },
  ],
  [
    'ficha do produto água de 500ml das 14h às 18h',
    'smart_product',
    today,
    today,
    { entitySearch: 'agua de 500ml', hourFrom: '14:00', hourTo: '18:00' },
  ],
  ['funcionários inativos', 'smart_employees', today, today, { active: 'inactive' }],
  ['funcionários ativos e inativos', 'smart_employees', today, today, { active: 'all' }],
  ['vendas da Andréia', 'sales', today, today],
  ['DRE deste ano', 'finance', '2026-01-01', today],
  ['Quem me deve?', 'credit', today, today, { preset: 'all' }],
  ['fiados que vencem hoje', 'credit', today, today, { preset: 'today' }],
  ['quem me deve há mais de 2 semanas?', 'credit', today, today, { preset: 'all' }],
  ['fiados dos últimos 7 dias', 'credit', '2026-10-02', today, { preset: 'last7' }],
  ['fiados do dia', 'credit', today, today, { preset: 'today' }],
  ['fiados da semana até hoje', 'credit', '2026-10-05', today, { preset: 'week' }],
])('reads "%s"', (sentence, type, dateFrom, dateTo, more) => {
  expect(ask(sentence)).toMatchObject({ type, dateFrom, dateTo, errors: [], ...more })
})

test.each<[string, string[]]>([
  ['vendas das 22h às 2h', [overMidnight]],
  ['financeiro das 22h às 2h', [overMidnight, noHours]],
  ['vendas das 8h às 25:00', ['Informe início e fim entre 00:00 e 23:59.']],
  ['vendas em 31/02/2026', ['Informe datas válidas.']],
  ['vendas de 08/10 a 01/10', ['A data inicial deve vir antes da data final.']],
  ['estoque de 01/10', [expect.stringContaining('O balanço mostra o estoque atual.')]],
])('says why "%s" cannot be answered so', (sentence, errors) => {
  expect(ask(sentence).errors).toEqual(errors)
})

test('asks for the report where none was recognised, however long the sentence', () => {
  const plan = ask('nada disso <b>'.repeat(100_000))
  expect(plan).toMatchObject({ type: '', dateFrom: today, errors: [] })
  expect(plan.warnings).toEqual(['Escolha abaixo qual relatório você quer consultar.'])
  expect(plan.text).toHaveLength(500)
})

test('waits for the shop’s own date', () => {
  expect(() => parseReportRequest('vendas', { today: '', catalog: [] })).toThrow('Aguarde a data da empresa carregar.')
})
