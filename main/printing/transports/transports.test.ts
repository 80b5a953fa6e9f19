import { afterEach, expect, test, vi } from 'vitest'
import { decodeWindowsPrintOutput } from '../../../common/printing/windows-output'
import { type NetworkPrinter, startNetworkPrinter } from '../../../tests/printer'
import { openShop, type Shop } from '../../../tests/shop'
import { sendRawToNetworkPrinter } from './network'
import { sendRawToSerialPrinter } from './serial'

let shop: Shop | undefined
let printer: NetworkPrinter | undefined
afterEach(async () => {
  await printer?.switchOff()
  await shop?.close()
  printer = shop = undefined
})

const bytes = Buffer.from('cupom')

test('a network printer has a job once it let go of the line', async () => {
  printer = await startNetworkPrinter()
  printer.delayMs = 30
  await sendRawToNetworkPrinter(' 127.0.0.1 ', printer.port, bytes)
  expect(printer.jobs).toEqual([bytes])
  await printer.switchOff()
  await expect(sendRawToNetworkPrinter('127.0.0.1', printer.port, bytes)).rejects.toThrow(
    /^Não foi possível enviar à impressora 127\.0\.0\.1:\d+: ela está desligada/,
  )
})

test.each(['', '10.0.0.5:9100', 'a b', '-f;rm', 'caixa/1'])('"%s" is no printer’s address', async host => {
  await expect(sendRawToNetworkPrinter(host, 9100, bytes)).rejects.toThrow('Informe o IP ou nome de rede válido')
})

test('a serial port takes one receipt at a time, and is tried twice', async () => {
  shop = await openShop()
  const log: string[] = []
  let failures = 1
  const create = vi.fn(({ path, baudRate }: { path: string; baudRate: number }) => ({
    path,
    isOpen: true,
    on() {},
    async open() {
      if (failures-- > 0) throw new Error('Access is denied')
      log.push(`open ${baudRate}`)
    },
    async write(sent: Uint8Array) {
      await new Promise(resolve => setTimeout(resolve, 5))
      log.push(Buffer.from(sent).toString())
    },
    async close() {
      log.push('close')
    },
  }))
  shop.machine.serial = () => ({ create, list: async () => [] }) as never
  await Promise.all([
    sendRawToSerialPrinter('COM3', 4800, Buffer.from('a')),
    sendRawToSerialPrinter('com3 ', 19_200, Buffer.from('b')),
  ])
  expect(log.filter(entry => entry !== 'close')).toEqual(['open 9600', 'a', 'open 19200', 'b'])
  failures = 2
  await expect(sendRawToSerialPrinter('COM3', 9600, bytes)).rejects.toThrow('A porta COM3 da impressora está ocupada')
})

test('what PowerShell says is read in either encoding', () => {
  expect(decodeWindowsPrintOutput(Buffer.from('\uFEFFImpressão', 'utf16le'))).toBe('Impressão')
  expect(decodeWindowsPrintOutput(Buffer.from('Impressão\0\r\n'))).toBe('Impressão')
})
