/*
 * Tests the scale from the till's side: settings go in, channels are called, and the pushes to the
 * screen show what happened. The ports live in memory, so a test can refuse an opening, delay it,
 * pull the cable or let a scale speak. Tests about waiting use a false clock and move it by hand,
 * just past the limit in question. Each test opens its own shop, and the scale is forgotten before
 * that shop is closed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ScaleStatus } from '../../../common/selling/scale'
import { MemoryPort } from '../../../desktop/memory/machine'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSettings } from '../../frame/settings'
import { sendRawToSerialPrinter } from '../../printing/transports/serial'
import { scaleConfig } from '../config'
import { forgetScale, startScaleSerial } from '../serial'
import { detectionCandidates } from './candidates'
import { detectionFailure } from './search-failure'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
// The scale goes first, while the shop it uses is still open. Real timers come back before
// closing, as a wait on the stopped clock would never end.
afterEach(async () => {
  forgetScale()
  vi.useRealTimers()
  await shop.close()
})

/**
 * The port is returned so that a test can change it later, for instance lift its refusal while the
 * service is running.
 */
const plug = (path: string, more: Partial<MemoryPort> = {}) => {
  const port = Object.assign(new MemoryPort(path), more)
  shop.machine.ports.push(port)
  return port
}
const configured = (more: object = {}) =>
  setSettings({
    scale_enabled: '1',
    scale_mode: 'serial',
    scale_serial_port: 'COM3',
    scale_serial_profile: 'auto',
    ...more,
  })
/**
 * Gives the newest push on a channel, so an expectation sees the present state and not an earlier
 * one.
 */
const last = (name: string) => shop.pushes.findLast(({ channel }) => channel === name)?.payload
const told = () => last('scale:status') as ScaleStatus
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
/**
 * Date is included because a search measures its time with Date.now() while its probes use timers;
 * both must move together. Only the named functions are replaced.
 */
const playTime = () =>
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })

test('stored settings always open a port', () => {
  setSettings({
    scale_serial_baud: '100',
    scale_serial_poll_ms: '9000',
    scale_stable_reads: '0',
    scale_serial_parity: 'EVEN',
  })
  setSettings({ scale_serial_command_hex: '05 0D', scale_serial_data_bits: '9', scale_stable_tolerance: 'x' })
  // Values out of range come back in different ways: 100 baud is raised to 300 and 9000 ms lowered
  // to 5000, while 0 reads give 3. What cannot be read, such as 'EVEN' or 'x', gives 'none' and
  // 0.002. The blank in '05 0D' is dropped.
  expect(scaleConfig()).toMatchObject({
    ...{
      baudRate: 300,
      pollMs: 5000,
      stableReads: 3,
      parity: 'none',
      commandHex: '050D',
      dataBits: 8,
      tolerance: 0.002,
    },
    ...{ enabled: false, profile: 'generic', integerDecimals: 3 },
  })
})

test('a weight reaches the till, silence is told, and a pulled cable mends itself', async () => {
  playTime()
  const port = plug('COM3')
  configured()
  await startScaleSerial()
  expect(told()).toMatchObject({ connected: true, lastReading: { status: 'waiting' } })
  port.says('ST,GS, 1.250kg\r\n')
  expect(last('scale:weight')).toMatchObject({ weight: 1.25, stable: true, port: 'COM3', autoAdd: true })
  // The cable is still in, so the connection stays; only the reading is marked as stale.
  await pass(2600)
  expect(told()).toMatchObject({ connected: true, lastReading: { status: 'stale', stale: true } })

  await port.close()
  expect(told()).toMatchObject({ connected: false, lastReading: { status: 'disconnected' } })
  // From here on nothing asks for a connection. The next two changes come from the service trying
  // again by itself within 4100 ms.
  port.refusal = 'Opening COM3: File not found'
  await pass(4100)
  expect(told().lastError).toMatch(/^A porta COM3 da balança não foi encontrada/)
  port.refusal = null
  await pass(4100)
  expect(told()).toMatchObject({ connected: true, lastError: '' })
})

test('a scale that is switched on after a failed test connects by itself', async () => {
  playTime()
  const port = plug('COM3', { refusal: 'Opening COM3: Access denied' })
  configured({ scale_serial_number: 'A1' })
  const request = { ...{ scale_serial_port: 'COM3', scale_enabled: '1' }, company_name: 'Outra' }
  await expect(shop.invoke('scale:test-config', request)).rejects.toThrow()
  // The port sent equals the stored one, so the identity survives, and the company's name is not a
  // connection setting. Both are checked after the rejection, because the settings are stored
  // before the port is tried.
  expect([getSetting('scale_serial_number'), getSetting('company_name')]).toEqual(['A1', 'Mercearia da Rita'])
  port.refusal = null
  await pass(4100)
  expect(told().connected).toBe(true)
  // Another port has another device behind it.
  await expect(shop.invoke('scale:test-config', { scale_serial_port: 'COM9' })).rejects.toThrow('COM9')
  // The identity is cleared although COM9 could not be opened. With A1 kept, the next start could
  // follow the old device back to its port.
  expect(getSetting('scale_serial_number')).toBe('')
})

test('a port that opens after its time is only closed again', async () => {
  playTime()
  const port = plug('COM3')
  let open = () => {}
  const slow = new Promise<void>(resolve => {
    open = resolve
  })
  // Opening waits until the test calls `open`, long after the service has given up.
  port.open = () =>
    slow.then(() => {
      port.isOpen = true
    })
  configured()
  const started = startScaleSerial()
  await pass(2600)
  expect(await started).toMatchObject({ connected: false, lastError: expect.stringMatching(/^A porta não respondeu/) })
  await shop.invoke('scale:disconnect')
  open()
  // One millisecond is enough to let the pending promises run. The port must not stay open, or it
  // would be held by nobody who could release it.
  await pass(1)
  expect(port.isOpen).toBe(false)
})

test('the scale is known again at another USB port, and the printer’s port is left alone', async () => {
  plug('COM7', { identity: { serialNumber: 'A1', vendorId: '0403' } })
  configured({ scale_serial_port: 'COM4', scale_serial_number: 'A1', scale_serial_vendor_id: '0403' })
  // COM4 is stored but not plugged in. The only device with number A1 and vendor 0403 is at COM7,
  // so that path is used and stored for the next start.
  expect(await startScaleSerial()).toMatchObject({ connected: true, port: 'COM7' })
  expect(getSetting('scale_serial_port')).toBe('COM7')
  // Written in small letters on purpose: the paths are compared without regard to case.
  setSettings({ printer_transport: 'serial', printer_serial_port: 'com7' })
  await expect(shop.invoke('scale:restart')).rejects.toThrow('configurada para a impressora')
  // The only port belongs to the printer, so nothing is left to search.
  await expect(shop.invoke('scale:detect', {})).rejects.toThrow(/^Nenhuma porta disponível/)
})

test('the scale rests while something is printed on its port', async () => {
  const port = plug('COM3')
  configured()
  await startScaleSerial()
  // Two receipts are sent at once to the port the scale holds. Both must be written, and the scale
  // must not take the port back between them.
  await Promise.all([1, 2].map(() => sendRawToSerialPrinter('com3'.toUpperCase(), 9600, Buffer.from('cupom'))))
  expect(port.written).toHaveLength(2)
  expect(port.isOpen).toBe(false)
  // Real time runs here, so the scale has two seconds to connect again by itself.
  await expect.poll(() => port.isOpen, { timeout: 2000 }).toBe(true)
})

test('a search finds the scale that answers, among other devices, and keeps how it speaks', async () => {
  playTime()
  plug('COM1', { refusal: 'Opening COM1: Access denied' })
  const printer = plug('COM2', { identity: { friendlyName: 'Printer on COM2' } })
  plug('COM5')
  const scale = plug('COM6', { identity: { serialNumber: 'B2' } })
  // The scale answers only to 05 and only with even parity. The first candidate has no parity and
  // fails everywhere, so the search has to reach the second one.
  scale.onWrite = bytes => {
    if (bytes[0] === 5 && scale.line?.parity === 'even') setTimeout(() => scale.says('\x0201250\x03'), 10)
  }
  const found = shop.invoke('scale:detect', { autoAdd: true })
  await pass(100)
  // The search holds the ports while it runs, so a second search and a restart are both turned
  // away.
  await expect(shop.invoke('scale:detect', {})).rejects.toThrow('já está em andamento')
  await expect(shop.invoke('scale:restart')).rejects.toThrow('cancele a detecção')
  // COM1 was refused at once as attempt 1, and COM2 is left out as a printer, so COM5 is attempt
  // 2.
  expect(told()).toMatchObject({ detecting: true, progress: { port: 'COM5', baudRate: 9600, attempt: 2 } })
  // COM5 and COM6 stay silent for 1200 ms each, then COM5 again with even parity; COM6 answers
  // twice in the fourth round of listening, after roughly four seconds.
  await pass(10_000)
  expect(await found).toMatchObject({
    detected: true,
    protocol: 'p05a',
    connected: true,
    port: 'COM6',
    detecting: false,
  })
  expect(scaleConfig()).toMatchObject({
    ...{ enabled: true, path: 'COM6', parity: 'even', readMode: 'polling', commandHex: '05', autoAdd: true },
    ...{ profile: 'auto', serialNumber: 'B2' },
  })
  // No line was ever set on the printer's port, so the search never tried to open it.
  expect(printer.line).toBeNull()
})

test('a cancelled search connects what was there before; in another company it changes nothing', async () => {
  playTime()
  plug('COM3')
  configured()
  // The rejection is caught right away, as it comes while the clock is being moved and before
  // anything awaits it.
  const cancelled = shop.invoke('scale:detect', {}).catch(error => error.message)
  await pass(300)
  await shop.invoke('scale:cancel-detect')
  await pass(10)
  expect(await cancelled).toBe('Detecção cancelada.')
  expect(told()).toMatchObject({ connected: true, port: 'COM3', detectionError: 'Detecção cancelada.' })

  // The second search is not cancelled by the user: the scale is forgotten while it runs, and the
  // settings then say there is none. The old search must end without connecting or storing
  // anything.
  const former = shop.invoke('scale:detect', {}).catch(error => error.message)
  await pass(300)
  forgetScale()
  setSettings({ scale_enabled: '0' })
  await pass(2000)
  expect(await former).toBe('Detecção cancelada.')
  expect(told()).toMatchObject({ enabled: false, connected: false, detecting: false })
})

test('a search tries what is likeliest first', () => {
  const line = { path: '', baudRate: 9600, dataBits: 8, parity: 'none', stopBits: 1 } as const
  const all = detectionCandidates(line, 'auto')
  const written = all.map(
    ({ baudRate, parity, stopBits, commandHex }) => `${baudRate} ${parity} ${stopBits} ${commandHex}`,
  )
  expect(written.slice(0, 5)).toEqual([
    '9600 none 1 05',
    '9600 even 1 05',
    '9600 none 2 05',
    '9600 none 2 0405',
    '2400 none 1 05',
  ])
  // Nine speeds with and without even parity are 18, and 9600 with two stop bits adds one for each
  // command.
  expect(all).toHaveLength(20)
  // The stored line is now proposed first, but it equals the first usual candidate and is not
  // added twice.
  expect(detectionCandidates({ ...line, path: 'COM3' }, 'auto')).toEqual(all)
  // This profile gets the stored line and 9600 with two stop bits, and none of the other speeds.
  expect(detectionCandidates({ ...line, path: 'COM3' }, 'urano_pop').map(({ stopBits }) => stopBits)).toEqual([1, 2])
})

test.each([
  [{ opened: true, bytes: 7, recognized: 1 }, 'A balança respondeu em COM3, mas'],
  [{ opened: true, bytes: 7 }, 'Há dados em COM3, mas'],
  [{}, 'Não foi possível abrir COM3.'],
  [{ opened: true }, 'Tempo de busca atingido. Nenhuma resposta da balança em COM3.'],
])('why a search found nothing: %j', (seen, text) => {
  // Each row adds only what differs from a port that never opened. The reason stays the same
  // throughout, since the message is chosen from the other fields. All rows run out of time, yet
  // only the silent port's message says so.
  const silent = { path: 'COM3', opened: false, bytes: 0, recognized: 0, reason: 'no-response' } as const
  expect(detectionFailure([{ ...silent, ...seen }], true)).toContain(text)
})
