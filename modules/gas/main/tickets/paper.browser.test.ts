/*
 * Lays out the route sheet and the receipt of one order in a real browser at both paper widths,
 * and checks that nothing is cut off and that the address is printed larger than the amount rows.
 * One round, with a long customer name and ten cylinders, is made once and shared by both widths.
 * Without a browser the setup stops early and the tests are skipped.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../../../desktop/browser/find'
import { setSetting } from '../../../../main/frame/settings'
import { hardenThermalValueRows } from '../../../../main/printing/escpos/page'
import { applyThermalPrintLayout } from '../../../../main/printing/layout/inject'
import { openDocument, settled } from '../../../../main/printing/page/window'
import { cutOff, withRealPages } from '../../../../tests/real-pages'
import { type Depot, home, openDepot } from '../delivery-fixtures'
import type { DeliveryRouteDetail } from '../records'
import { routeHtml } from './route-sheet'
import { receiptHtml } from './ticket'

let depot: Depot
/**
 * Does nothing until the real pages are set up, because afterAll calls it even where no browser
 * was found.
 */
let end = () => {}
let round: DeliveryRouteDetail
beforeAll(async () => {
  if (!findBrowser()) return
  depot = await openDepot()
  end = await withRealPages(depot.shop)
  const customer = { ...home, name: 'Maria Aparecida dos Santos Oliveira' }
  const goods = [{ productId: depot.gas, quantity: 10 }]
  round = await depot.leave(await depot.order(goods, { customer, changeFor: 5000 }))
})
afterAll(async () => {
  end()
  await depot?.shop.close()
})

test.runIf(findBrowser()).each(['58', '80'])('on %s mm the driver reads every word, the street best', async width => {
  setSetting('printer_width', width)
  for (const html of [routeHtml(round), receiptHtml(round.orders[0]!)]) {
    const paper = { name: 'entrega', width: 900, height: 600, wait: settled }
    const window = await openDocument(applyThermalPrintLayout(html), paper)
    await hardenThermalValueRows(window)
    const size = (of: string) =>
      window.run<number>(`parseFloat(getComputedStyle(document.querySelector('${of}')).fontSize)`)
    expect(await cutOff(window)).toEqual([])
    // A line that ends in a digit or kg and a colon, such as 13 kg:, stands without the value that
    // belongs beside it.
    expect(await window.run<string>('document.body.innerText')).not.toMatch(/(\d|kg): *$/m)
    expect(await size('.address')).toBeGreaterThan(await size('.collect > .row'))
    window.destroy()
  }
})
