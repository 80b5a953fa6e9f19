import { type Fields, textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import { printingSettings } from '../../../common/settings/chosen/printing'
import { isHostMasterSettingKey } from '../../../common/settings/table'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { getSetting, type SettingKey, setSettings, settingsMap } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertSaleLocalManage } from '../../sales-history/access'
import { publicSettings } from '../../settings/page-access'
import { printConfiguredThermalDocument } from '../pipeline/print'
import { printSaleReceipt } from '../queue/queue'
import { latestFiscalDocument } from '../queue/receipt'
import { receiptPreviewHtml } from '../receipt/preview'
import { receiptHtml } from '../receipt/receipt'
import { printerTestHtml } from '../receipt/test-page'
import type { PrintResult } from '../types'

export type PrinterTrial = {
  printerName?: string
  width?: string
  profile?: string
  contentWidthMm?: number
  leftOffsetMm?: number
  alignment?: string
  silent?: boolean
  copies?: number
  marginMm?: number
  fontScale?: number
  darkness?: string
  scalePercent?: number
  feedMm?: number
  fullWidth?: boolean
  trimBlank?: boolean
  compact?: boolean
}

/** The number within its limits; what is none counts as the usual one. */
function within(value: unknown, least: number, most: number, usual: number): number {
  const number = value === null || value === undefined ? usual : Number(value)
  return Math.min(most, Math.max(least, Number.isFinite(number) ? number : usual))
}

const oneOf = (value: unknown, usual: string, ...others: string[]) => others.find(other => other === value) ?? usual
const flag = (value: boolean) => (value ? '1' : '0')

/** A short page on the paper. What was tried stays set even when nothing came out: the next trial starts there. */
export async function testPrinter(trial: PrinterTrial = {}): Promise<PrintResult> {
  const { silent = true, fullWidth = false, trimBlank = true, compact = true } = trial
  const printerName = textOf(trial.printerName)
  const width = trial.width === undefined ? '80' : textOf(trial.width)
  setSettings({
    printer_name: printerName,
    ...(width && { printer_width: width }),
    printer_profile: textOf(trial.profile) || 'auto_safe',
    printer_content_width_mm: within(trial.contentWidthMm, 0, 100, 0),
    printer_left_offset_mm: within(trial.leftOffsetMm, -8, 8, 0),
    printer_alignment: oneOf(trial.alignment, 'center', 'left', 'right'),
    printer_silent: flag(silent),
    printer_copies: within(trial.copies, 1, 3, 1),
    printer_margin_mm: within(trial.marginMm, 0, 5, 1),
    printer_font_scale: within(trial.fontScale || 100, 80, 140, 100),
    printer_darkness: oneOf(trial.darkness, 'normal', 'strong', 'maximum'),
    printer_scale_percent: within(trial.scalePercent, 70, 100, 100),
    printer_feed_mm: within(trial.feedMm, 0, 20, 0),
    printer_full_width: flag(fullWidth),
    printer_trim_blank: flag(trimBlank),
    printer_compact_mode: flag(compact),
  })
  return printConfiguredThermalDocument(printerTestHtml(), {
    silent,
    copies: 1,
    printerName,
    rasterize: true,
    fastThermal: false,
  })
}

// Told apart by the id alone, the newest sale is the first one read; by its status, all of them would be sorted.
/** With goods on it: a debt's receipt shows nothing of how they will look. */
const latestSaleId = (): number | undefined =>
  statement<{ id: number }>(
    state.db,
    `SELECT id FROM sales WHERE +status = 'completed' AND COALESCE(sale_type, '') NOT IN ('credit_receipt', 'debt_payment')
     ORDER BY id DESC LIMIT 1`,
  ).get()?.id

/** The last real receipt: what a customer would get. */
export async function testPrinterWithSale(): Promise<PrintResult & { saleId: number; testOfActualSale: true }> {
  const saleId = latestSaleId()
  if (!saleId)
    throw new Error('Ainda não existe uma venda concluída para testar o cupom real. Use o teste de largura primeiro.')
  const result = await printSaleReceipt(saleId, getSetting('printer_silent') !== '0', 1)
  return { ...result, saleId, testOfActualSale: true }
}

export type ReceiptPreview = { html: string; saleId: number | null; sample: boolean }

/** The receipt as the given settings would print it: of one sale, or of the last one while somebody sets a printer up. */
export function previewReceipt({ settings, saleId }: { settings?: Fields; saleId?: number } = {}): ReceiptPreview {
  const overrides = isRecord(settings) ? settings : {}
  const id = saleId ? assertSaleLocalManage(saleId, 'imprimir a venda').sale.id : latestSaleId()
  if (!id) return { html: receiptPreviewHtml(overrides), saleId: null, sample: true }
  return { html: receiptHtml(id, latestFiscalDocument(id), overrides), saleId: id, sample: false }
}

/** An address from before there were several ways to reach a printer: read, never written. */
const isProfileKey = (key: string) => /^printer_(?!host$)/.test(key) || key === 'print_after_sale'
const profileKeys = new Set(Object.keys(printingSettings).filter(isProfileKey))

export function savePrinterProfile(values: Fields = {}) {
  const given = (key: SettingKey) => textOf(key in values ? values[key] : getSetting(key))
  const target = textOf(values.printer_text_compat_target)
  if (target && target !== getSetting('printer_text_compat_target').trim() && target !== given('printer_name'))
    throw new Error('Selecione pelo nome a impressora que receberá o modo de texto.')

  const transport = (textOf(values.printer_transport) || getSetting('printer_transport') || 'windows').toLowerCase()
  const changes = {
    ...values,
    // A driver has its own language; only a direct connection is spoken to in the printer's.
    ...(transport === 'windows' && {
      printer_command_mode: 'graphics',
      printer_raw_escpos_enabled: '0',
      printer_page_mode: 'driver',
    }),
  }
  const onTerminal = deviceRoleState().role === 'terminal'
  const stored = Object.entries(changes).filter(
    ([key]) => profileKeys.has(key) && !(onTerminal && isHostMasterSettingKey(key)),
  )
  state.db.transaction(() => setSettings(Object.fromEntries(stored))).immediate()
  return { ok: true as const, settings: publicSettings(settingsMap()), preview: receiptPreviewHtml() }
}
