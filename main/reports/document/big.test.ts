/*
 * Takes a report of 30,000 rows through every step to PDF and workbook and prints how long each
 * one takes. The HTML goes to a file, a hidden window loads that file and prints it, and the
 * workbook is made from the same report afterwards. No figure is held to a limit: the test fails
 * when a step throws or the five minutes run out.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { writeFileSync } from 'node:fs'
import { test } from 'vitest'
import { HiddenBrowser } from '../../../desktop/browser/hidden-browser'
import { reportDocument, reportLandscape } from './page'
import { reportWorkbook } from './workbook'
test('x', async () => {
  const report = {
    title: 'Vendas', dateFrom: '2026-07-01', dateTo: '2026-07-31',
    columns: ['Venda','Operador','Turno','Cliente','Pagamento','Total vendido','Lucro líquido','Data','Itens'].map((label, i) => ({ key: `k${i}`, label, type: [5,6].includes(i) ? 'money' as const : i === 7 ? 'date' as const : undefined })),
    rows: Array.from({ length: 30000 }, (_, r) => ({ k0: `V-2026-${r}`, k1: 'Rita Gonçalves', k2: 'Manhã', k3: 'Consumidor ' + r, k4: 'Cartão de crédito', k5: r * 1.37, k6: r * .31, k7: '2026-07-30T01:30:00.000Z', k8: 3 })),
  }
  const { HiddenWindow } = await import('../../../desktop/browser/hidden-window')
  const hidden = new HiddenBrowser(true)
  let t = performance.now()
  // Each call starts the clock anew, so writing the HTML file counts towards "load", not "html".
  const said = (what: string) => { console.log(what, Math.round(performance.now() - t)); t = performance.now() }
  const html = reportDocument({ report, company: 'M', issuedAt: '31/07/2026, 18:02:11' })
  said('html ' + html.length / 1e6)
  writeFileSync(`/tmp/E/out/big.html`, html)
  const window = new HiddenWindow({ area: { width: 1200, height: 850 }, show: false, scripts: false }, { rules: { schemes: new Map(), encodeJpeg: null as never }, printers: null as never }, hidden)
  await window.load({ file: `/tmp/E/out/big.html` })
  said('load')
  // The delays are in nanoseconds; dividing by 1e6 gives milliseconds. The reset after the PDF
  // keeps its worst stall out of the workbook's figure.
  const lag = monitorEventLoopDelay({ resolution: 5 }); lag.enable()
  const pdf = await window.pdf({ page: 'A4', margin: .35, landscape: reportLandscape(report), footer: 'Página {page} de {pages}' })
  said('pdf ' + pdf.length / 1e6 + ' worst ' + lag.max / 1e6); lag.reset()
  writeFileSync('/tmp/E/out/big.pdf', pdf)
  const x = await reportWorkbook(report)
  said('xlsx ' + x.length / 1e6 + ' worst ' + lag.max / 1e6)
  await hidden.close()
}, 300000)
