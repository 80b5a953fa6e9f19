import { writeFile } from 'node:fs/promises'
import { getSetting, type SettingKey } from '../frame/settings'
import { sendBytes } from '../printing/transports/network'
import { sendRawToWindowsPrinter } from '../printing/transports/windows-raw'

export type DrawerOptions = {
  enabled?: boolean | string
  method?: string
  host?: string
  port?: number | string
  share?: string
  printerName?: string
  pulsePin?: number | string
}
export type DrawerOpened = { ok: true; method: string; printerName?: string }

/** The settings, with the values of a form that is tried before it is saved. */
function cashDrawerConfig(given: DrawerOptions = {}) {
  const value = (field: keyof DrawerOptions, key: SettingKey): string => {
    const sent = given?.[field]
    return String(sent === undefined || sent === null || sent === '' ? getSetting(key) : sent).trim()
  }
  const port = Number(value('port', 'drawer_port'))
  return {
    enabled: ['1', 'true'].includes(value('enabled', 'drawer_enabled')),
    method: value('method', 'drawer_method'),
    host: value('host', 'drawer_host'),
    port: Number.isInteger(port) && port > 0 && port <= 65_535 ? port : 9100,
    share: value('share', 'drawer_share'),
    printerName: value('printerName', 'printer_name'),
    pulsePin: Number(value('pulsePin', 'drawer_pulse_pin')) === 1 ? 1 : 0,
  }
}

/** ESC p: the drawer hangs on the receipt printer, which opens it for 100 ms. */
const pulse = (pin: number) => Uint8Array.of(0x1b, 0x70, pin, 50, 250)

export async function openCashDrawer(options: DrawerOptions = {}): Promise<DrawerOpened> {
  const drawer = cashDrawerConfig(options)
  const bytes = pulse(drawer.pulsePin)
  if (drawer.method === 'network') {
    if (!drawer.host) throw new Error('Informe o IP da impressora/gaveta.')
    await sendBytes(drawer.host, drawer.port, bytes, { idleMs: 5000, late: 'Tempo esgotado ao abrir a gaveta.' })
    return { ok: true, method: 'network' }
  }
  if (drawer.method !== 'windows_share' || process.platform !== 'win32')
    throw new Error('Configure impressora de rede ou compartilhada no Windows.')

  const target = drawer.share || drawer.printerName
  if (!target) throw new Error('Escolha a impressora térmica do caixa antes de testar a gaveta.')
  if (!target.startsWith('\\\\')) {
    await sendRawToWindowsPrinter(target, bytes)
    return { ok: true, method: 'windows_spooler_raw', printerName: target }
  }
  try {
    await sendToShare(target, bytes)
    return { ok: true, method: 'windows_share', printerName: target }
  } catch (error) {
    const { printerName } = drawer
    if (!printerName || printerName === target) throw error
    await sendRawToWindowsPrinter(printerName, bytes)
    return { ok: true, method: 'windows_spooler_raw_fallback', printerName }
  }
}

/** After a sale that was paid with cash, where the shop wants that. The sale stands whatever the drawer does. */
export function openDrawerAfterCashSale(): void {
  if (!cashDrawerConfig().enabled || getSetting('drawer_auto_cash') !== '1') return
  openCashDrawer().catch(error => console.error('Gaveta após a venda:', error))
}

/** A computer and its share, nothing behind them: any other path would overwrite somebody's file. */
const printerShare = /^\\\\[^\\/:*?"<>|.][^\\/:*?"<>|]*\\[^\\/:*?"<>|]+$/

async function sendToShare(share: string, bytes: Uint8Array): Promise<void> {
  if (!printerShare.test(share))
    throw new Error('Informe o compartilhamento da impressora como \\\\computador\\impressora.')
  await writeFile(share, bytes)
}
