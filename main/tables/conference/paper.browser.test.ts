/*
 * Renders a sample bill in a real browser for three paper widths and checks two things: no text
 * reaches past the right edge, and the rows read back from the page give the expected plain text.
 * The shop and the real pages are set up once for the whole file and taken down at the end.
 * Without a browser the setup stops early and the cases are skipped.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../../desktop/browser/find'
import type { Window } from '../../../desktop/types'
import { withRealPages } from '../../../tests/real-pages'
import type { Shop } from '../../../tests/shop'
import { fiscalSettings } from '../../fiscal/settings'
import { setSettings } from '../../frame/settings'
import { extractStructuredEscPosRows, hardenThermalValueRows } from '../../printing/escpos/page'
import { structuredEscPosPlainText } from '../../printing/escpos/rows'
import { applyThermalPrintLayout } from '../../printing/layout/inject'
import { openDocument, settled } from '../../printing/page/window'
import { openSnackBar } from '../fixtures'
import { type Conference, conferenceHtml, conferencePrintLayoutR92 } from './page'

let shop: Shop
/**
 * Does nothing until the setup replaces it, so the teardown can call it even when no browser was
 * found.
 */
let end = () => {}
beforeAll(async () => {
  if (!findBrowser()) return
  shop = await openSnackBar()
  end = await withRealPages(shop)
})
afterAll(async () => {
  end()
  // The shop is undefined when the setup returned early, hence the question mark.
  await shop?.close()
})

/**
 * Opens the page, lets the callback look at it and destroys the window whether the look succeeds
 * or throws.
 */
async function inPage<Result>(html: string, look: (window: Window) => Promise<Result>): Promise<Result> {
  const window = await openDocument(html, { name: 'teste', width: 900, height: 900, wait: settled })
  try {
    // The await has to stay: a bare return would run the finally block and destroy the window
    // while the callback is still at work.
    return await look(window)
  } finally {
    window.destroy()
  }
}

/**
 * Long names and a long reference force the wrapping that the widths are tested for. The second
 * item has a fractional quantity and no time, which prints as "--:--".
 */
const bill: Conference = {
  reference: 'Mesa 12 da varanda de cima',
  notice: 'MESA / COMANDA • NÃO É DOCUMENTO FISCAL',
  meta: [
    ['Cliente', 'Ana Maria de Souza Cavalcanti'],
    ['Aberta em', '31/07/2026, 18:00:00'],
    ['Impresso em', '31/07/2026, 20:10:00'],
    ['Operador', 'Juliana'],
  ],
  title: 'ITENS DA COMANDA',
  items: [
    {
      name: 'Pizza quatro queijos com borda recheada • Grande',
      quantity: 2,
      unitPrice: 64.9,
      total: 129.8,
      time: '2026-07-31T21:05:00.000Z',
      paymentDetail: 'PAGO PARCIAL R$ 100,00 • FALTA R$ 29,80',
    },
    { name: 'Suco', quantity: 0.5, unitPrice: 9, total: 4.5, time: '' },
  ],
  partials: [{ payer: 'Léo', detail: 'Cartão de crédito • 20:10 • por Juliana', amount: 100 }],
  totals: [
    ['Subtotal', 'R$ 134,30'],
    ['Já pago', '- R$ 100,00'],
  ],
  grand: ['A CONFERIR', 'R$ 34,30'],
}

/** What stands further right than the paper reaches. */
const beyondEdge = `(() => {
  const edge = document.body.getBoundingClientRect().right + 1
  return [...document.querySelectorAll('b, span, strong, small')]
    .filter(node => node.getBoundingClientRect().right > edge)
    .map(node => node.textContent)
})()`

test.runIf(findBrowser()).each(['58', '80', 'a4'])(
  'the bill on %s: nothing cut off, and as text the same',
  async printer_width => {
    // Has to come before the layout is built, since the layout takes its width from the settings.
    setSettings({ printer_width })
    const html = applyThermalPrintLayout(conferenceHtml(bill, conferencePrintLayoutR92(fiscalSettings()).style))
    const [beyond, rows] = await inPage(html, async window => {
      await hardenThermalValueRows(window)
      // Measured only after the value rows are hardened, so the check sees the same page that the
      // rows are read from.
      return [await window.run(beyondEdge), await extractStructuredEscPosRows(window)] as const
    })
    expect(beyond).toEqual([])
    // The expected lines are the plain form of the page: accents are gone, "×" is "x" and "•" is
    // "-". The item stamped 21:05 UTC shows 18:05, the shop's own hour.
    const text = structuredEscPosPlainText(rows, { columns: 42 })
    for (const line of [
      /^CONFERENCIA +Mesa 12 da varanda de cima$/m,
      /^Cliente +Ana Maria de Souza Cavalcanti$/m,
      /^2 x R\$ 64,90 - Lancado as 18:05 +R\$ 129,80$/m,
      /^PAGO PARCIAL R\$ 100,00 - FALTA R\$ 29,80$/m,
      /^ +PAGAMENTOS JA RECEBIDOS\nLeo\n/m,
      /^A CONFERIR +R\$ 34,30$/m,
      /^ +Confira os itens antes do pagamento\.\n +QuorvoOnline/m,
    ])
      expect(text).toMatch(line)
  },
)
