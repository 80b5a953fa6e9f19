import { expect, test } from 'vitest'
import { visibleReportCatalog } from '../../../common/reports/catalogue'
import { everyCategory, filterReportLibrary, reportCategories } from './catalogue'

const catalog = visibleReportCatalog(false)

test('finds a report by its words, without their accents', () => {
  const found = filterReportLibrary(catalog, everyCategory, ' FUNCIONARIO ')
  expect(found.map(({ type }) => type)).toEqual(['smart_employees'])
  expect(filterReportLibrary(catalog, 'Caixa', 'estoque')).toEqual([])
})

test('shows each category that has a report', () => {
  expect(reportCategories(catalog)[0]).toEqual({ name: everyCategory, count: catalog.length })
  const ofParts = reportCategories(visibleReportCatalog(true)).map(({ name }) => name)
  expect(ofParts).toEqual(expect.arrayContaining(['Veículos', 'Compras', 'Oficina', 'Garantias']))
  expect(ofParts).not.toContain('Moda')
})
