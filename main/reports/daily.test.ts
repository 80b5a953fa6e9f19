/*
 * Checks how the print channels heed the printer settings and what the report of a day says, in a
 * shop opened anew for each test. The first test looks at what reached the pretended printer; the
 * second sells one cheese and compares the rows of the finished HTML, stripped of its tags by
 * read.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../tests/shop'
import { setSetting } from '../frame/settings'
import { sell } from '../returns/money/money-fixtures'
import { openTill, stockProduct } from '../sale/sale-fixtures'
import { dailyReportHtml } from './daily-paper'

let shop: Shop
beforeEach(async () => {
  // At 15:00 UTC the shop's clock shows 12, which the peak hour below relies on. The name holds an
  // ampersand and angle brackets to show that they get escaped.
  shop = await openTill({ at: '2026-03-31T15:00:00Z', login: ritaPin, settings: { company_name: 'Pão & <Cia>' } })
})
afterEach(() => shop.close())

/** Label and value of every row, and the lines between them, as one reads them. */
const read = (html: string) =>
  html
    .slice(html.indexOf('<body'))
    .replaceAll(/<br>|<\/span>/g, ' | ')
    .replaceAll(/<[^>]+>/g, '')
    .replaceAll('\u00a0', ' ')
    .split('\n')

test.each(['reports:print', 'purchase-list:print'] as const)(
  '%s asks which printer where the shop wants that, whatever sounds',
  async channel => {
    setSetting('notification_sound_enabled', '0')
    setSetting('printer_silent', '0')
    setSetting('printer_width', 'a4')
    shop.desktop.paper.printers.push({
      name: 'POS-80',
      displayName: 'POS-80',
      description: '',
      status: 0,
      isDefault: true,
    })
    await shop.invoke(channel, {})
    // The array has to match in length too, so exactly one print is expected.
    expect(shop.desktop.paper.printed).toMatchObject([{ options: { silent: false } }])
  },
)

test('a day on paper: what was charged on top stands apart, and an empty day says so', async () => {
  const pack = JSON.stringify([{ label: 'Embalagem', type: 'fixed', value: 2 }])
  const cheese = stockProduct({ name: 'Queijo <curado>', price: 100, cost: 30, extra_costs_json: pack })
  const freight = { surchargeMode: 'fixed', surchargeValue: 10, surchargeCategory: 'freight' }
  // The customer pays 100 + 10 for freight = 110. Less 2 for packaging that leaves 108 net, and
  // less the cost of 30 a profit of 78.
  await sell(shop, { items: [{ id: cheese, quantity: 1 }], ...freight }, 110)

  // The time behind the date is dropped: the report is for 31 March.
  expect(read(dailyReportHtml('2026-03-31T23:59'))).toEqual(
    expect.arrayContaining([
      '31/03/2026 | Pão &amp; &lt;Cia&gt; | Todos os caixas',
      'Acréscimos cobrados | + R$ 10,00',
      '↳ Frete / entrega | + R$ 10,00',
      'Custos adicionais | - R$ 2,00',
      'LUCRO LÍQUIDO | R$ 78,00',
      'Dinheiro | R$ 110,00',
      'PDV Windows / computador | 1 venda(s) • líquido R$ 108,00 | R$ 110,00',
      '1. Queijo &lt;curado&gt; | 1 un. | R$ 100,00',
      'Faixa com mais vendas | 12h (1)',
    ]),
  )
  expect(read(dailyReportHtml('2026-03-30'))).toEqual(
    expect.arrayContaining(['Sem vendas', 'Sem produtos', 'Faixa com mais vendas | —']),
  )
})
