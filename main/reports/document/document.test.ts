/*
 * Drives the report channels of a shop opened anew for each test, with dialogs, printers,
 * clipboard and browser played by shop.desktop. A test queues the answers to the save dialogs
 * first, invokes a channel and then looks at what reached the page, the disk or the desktop. The
 * page's HTML is caught at the moment it would become a PDF, and workbooks are read back from the
 * disk. Layout, value texts and file names are tested by calling their functions directly.
 */
import { existsSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import exceljs from 'exceljs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ReportExportPayload, ReportValueType } from '../../../common/reports/result'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { replaceChosen } from '../../frame/chosen-file'
import { reportDocument, reportLandscape } from './page'
import { safeReportFilename } from './paper'
import { reportFormatValue } from './value-text'

/**
 * Both are set again before each test, so a page still empty at the end means that no PDF was made
 * in that test.
 */
let shop: Shop
let page = ''
beforeEach(async () => {
  shop = await openShop({
    login: ritaPin,
    at: '2026-07-31T12:00:00.000Z',
    settings: { company_name: 'Padaria <Sol>', whatsapp_template_report: '' },
  })
  page = ''
  // Stands in for the browser's PDF printing: it keeps the HTML of the file the window shows and
  // returns the four bytes of "%PDF", which is the size of 4 expected below.
  shop.desktop.paper.pdf = window => {
    page = readFileSync(fileURLToPath(window.address), 'utf8')
    return Buffer.from('%PDF')
  }
})
afterEach(() => shop.close())

/**
 * Rows may come as a plain list or, as here, as gzipped JSON in base64; the tests use both forms.
 */
const packed = (rows: object[]) => gzipSync(JSON.stringify(rows)).toString('base64')

/**
 * The rows hold the awkward cases: a text that looks like a formula, markup in a name, a money
 * column with a text in it, a date that is null and a first row without its items.
 */
const report: ReportExportPayload = {
  type: 'sales',
  title: 'Vendas por operador / março',
  dateFrom: '2026-03-01',
  dateTo: '2026-03-31',
  selectedFilters: [{ label: 'Funcionários', value: 'Rita "Tita"' }],
  summary: [{ label: 'Total vendido', value: 1234.5, type: 'money' }],
  columns: [
    { key: 'customer', label: 'Cliente' },
    { key: 'total', label: 'Total', type: 'money' },
    { key: 'at', label: 'Data', type: 'date' },
    { key: 'items', label: 'Itens' },
  ],
  rows: packed([
    { customer: '=1+1', total: 1234.5, at: '2026-04-01T00:30:00.000Z' },
    { customer: '<b>Ana', total: '12,5', at: null, items: 3 },
  ]),
}

const target = (name: string) => join(shop.desktop.root, name)

async function sheets(name = 'r.xlsx') {
  const workbook = await new exceljs.Workbook().xlsx.readFile(target(name))
  // exceljs counts rows and cells from one, so slice(1) drops the unused first slot of each list.
  // An empty row has no list at all, hence the question mark.
  return workbook.worksheets.map(sheet => ({
    name: sheet.name,
    filter: sheet.autoFilter,
    rows: (sheet.getSheetValues() as unknown[][]).slice(1).map(row => row?.slice(1)),
    formats: sheet.getRow(2).values && [1, 2].map(column => sheet.getCell(2, column).numFmt),
  }))
}

test('a report says the same in its PDF and in its sheet, by the shop’s clock, and text stays text', async () => {
  // One answer for each save dialog, in the order of the calls. The first has no extension, and
  // the PDF is still saved as "março.pdf".
  shop.desktop.answers.push(target('março'), target('r.xlsx'))
  expect(await shop.invoke('reports:export-pdf', report)).toEqual({
    ok: true,
    filePath: target('março.pdf'),
    fileName: 'março.pdf',
    size: 4,
  })
  // The name the dialog proposes comes from the title and the days: the accent goes, and the
  // blanks and the slash become hyphens.
  expect(basename(String(shop.desktop.dialogs[0]!.options.path))).toBe(
    'Vendas-por-operador-marco-2026-03-01-a-2026-03-31.pdf',
  )
  // 00:30 UTC on 1 April is 21:30 on 31 March by the shop's clock. "12,5" is no number and is
  // printed as it came. The items column names no type, yet is set as figures because its values
  // are numbers.
  for (const text of [
    'Período: <b>01/03/2026 a 31/03/2026</b>',
    '<b>Funcionários:</b> Rita &quot;Tita&quot;',
    '<dt>Total vendido</dt><dd>R$\u00a01.234,50</dd>',
    '<tr><td>=1+1</td><td class="n">R$\u00a01.234,50</td><td class="d">31/03/2026, 21:30:00</td><td class="n">—</td></tr>',
    '<tr><td>&lt;b&gt;Ana</td><td class="n">12,5</td><td class="d">—</td><td class="n">3</td></tr>',
    '2 registro(s) exibido(s)',
    'Padaria &lt;Sol&gt;',
  ])
    expect(page).toContain(text)

  expect(await shop.invoke('reports:export-xlsx', report)).toEqual({ ok: true, fileName: 'r.xlsx' })
  const [records, summary] = await sheets()
  // The filter spans the heading and two records over four columns, A1 to D3. Formats are read
  // from the first record: none for the customer, the currency for the total.
  expect(records).toMatchObject({ name: 'Registros', filter: 'A1:D3', formats: [undefined, '"R$" #,##0.00'] })
  // Where the PDF prints a dash the sheet leaves the cell empty. The first record therefore ends
  // after three cells, and "=1+1" arrives as text instead of a calculated 2.
  expect(records!.rows).toEqual([
    ['Cliente', 'Total', 'Data', 'Itens'],
    ['=1+1', 1234.5, '2026-03-31 21:30:00'],
    ['<b>Ana', '12,5', undefined, 3],
  ])
  expect(summary!.name).toBe('Resumo e filtros')
  // The empty rows between the blocks are filtered out before comparing.
  expect(summary!.rows.filter(Boolean)).toEqual([
    ['Relatório', report.title],
    ['Consulta', expect.any(String)],
    ['Base', 'Dados do relatório'],
    ['Período', '2026-03-01 a 2026-03-31'],
    ['Registros', 2],
    ['Filtro', 'Seleção'],
    ['Funcionários', 'Rita "Tita"'],
    ['Indicador', 'Valor'],
    ['Total vendido', 1234.5],
  ])
})

test('a closed dialog, a printer that is off and a file that is open elsewhere leave nothing behind', async () => {
  // No answer is queued, which the dialogs take as canceled. That is an ordinary result, not an
  // error, and the page stays empty because nothing is laid out before a place is chosen.
  expect(await shop.invoke('reports:export-pdf', report)).toEqual({ ok: false, canceled: true })
  expect(await shop.invoke('reports:export-xlsx', report)).toEqual({ canceled: true })
  expect(page).toBe('')
  await expect(shop.invoke('reports:print-generic', report)).rejects.toThrow('Nenhuma impressora encontrada.')
  const { printers, printed } = shop.desktop.paper
  // With a printer present the same call succeeds. The report's four columns stay upright, and
  // silent is false.
  printers.push({ name: 'A4', displayName: 'A4', description: '', status: 0, isDefault: true })
  expect(await shop.invoke('reports:print-generic', report)).toEqual({ ok: true })
  expect(printed).toMatchObject([{ options: { silent: false, landscape: false, page: 'A4' } }])
  // One refused and one successful print have gone by, and no window of theirs is still open.
  expect(shop.desktop.windows()).toHaveLength(1)

  // EBUSY is what the system reports for a file that another program holds. The writer given here
  // fails with it at once, and replaceChosen has to turn the code into a sentence the operator
  // understands.
  const busy = () => Promise.reject(Object.assign(new Error('busy'), { code: 'EBUSY' }))
  await expect(replaceChosen('document', target('a.pdf'), busy)).rejects.toThrow('aberto em outro programa')
})

test('WhatsApp opens with the report in words, and its PDF is ready to be pasted', async () => {
  const { filePath, instruction } = await shop.invoke('reports:share-whatsapp', report)
  // The link carries words only, so the PDF is saved, shown in its folder and put on the
  // clipboard, all three under the same path, for the operator to paste.
  expect([existsSync(filePath), shop.desktop.shown, shop.desktop.clipboard]).toEqual([
    true,
    [filePath],
    { file: filePath },
  ])
  expect(instruction).toContain('Ctrl+V')
  // The text is percent-encoded in the address and has to be decoded before it can be compared;
  // line breaks and the emoji must survive that.
  const [link, text] = shop.desktop.opened[0]!.split('?text=')
  expect(link).toBe('https://wa.me/')
  expect(decodeURIComponent(text!)).toBe(
    '📊 *RELATÓRIO — Padaria <Sol>*\n\n*Vendas por operador / março*\n📅 Período: 2026-03-01 até 2026-03-31\n\n' +
      'O PDF foi preparado e está pronto para envio.',
  )
})

test('only who manages the shop takes its reports along', async () => {
  // Juliana replaces Rita, who manages the shop. All five channels must refuse her, each with the
  // verb that fits what it does.
  shop.login(julianaPin)
  for (const [channel, action] of [
    ['reports:print-generic', 'imprimir'],
    ['reports:export-pdf', 'exportar'],
    ['reports:share-file', 'compartilhar'],
    ['reports:export-xlsx', 'exportar'],
    ['reports:share-whatsapp', 'compartilhar'],
  ] as const)
    await expect(shop.invoke(channel, report)).rejects.toThrow(
      `Somente administrador ou gerente pode ${action} relatórios.`,
    )
})

const columns = (count: number) => Array.from({ length: count }, (_, at) => ({ key: `k${at}`, label: `C${at}` }))

test('more than six columns lie across the sheet; a detail that isn’t chosen is neither printed nor counts', () => {
  const details = { title: 'Detalhes', columns: columns(7), rows: [{ k0: 'Pão' }] }
  // A repeated key counts once, so six columns and a second k0 stay upright. A detail's seven
  // columns turn the whole document. An empty list of chosen sections means none, whereas a
  // missing list means all.
  const cases: [object, boolean][] = [
    [{ columns: [...columns(6), { key: 'k0', label: 'Outra' }] }, false],
    [{ columns: columns(7) }, true],
    [{ sections: [details] }, true],
    [{ sections: [details], selectedSections: [] }, false],
  ]
  for (const [some, across] of cases) expect(reportLandscape({ title: '', ...some })).toBe(across)
  const print = (some: object) => reportDocument({ report: { title: '', ...some }, company: '', issuedAt: '' })
  expect(print({ sections: [details] })).toContain('<td>Pão</td>')
  expect(print({ sections: [details], selectedSections: [] })).not.toContain('Pão')
  // Twenty fit; nobody should take them for all.
  expect(print({ columns: columns(22), rows: [{}] })).toContain('Outras colunas, só na planilha: C20, C21.')
})

test('each detail has a sheet, under a name that spreadsheet programs take', async () => {
  const section = (title: string, rows: object[] = [{ n: 3 }]) => ({
    title,
    columns: [{ key: 'n', label: '', type: 'number' as const }],
    rows: rows as never,
  })
  // "REGISTROS" clashes with the first sheet although its case differs, and gets a number. Slash
  // and question mark become blanks, which makes the third title clash with the second. Outer
  // quotes go, the untitled fifth section is called by its place, and one whose sole column is
  // "actions" gets no sheet.
  const sections = [
    ...['REGISTROS', 'Pix/Débito', 'pix?débito', "'Ana'", ''].map(title => section(title)),
    { ...section('Vazia'), columns: [{ key: 'actions', label: 'Abrir' }] },
  ]
  shop.desktop.answers.push(target('r.xlsx'))
  await shop.invoke('reports:export-xlsx', { ...report, sections })
  const written = await sheets()
  expect(written.map(({ name }) => name)).toEqual([
    'Registros',
    'REGISTROS 1',
    'Pix Débito',
    'pix débito 1',
    'Ana',
    'Detalhes 5',
    'Resumo e filtros',
  ])
  // A detail's sheet has its title in row 1, a blank row, the headings in row 3 and the records
  // from row 4. A column without a label is headed by its key.
  expect(written[1]).toMatchObject({ filter: 'A3:A4', rows: [['REGISTROS'], [], ['n'], [3]] })
})

const many = (count: number) => packed(Array.from({ length: count }, () => ({ total: 1 })))
/**
 * The limit counts the report's rows and its details' together: the 2 rows above and 29,999 here
 * make 30,001, one too many.
 */
const detail = (rows: number) => ({ title: 'D', columns: report.columns!, rows: many(rows) })

test.each<[string, object, string]>([
  ['no column', { columns: [{ key: 'actions', label: 'Abrir' }] }, 'Selecione pelo menos uma coluna para exportar.'],
  ['a long table', { rows: many(30_001) }, 'Relatório acima de 30.000 linhas. Reduza os filtros para exportar.'],
  ['long details', { sections: [detail(29_999)] }, 'Relatório acima de 30.000 linhas. Reduza o período para exportar.'],
])('a sheet is refused before anybody chooses its place: %s', async (_, some, refusal) => {
  // The refusal comes before the dialog, so nobody picks a place for a file that is never written.
  await expect(shop.invoke('reports:export-xlsx', { ...report, ...some })).rejects.toThrow(refusal)
  expect(shop.desktop.dialogs).toEqual([])
})

// A date without a time is read as noon, which keeps it on its own day. A text that is no date
// passes unchanged, and plain numbers are rounded to three decimals: 1234.5678 becomes 1.234,568.
test.each<[unknown, ReportValueType | undefined, string]>([
  [null, 'money', '—'],
  ['', 'money', 'R$\u00a00,00'],
  [12.5, 'percent', '12,5%'],
  [1234.5678, undefined, '1.234,568'],
  ['2026-05-01', 'date', '01/05/2026, 12:00:00'],
  ['Caixa 3', 'date', 'Caixa 3'],
  ['divergent', 'cash_status', 'Conferido com divergência'],
  ['', 'cash_status', 'Pendente'],
])('%j as %s is read as %s', (value, type, text) => expect(reportFormatValue(value, type)).toBe(text))

// Without days in the report both ends fall back to the shop's today, and a title with no usable
// character to "relatorio".
test('a file is named by its title and its days', () => {
  expect(safeReportFilename({ title: '***' })).toBe('relatorio-2026-07-31-a-2026-07-31.pdf')
})
