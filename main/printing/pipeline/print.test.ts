/*
 * Checks which printer gets the paper, how often, and what the settings say afterwards, on a
 * desktop that lives in memory. Each test calls `till` to open a shop with the printers it needs,
 * and `afterEach` closes it. All jobs pass `rasterize: false`, which leads them past capture and
 * the native helper to the driver route.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { MemoryWindow } from '../../../desktop/memory/window'
import { openShop, type Shop } from '../../../tests/shop'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { forgetPrinters } from '../windows/printers'
import { printConfiguredThermalDocument } from './print'

let shop: Shop
afterEach(async () => {
  // The spies sit on the prototype that all memory windows share, so one left behind would reach
  // into the next test.
  vi.restoreAllMocks()
  vi.useRealTimers()
  await shop.close()
})

/** A till whose own printer is called "Balcão". */
async function till(installed: string[], settings = {}) {
  forgetPrinters()
  // The test's own settings come last and can replace "Balcão", as the test of the roll width
  // does.
  shop = await openShop({ settings: { printer_name: 'Balcão', ...settings } })
  const entry = { description: '', status: 0, isDefault: false }
  shop.desktop.paper.printers.push(...installed.map(name => ({ ...entry, name, displayName: name })))
}
/**
 * Holds one entry for each copy, in the order of printing.
 */
const printedOn = () => shop.desktop.paper.printed.map(({ options }) => options.printer)
const page = '<p>Cupom</p>'

// "Balcão" isn't installed and the PDF printer doesn't count as a choice, which leaves POS-80. The
// 5 copies are cut to 3.
test('a refused receipt moves to the only other printer, its copies follow, and the till stays there', async () => {
  await till(['Microsoft Print to PDF', 'POS-80'])
  const result = await printConfiguredThermalDocument(page, { rasterize: false, copies: 5 })
  expect(result).toMatchObject({ printerName: 'POS-80', copies: 3, warning: expect.stringContaining('atualizou') })
  expect(printedOn()).toEqual(['POS-80', 'POS-80', 'POS-80'])
  expect(getSetting('printer_name')).toBe('POS-80')
})

test('a job for another printer leaves the till’s alone, whatever that one hangs on', async () => {
  await till(['Cozinha', 'POS-80'], { printer_transport: 'network' })
  const kitchen = { transport: 'windows', rasterize: false } as const
  await printConfiguredThermalDocument(page, { ...kitchen, printerName: 'Cozinha' })
  // With two printers installed there is no single replacement for "Bar", so nothing more may be
  // printed, and the rejection is of no interest here.
  await printConfiguredThermalDocument(page, { ...kitchen, printerName: 'Bar' }).catch(() => {})
  expect(printedOn()).toEqual(['Cozinha'])
  // Takes "Cozinha" away. Its job may now move to POS-80, but the till's own printer name must
  // stay as it was.
  shop.desktop.paper.printers.shift()
  await printConfiguredThermalDocument(page, { ...kitchen, printerName: 'Cozinha' })
  expect([printedOn().at(-1), getSetting('printer_name')]).toEqual(['POS-80', 'Balcão'])
})

test('a company that was left meanwhile keeps its settings, and its paper comes out', async () => {
  await till(['POS-80'])
  const { db } = shop
  // Only the first attempt fails, and the shop's database is gone by then. The next call runs the
  // real `print` again.
  vi.spyOn(MemoryWindow.prototype, 'print').mockImplementationOnce(async () => {
    state.useDatabase(null)
    throw new Error('Sem papel.')
  })
  await printConfiguredThermalDocument(page, { rasterize: false })
  // The database has to be back before `getSetting` can read what that company kept.
  state.useDatabase(db)
  expect([printedOn(), getSetting('printer_name')]).toEqual([['POS-80'], 'Balcão'])
})

test('paper that may be out is not sent again; a person at the dialog has all the time', async () => {
  await till(['Balcão', 'POS-80'])
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // A print that never settles stands for a driver that doesn't answer, so only a time limit can
  // end the job.
  const print = vi.spyOn(MemoryWindow.prototype, 'print').mockReturnValue(new Promise(() => {}))
  const ended = vi.fn()
  const send = async (silent: boolean) => {
    // Forgets the calls of the round before but keeps the hanging print, so the last count covers
    // the silent round alone.
    print.mockClear()
    printConfiguredThermalDocument(page, { rasterize: false, copies: 2, silent }).catch(ended)
    await vi.waitFor(() => expect(print).toHaveBeenCalled())
    await vi.advanceTimersByTimeAsync(25_000)
  }
  await send(false)
  expect(ended).not.toHaveBeenCalled()
  await send(true)
  await vi.waitFor(() => expect(ended).toHaveBeenCalled())
  expect(ended.mock.calls).toEqual([[expect.objectContaining({ code: 'PRINT_DRIVER_TIMEOUT' })]])
  // One call, although a second copy was due and POS-80 was free: after a timeout neither is
  // tried.
  expect(print).toHaveBeenCalledTimes(1)
})

// The name POS-58 beats the stored width of 80, and `paperWidthMm` beats the name because
// `prepareJob` marks it as explicit.
test('a printer’s name tells its roll, unless the caller does', async () => {
  await till(['POS-58'], { printer_name: 'POS-58', printer_width: '80' })
  const modes = [{}, { paperWidthMm: 80 }].map(async paper => {
    const { paperMode } = await printConfiguredThermalDocument(page, { rasterize: false, ...paper })
    return paperMode
  })
  expect(await Promise.all(modes)).toEqual(['58', '80'])
})
