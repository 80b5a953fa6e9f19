import { existsSync, readFileSync } from 'node:fs'
import { type AddressInfo, createServer } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'

const shares = vi.hoisted(() => ({ written: [] as { path: string; bytes: unknown }[], refuse: false }))
vi.mock('node:fs/promises', async original => {
  const files = await original<typeof import('node:fs/promises')>()
  return {
    ...files,
    writeFile: (path: string, bytes: Uint8Array) => {
      if (!path.startsWith('\\\\')) return files.writeFile(path, bytes)
      if (shares.refuse) return Promise.reject(new Error('O caminho de rede não foi encontrado.'))
      shares.written.push({ path, bytes: [...bytes] })
      return Promise.resolve()
    },
  }
})

const { platform } = process
let shop: Shop
let spooled: { printer: string; bytes: number[] }[]
beforeEach(async () => {
  Object.defineProperty(process, 'platform', { value: 'win32' })
  Object.assign(shares, { written: [], refuse: false })
  spooled = []
  shop = await openShop({ login: julianaPin, settings: { printer_name: 'Epson', drawer_pulse_pin: '1' } })
  shop.machine.answer = ({ args, env }) => {
    expect(existsSync(args.at(-1)!)).toBe(true)
    spooled.push({ printer: env.QUORVO_RAW_PRINTER!, bytes: [...readFileSync(env.QUORVO_RAW_FILE!)] })
    return { output: 'JOB_ID=7\r\n' }
  }
})
afterEach(async () => {
  Object.defineProperty(process, 'platform', { value: platform })
  await shop.close()
})

const pulse = [27, 112, 1, 50, 250]

test('the pulse reaches a network printer', async () => {
  const received: number[] = []
  const printer = createServer(socket => socket.on('data', bytes => received.push(...bytes)))
  await new Promise<void>(ready => printer.listen(0, '127.0.0.1', ready))
  const { port } = printer.address() as AddressInfo
  const opened = await shop.invoke('hardware:drawer', { method: 'network', host: '127.0.0.1', port, pulsePin: 0 })
  expect(opened).toEqual({ ok: true, method: 'network' })
  expect(received).toEqual([27, 112, 0, 50, 250])
  printer.close()
})

test('a name is never more than a name', async () => {
  const name = 'Caixa" & calc & "'
  expect(await shop.invoke('hardware:drawer', { share: name })).toMatchObject({ method: 'windows_spooler_raw' })
  expect(spooled).toEqual([{ printer: name, bytes: pulse }])
  expect(shop.machine.calls[0]!.args.join(' ')).not.toContain('calc')

  for (const share of ['\\\\.\\C:', '\\\\?\\C:\\notas.db', '\\\\PC\\C$\\notas.db', '\\\\PC\\caixa\\..\\x'])
    await expect(shop.invoke('hardware:drawer', { share, printerName: share })).rejects.toThrow('compartilhamento')
  expect(shares.written).toEqual([])
})

test('a share gets the bytes; the receipt printer stands in when it cannot be reached', async () => {
  const share = '\\\\BALCAO\\Epson'
  expect(await shop.invoke('hardware:drawer', { share })).toMatchObject({ method: 'windows_share', printerName: share })
  expect(shares.written).toEqual([{ path: share, bytes: pulse }])

  shares.refuse = true
  expect(await shop.invoke('hardware:drawer', { share })).toMatchObject({
    method: 'windows_spooler_raw_fallback',
    printerName: 'Epson',
  })
  await expect(shop.invoke('hardware:drawer', { share, printerName: share })).rejects.toThrow('O caminho de rede')
})
