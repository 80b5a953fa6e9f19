/*
 * Writes two sample reports as HTML, PDF and workbook, for the eye to judge. Each report is laid
 * out once, loaded from its file into a hidden window, printed twice from there, and then made
 * into a workbook. The folder under /tmp has to exist beforehand, since writing a file does not
 * create it.
 */
import { writeFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { HiddenBrowser } from '../../../desktop/browser/hidden-browser'
import { reportDocument, reportLandscape } from './page'
import { reportWorkbook } from './workbook'
test('x', async () => {
  // Nineteen columns lie across the sheet and get the dense table, yet stay below the twenty at
  // which the page cuts. From row 41 on the amounts jump, up to 1234567.89 × 14 = 17,283,950.46 in
  // the last money column, which shows whether wide figures still fit.
  const wide = {
    title: 'Vendas e lucratividade', dateFrom: '2026-07-01', dateTo: '2026-07-31', dataScopeLabel: 'Este caixa',
    selectedFilters: [{ label: 'Funcionários', value: 'Rita Gonçalves' }, { label: 'Turnos', value: 'Todos' }, { label: 'Caixas', value: 'Todos' },{ label: 'Busca no resultado', value: 'pix' }, { label: 'Lista reduzida', value: '500 de 1.234 vendas. Os totais consideram o período inteiro.' }],
    summary: Array.from({ length: 17 }, (_, i) => ({ label: ['Vendas', 'Faturamento bruto', 'Custos adicionais dos produtos'][i % 3]!, value: i * 12345.67, type: (i ? 'money' : 'number') as 'money', hint: i === 4 ? 'Combos usam os componentes; não são somados novamente.' : undefined })),
    columns: ['Venda','Operador','Turno','Cliente','Pagamento / parcelas','Recebido','Troco','Bruto','Tipo do acréscimo','Acréscimo','Desconto','Total vendido','Custo de compra','Custos adicionais','Taxas','Impostos','Receita líquida','Lucro líquido','Data'].map((label, i) => ({ key: `k${i}`, label, type: [5,6,7,9,10,11,12,13,14,15,16,17].includes(i) ? 'money' as const : i === 18 ? 'date' as const : undefined })),
    rows: Array.from({ length: 80 }, (_, r) => Object.fromEntries(Array.from({ length: 19 }, (_, i) => [`k${i}`, i === 0 ? `V-2026-${r}` : i === 18 ? '2026-07-30T01:30:00.000Z' : i === 4 ? 'Cartão de crédito 3x + Dinheiro' : i === 3 ? '=Ana <b>"Souza"</b>' : i < 3 ? 'Rita Gonçalves' : i === 8 ? 'Frete / entrega' : (r > 40 ? 1234567.89 : 123.45) * (i - 3)]))),
  }
  // Six columns are the most that stay upright. They keep their keys, so the same rows serve and
  // the other values are ignored. "Vazia" has neither columns nor rows and prints the sentence for
  // an empty table.
  const narrow = { ...wide, title: 'Produtos mais vendidos', columns: [wide.columns[0]!, wide.columns[3]!, wide.columns[4]!, wide.columns[11]!, wide.columns[17]!, wide.columns[18]!], insights: [{ title: 'Melhor dia', text: 'Sábado vendeu 30 % mais do que a média.' }, { title: 'Margem', text: 'Caiu 2 pontos.' }], sections: [{ title: 'Formas de pagamento', description: 'Por valor recebido', columns: [wide.columns[4]!, wide.columns[11]!], rows: wide.rows.slice(0, 3) }, { title: 'Vazia', columns: [], rows: [] }] }
  const { HiddenWindow } = await import('../../../desktop/browser/hidden-window')
  const hidden = new HiddenBrowser(true)
  for (const [name, report] of Object.entries({ wide, narrow })) {
    const html = reportDocument({ report, company: 'Mercearia D’Ávila & Filhos', issuedAt: '31/07/2026, 18:02:11' })
    writeFileSync(`/tmp/E/out/${name}.html`, html)
    const window = new HiddenWindow({ area: { width: 1200, height: 850 }, show: false, scripts: false }, { rules: { schemes: new Map(), encodeJpeg: null as never }, printers: null as never }, hidden)
    await window.load({ file: `/tmp/E/out/${name}.html` })
    // The loaded page is printed twice: with wider margins and page numbers, then with narrow
    // margins and no footer.
    for (const [kind, margin, footer] of [['pdf', 0.35, 'Página {page} de {pages}'], ['paper', 0.17, undefined]] as const)
      writeFileSync(`/tmp/E/out/${name}-${kind}.pdf`, await window.pdf({ page: 'A4', margin, landscape: reportLandscape(report), footer }))
    writeFileSync(`/tmp/E/out/${name}.xlsx`, await reportWorkbook(report))
  }
  // Both reports share this browser, so it closes only after the last one.
  await hidden.close()
  expect(1).toBe(1)
})
