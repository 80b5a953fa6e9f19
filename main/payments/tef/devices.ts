/*
 * Builds one list of pin pads from two sources, the serial ports and the device list of Windows.
 * Both deliver loose fields, which deviceOf tests against known names and turns into a record with
 * an identity; the map in tefDetectedDevices uses that identity to drop repeats. A source that
 * throws yields an empty list, so the other one still counts.
 */
import { type Fields, listOf, textOf } from '../../../common/fields'
import { parsed } from '../../../common/json'
import { decodeWindowsPrintOutput } from '../../../common/printing/windows-output'
import { powershell } from '../../../desktop/system/windows-programs'
import { state } from '../../frame/state'

export type TefDevice = {
  name: string
  manufacturer: string
  path: string
  pnpDeviceId: string
  vendorId: string
  productId: string
  transport: 'serial' | 'usb'
  model: string
}

/** How pin pads call themselves. Windows' own search below understands the same text. */
const names =
  'pin\\s*pad|lane\\s*/?\\s*3000|ingenico|verifone|gertec|pax|castles|newland|clover|payment terminal|terminal de pagamento'
/**
 * The names in the second group need "pos" after them: "Stone POS" matches, "Stone" alone does
 * not. "Positivo" alone does not either, since its own "Pos" stands at the front.
 */
const pinPad = new RegExp(`${names}|(?:positivo|stone|rede|cielo|pagbank).*pos`, 'i')
const lane3000 = /lane\s*\/?\s*3000/i

/** Pin pads at the serial ports and, on Windows, among all devices. A source that does not answer has none. */
export async function tefDetectedDevices(): Promise<TefDevice[]> {
  const found = new Map<string, TefDevice>()
  const collect = (transport: TefDevice['transport'], entries: readonly Fields[]) => {
    for (const entry of entries) {
      const device = deviceOf(transport, entry)
      if (device && !found.has(device.identity)) found.set(device.identity, device.record)
    }
  }
  // Serial ports go first because the first record of an identity stays: a pin pad that both
  // sources report under one id keeps its port in `path`.
  collect('serial', await serialPorts())
  collect('usb', await windowsDevices())
  // With one = Lane/3000 and other = Gertec the difference is 0 - 1 = -1, so the Lane/3000 goes
  // first; a tie falls to the name.
  return [...found.values()].sort(
    (one, other) =>
      Number(other.model === 'Lane/3000') - Number(one.model === 'Lane/3000') ||
      one.name.localeCompare(other.name, 'pt-BR'),
  )
}

function deviceOf(transport: TefDevice['transport'], entry: Fields) {
  const manufacturer = textOf(entry.manufacturer)
  const path = textOf(entry.path)
  const pnpDeviceId = textOf(entry.pnpDeviceId)
  const vendorId = textOf(entry.vendorId)
  const productId = textOf(entry.productId)
  // The first text that is not empty names the device: a port with nothing but the manufacturer
  // "Gertec" and the path "COM3" is called "Gertec".
  const name = [entry.name, entry.friendlyName, manufacturer, path]
    .map(text => textOf(text).replace(/[\r\n\t]+/g, ' '))
    .find(text => text)
  const words = [name, manufacturer, pnpDeviceId, vendorId, productId].filter(word => word).join(' ')
  if (!pinPad.test(words)) return null
  const record: TefDevice = {
    name: name || 'Pin Pad detectado',
    manufacturer: manufacturer.slice(0, 100),
    path: path.slice(0, 100),
    pnpDeviceId: pnpDeviceId.slice(0, 240),
    vendorId: vendorId.slice(0, 20),
    productId: productId.slice(0, 20),
    transport,
    model: lane3000.test(words) ? 'Lane/3000' : name || 'Pin Pad',
  }
  // Taken from the uncut values, so two long ids that differ after 240 characters stay two
  // devices.
  return { identity: (pnpDeviceId || path || words).toLowerCase(), record }
}

async function serialPorts(): Promise<Fields[]> {
  try {
    const ports = (await state.machine.serial()?.list()) ?? []
    return ports.map(port => ({ ...port, pnpDeviceId: port.pnpId }))
  } catch {
    return []
  }
}

/**
 * The names stand between single quotes in the PowerShell text, so a quote in them would end the
 * string early. -match ignores case, as the `i` flag does above.
 */
const windowsQuery = `$ErrorActionPreference = 'SilentlyContinue'
[Console]::OutputEncoding = [Text.Encoding]::UTF8
Get-CimInstance Win32_PnPEntity |
  Where-Object { (@($_.Name, $_.Manufacturer, $_.DeviceID, $_.Service) -join ' ') -match '${names}' } |
  Select-Object @{n='name';e={$_.Name}}, @{n='manufacturer';e={$_.Manufacturer}},
    @{n='pnpDeviceId';e={$_.DeviceID}}, @{n='service';e={$_.Service}} |
  ConvertTo-Json -Depth 3 -Compress`

async function windowsDevices(): Promise<Fields[]> {
  if (process.platform !== 'win32') return []
  try {
    const { output } = await state.machine.run(
      powershell(),
      ['-NoLogo', '-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', windowsQuery],
      { limitMs: 8000, limitBytes: 1024 * 1024 },
    )
    const devices = parsed(decodeWindowsPrintOutput(output))
    // One device comes without a list around it.
    return listOf(Array.isArray(devices) ? devices : [devices])
  } catch {
    return []
  }
}
