/*
 * Checks how a printer is found, remembered and prepared, and when a page may go to it as plain
 * text. Before each test a new shop opens, its window's list of printers is wrapped to count the
 * questions, and the process passes for Windows. Tests that reopen the shop check what survives in
 * the settings alone, without the earlier list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { getSetting, setSetting } from '../../frame/settings'
import {
  cachedWindowsPrinter,
  listWindowsPrinters,
  refreshPrinterIdentity526,
  safePhysicalPrinterFallback,
} from './printers'
import { configuredWindowsPrinterTarget, useScopedText, warmReceiptPipeline541 } from './target'

/**
 * Kept because the tests overwrite the process's platform, and the real value must be back before
 * the next test.
 */
const platform = process.platform
let shop: Shop
let asked: number
beforeEach(async () => {
  shop = await openShop()
  asked = 0
  const list = shop.window.printers.bind(shop.window)
  shop.window.printers = () => {
    asked++
    return list()
  }
  // Redefined instead of assigned, as Node keeps this property read-only.
  Object.defineProperty(process, 'platform', { value: 'win32' })
})
afterEach(async () => {
  Object.defineProperty(process, 'platform', { value: platform })
  vi.restoreAllMocks()
  await shop.close()
})

const printer = (name: string, description = '', isDefault = false) => ({
  name,
  displayName: name,
  description,
  status: 0,
  isDefault,
})
/**
 * The system's default here, yet it makes no paper, so several tests expect it to be passed over.
 */
const pdf = printer('Microsoft Print to PDF', 'Microsoft Print To PDF | PORTPROMPT:', true)
const thermal = printer('Impressora Térmica', 'EPSON TM-T20X | USB001')
const office = printer('Escritório', 'HP LaserJet | WSD')
/**
 * Changes the array in place, so whoever already holds it sees the new printers.
 */
const has = (...printers: ReturnType<typeof printer>[]) => shop.desktop.paper.printers.splice(0, 9, ...printers)

test('the last list with printers stays known; a closed window and a silent Windows are told', async () => {
  has(pdf, thermal)
  await listWindowsPrinters(shop.window)
  has()
  // The empty answer is passed on as it is, but doesn't replace the remembered list. The next
  // lookup therefore still finds the printer, without regard to case or accent, while an empty
  // name finds nothing because the default is virtual.
  expect(await listWindowsPrinters(shop.window)).toEqual([])
  expect(cachedWindowsPrinter('impressora TERMICA')).toMatchObject(thermal)
  expect(cachedWindowsPrinter('')).toBeUndefined()

  await expect(listWindowsPrinters(null)).rejects.toThrow('A janela do PDV foi fechada')
  vi.useFakeTimers()
  shop.window.printers = () => new Promise(() => {})
  // The expectation is attached before the clock moves, so the rejection never goes unhandled. The
  // limit is 4000 + 7500 = 11,500 ms, just under the 12,000 that pass.
  const late = expect(listWindowsPrinters(shop.window)).rejects.toThrow('O Windows demorou para responder')
  await vi.advanceTimersByTimeAsync(12_000)
  await late
  vi.useRealTimers()
})

// The refused printer and virtual ones are dropped first. Of the rest the default wins; without a
// default, a single one is taken and two give none. In the last row nothing is left.
test.each([
  ['the only one on paper', [pdf, thermal], 'Balcão', 'Impressora Térmica'],
  ['none of two that nobody preferred', [pdf, thermal, office], 'Balcão', undefined],
  ['the default one', [thermal, { ...office, isDefault: true }], 'Balcão', 'Escritório'],
  ['never the one that refused', [pdf, thermal], 'impressora termica', undefined],
])('a refused receipt moves to %s', (_, list, refused, name) => {
  const entries = list.map(entry => ({ ...entry, enumeratedBy: 'windows' }))
  expect(safePhysicalPrinterFallback(entries, refused)?.name).toBe(name)
})

test('a printer is looked for once and remembered over the next start; a new driver counts at once', async () => {
  has(pdf, printer('Cupom', 'Generic / Text Only | USB001'))
  // Nothing is cached or remembered yet, so this call waits for the system's list and then saves
  // the driver's identity under the printer's name.
  expect(await configuredWindowsPrinterTarget(' Cupom ', '')).toMatchObject({ name: 'Cupom', genericText: true })
  expect([asked, getSetting('printer_driver_identity')]).toEqual([1, 'Cupom | Generic / Text Only | USB001'])

  await shop.close()
  const settings = {
    printer_driver_identity_for: 'Cupom',
    printer_driver_identity: 'Cupom | Generic / Text Only | USB001',
  }
  shop = await openShop({ settings })
  has(thermal, printer('Cupom', 'EPSON TM-T20X | USB001'))
  const list = shop.window.printers.bind(shop.window)
  let answer = () => {}
  // Holds the list back until answer is called, to show that a remembered printer is resolved
  // while Windows is still silent.
  shop.window.printers = () => new Promise(resolve => (answer = () => resolve(list())))
  expect(await configuredWindowsPrinterTarget('Cupom', '')).toMatchObject({ genericText: true })
  answer()
  // Joins the question already under way, so the new list is cached before the next lookup.
  await refreshPrinterIdentity526()
  expect(await configuredWindowsPrinterTarget('Cupom', '')).toMatchObject({ genericText: false, epson: true })
  expect(getSetting('printer_driver_identity')).toBe('Cupom | EPSON TM-T20X | USB001')
})

test('without a chosen printer: the one on paper, whatever the system’s default is; a failed list costs no receipt', async () => {
  has(pdf, thermal)
  // With no name the default is tried first, but it is virtual. The only other printer is then
  // taken.
  expect(await configuredWindowsPrinterTarget('', '')).toMatchObject({ name: 'Impressora Térmica', epson: true })
  await shop.close()

  shop = await openShop()
  shop.window.printers = () => Promise.reject(new Error('RPC'))
  // The failed list counts as an empty one. A chosen name is still used, and its driver is judged
  // by that name alone; without a name the target stays nameless.
  expect(await configuredWindowsPrinterTarget('POS-80', '')).toMatchObject({ name: 'POS-80', escPosThermal: true })
  expect(await configuredWindowsPrinterTarget('', '')).toMatchObject({ name: '', directConfiguredTarget: true })
})

test('off Windows nobody waits for a list, and nothing is made ready', async () => {
  Object.defineProperty(process, 'platform', { value: 'linux' })
  // The program's own first look may have come while this computer still passed for Windows.
  asked = 0
  has(thermal)
  expect(await configuredWindowsPrinterTarget('Cupom', '')).toMatchObject({ name: 'Cupom' })
  warmReceiptPipeline541()
  await new Promise(setImmediate)
  expect([asked, shop.machine.calls]).toEqual([0, []])
})

test('the question for the register makes the printer ready once, for paper that it prints on', async () => {
  // The clock is set by hand, starting far beyond any real reading, so that an earlier preparation
  // can't fall within the minute's rest.
  const now = vi.spyOn(performance, 'now')
  const asksAt = async (ms: number) => {
    now.mockReturnValue(ms)
    await shop.invoke('cash:status')
    await new Promise(setImmediate)
    return asked
  }
  shop.login('1234')
  setSetting('printer_transport', 'network')
  // The network setting stops the work, but this attempt still starts the minute. That is why 30
  // seconds later nothing is asked although Windows is now chosen, and at 70 seconds it is.
  expect(await asksAt(1e9)).toBe(0)
  setSetting('printer_transport', 'windows')
  expect(await asksAt(1e9 + 30_000)).toBe(0)
  expect(await asksAt(1e9 + 70_000)).toBe(1)
  // The helper starts on its own after the list is asked for, so the test waits for it.
  await vi.waitFor(() => expect(shop.machine.children).toHaveLength(1))
})

/**
 * Class words are compared whole, so fiscal-title doesn't make this a fiscal page.
 */
const sale = '<body><section class="receipt non-fiscal"><div class="fiscal-title">x</div></section></body>'
const onText = {
  transport: 'windows' as const,
  target: 'POS-80 ',
  destination: 'POS-80',
  identity: 'Generic | USB001',
  profile: 'auto_safe',
  isSheet: false,
  html: sale,
}
// Each row changes the accepted receipt above. The report has the word non-fiscal in its text and
// not in a class, so it doesn't qualify; the test page qualifies by an attribute of its body.
test.each([
  ['a receipt', {}, true],
  ['the test page', { html: '<body class="x" data-thermal-printer-test="1">' }, true],
  ['a page with a code to scan', { html: `${sale}<div class='a fiscal-qr'></div>` }, false],
  ['a report', { html: '<body><section>non-fiscal</section>' }, false],
  ['another printer', { destination: 'POS-58' }, false],
  ['no printer chosen for text', { target: ' ', destination: '' }, false],
  ['a sheet', { isSheet: true }, false],
  ['a printer that takes no text', { identity: 'CIS P.M.F. | USB001' }, false],
  ['its profile', { profile: 'engworks_pmf_80' }, false],
  ['the network', { transport: 'network' as const }, false],
])('as plain text to the printer chosen for it: %s', (_, page, goes) => {
  expect(useScopedText({ ...onText, ...page })).toBe(goes)
})
