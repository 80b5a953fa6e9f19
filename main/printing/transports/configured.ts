import type { PaperSettings } from '../settings'
import { sendRawToNetworkPrinter } from './network'
import type { RawSend } from './send'
import { sendRawToSerialPrinter } from './serial'

/** To the receipt printer in the network or on a cable, as the settings name it. */
export async function sendRawToConfiguredPrinter(bytes: Uint8Array, settings: PaperSettings): Promise<RawSend> {
  const { printerTransport, printerNetworkHost, printerNetworkPort, printerSerialPort, printerSerialBaud } = settings
  const sent = (printerName: string): RawSend => ({ printerName, spoolJobId: null, acceptedByWindows: true })
  switch (printerTransport) {
    case 'network':
      await sendRawToNetworkPrinter(printerNetworkHost, printerNetworkPort, bytes)
      return sent(`${printerNetworkHost}:${printerNetworkPort}`)
    case 'serial':
      await sendRawToSerialPrinter(printerSerialPort, printerSerialBaud, bytes)
      return sent(`${printerSerialPort} @ ${printerSerialBaud}`)
    case 'windows':
      throw new Error('Escolha a conexão da impressora: rede ou porta COM.')
  }
}
