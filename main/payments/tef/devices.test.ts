/*
 * Runs the detection channel against a shop on an in-memory machine, first with a pin pad at both
 * sources and then with neither source giving a usable answer.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { MemoryPort } from '../../../desktop/memory/machine'
import { openShop, type Shop } from '../../../tests/shop'

let shop: Shop
const { platform } = process
beforeEach(async () => {
  shop = await openShop({ login: '1234' })
})
// The platform belongs to the whole process, so the real value returns after the test.
afterEach(() => {
  Object.defineProperty(process, 'platform', { value: platform })
  return shop.close()
})

test('pin pads are found at the ports and among the devices of Windows', async () => {
  shop.machine.ports.push(new MemoryPort('COM3', 'Gertec'), new MemoryPort('COM4', 'Toledo'))
  Object.defineProperty(process, 'platform', { value: 'win32' })
  shop.machine.answer = () => ({
    output: JSON.stringify({ name: 'Ingenico Lane/3000', manufacturer: 'Ingenico', pnpDeviceId: 'USB\\VID_0B00' }),
  })
  const { detection } = await shop.invoke('tef:detect', { persist: false })
  // The Lane/3000 leads although the serial ports were collected first, and the Toledo at COM4 is
  // left out because nothing in it matches a pin pad's name.
  expect(detection.devices).toMatchObject([
    { model: 'Lane/3000', transport: 'usb', pnpDeviceId: 'USB\\VID_0B00' },
    { name: 'Gertec', path: 'COM3', transport: 'serial' },
  ])
  expect(detection).toMatchObject({ detected: true, compatibleBridgeFound: false })
  expect(detection.guidance).toContain('O Pin Pad foi reconhecido pelo Windows.')

  shop.machine.serialInstalled = false
  // Text that is not JSON counts as no devices, not as an error.
  shop.machine.answer = () => ({ output: 'Acesso negado' })
  expect((await shop.invoke('tef:detect')).detection).toMatchObject({ detected: false, devices: [] })
})
