import { expect, test } from 'vitest'
import { reportRequestCatalog } from '../../../common/reports/catalogue'
import { parseAssistantReportLink } from './assistant-link'

const link = { type: 'returns', dateFrom: '2026-10-01', dateTo: '2026-10-08' }
const parse = (text: unknown, autoparts = false) => parseAssistantReportLink(text, reportRequestCatalog(autoparts))

test('takes what a report can be asked, and nothing else', () => {
  const more = { search: 'x'.repeat(300), entityId: '7', groupBy: 'hour', hourFrom: '10:00', operatorNames: ['Rita'] }
  expect(parse(JSON.stringify({ ...link, ...more }))).toEqual({
    ...link,
    search: 'x'.repeat(160),
    entityId: 0,
    groupBy: 'product',
    hourFrom: '',
    hourTo: '',
  })
  expect(parse(JSON.stringify({ ...link, entityId: 7, groupBy: 'size' }))).toMatchObject({
    entityId: 7,
    groupBy: 'size',
  })
})

const invalid = 'Link de relatório inválido.'
const unavailable = 'Relatório ou período indisponível nesta operação.'

test.each<[string, unknown, string]>([
  ['no text', { ...link }, invalid],
  ['no record', 'null', invalid],
  ['a megabyte', JSON.stringify({ ...link, search: 'x'.repeat(1e6) }), invalid],
  ['a day that no calendar has', JSON.stringify({ ...link, dateFrom: '2024-02-30' }), unavailable],
  ['a reversed period', JSON.stringify({ ...link, dateTo: '2026-09-01' }), unavailable],
  ['a report that nobody knows', JSON.stringify({ ...link, type: 'constructor' }), unavailable],
])('refuses %s', (_, text, message) => {
  expect(() => parse(text)).toThrow(message)
})

test('refuses a report of another line of business', () => {
  expect(() => parse(JSON.stringify(link), true)).toThrow(unavailable)
})
