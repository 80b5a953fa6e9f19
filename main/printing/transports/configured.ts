import type { FiscalSettings } from '../../fiscal/settings'
import { sendRawToNetworkPrinter } from './network'
import type { RawSend } from './send'
import { sendRawToSerialPrinter } from './serial'

/** To the receipt printer in the network or on a cable, as the settings name it. */
export async function sendRawToConfiguredPrinter(bytes: Uint8Array, settings: FiscalSettings): Promise<RawSend> {
  const { printerTransport, printerNetworkHost, printerNetworkPort, printerSerialPort, printerSerialBaud } = settings
  const sent = (printerName: string): RawSend => ({ printerName, spoolJobId: null, acceptedByWindows: true })
  if (printerTransport === 'network') {
    await sendRawToNetworkPrinter(printerNetworkHost, printerNetworkPort, bytes)
    return sent(`${printerNetworkHost}:${printerNetworkPort}`)
  }
  await sendRawToSerialPrinter(printerSerialPort, printerSerialBaud, bytes)
  return sent(`${printerSerialPort} @ ${printerSerialBaud}`)
}
