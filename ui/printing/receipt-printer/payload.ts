/*
 * Turns the form's draft, in which keys may be missing or empty, into the complete set of receipt
 * printer settings. Plain texts fall back on a table of usual values, switches become '1' or '0',
 * and the keys that depend on others are worked out one by one with the help of the rules. The
 * trial for a test print is then derived from that same complete set, so a test and a save cannot
 * differ in their defaults.
 */
import type { SettingKey } from '../../../common/settings/table'
import { allowedValue, isSwitchedOn } from '../../../common/settings/values'
import type { PrinterTrial } from '../../../main/printing/operations/setup'
import type { SettingValues } from '../../settings/form/draft'
import { commandMode, usualContentWidth } from './rules'

/** What holds where a company has never chosen; each key of a receipt printer but for those below. */
const usual = {
  printer_text_compat_target: '',
  printer_name: '',
  printer_width: '80',
  printer_profile: 'auto_safe',
  printer_transport: 'windows',
  printer_serial_port: '',
  printer_serial_baud: '9600',
  printer_columns_58: '32',
  printer_columns_80: '42',
  printer_feed_lines: '1',
  printer_left_offset_mm: '0',
  printer_alignment: 'center',
  printer_copies: '1',
  printer_margin_mm: '1',
  printer_font_scale: '100',
  printer_darkness: 'normal',
  printer_scale_percent: '100',
  printer_feed_mm: '0',
  printer_receipt_template: 'professional',
  printer_item_separator: 'dotted',
  printer_receipt_header: '',
} satisfies SettingValues

/**
 * Kept apart from the texts because a switch has to arrive as '1' or '0', whatever the draft holds
 * for it.
 */
const switches = [
  'print_after_sale',
  'printer_cut_paper',
  'printer_silent',
  'printer_full_width',
  'printer_trim_blank',
  'printer_compact_mode',
  'printer_show_customer',
  'printer_show_operator',
  'printer_show_tax',
  'printer_show_sku',
] as const satisfies readonly SettingKey[]

/**
 * An empty message counts as none and gives the stock sentence.
 */
export const usualFooter = (values: SettingValues): string =>
  values.tenant_receipt_message || 'Obrigado pela preferência!'

/** An address is often copied with its port, or with blanks around it. */
function address(values: SettingValues) {
  // Trimmed before the match, since a blank after the port would keep the pattern from reaching
  // the end of the text.
  const typed = (values.printer_network_host ?? '').trim()
  const [, host = typed, port = values.printer_network_port ?? ''] = /^([^:]+):(\d+)$/.exec(typed) ?? []
  return { printer_network_host: host, printer_network_port: allowedValue('printer_network_port', port) }
}

/** The receipt printer's settings as a save, a test and the preview send them. */
export function printerSettingsPayload(values: SettingValues): SettingValues {
  // An empty text is replaced like a missing one, so clearing the paper width sends '80'. Keys
  // whose usual value is itself empty may be sent empty.
  const texts = Object.entries(usual).map(([key, otherwise]) => [key, values[key as keyof typeof usual] || otherwise])
  // The key goes along with the value because a missing switch has its own default: in the test a
  // missing print_after_sale becomes '1', while an emptied printer_cut_paper becomes '0'.
  const flags = switches.map(key => [key, isSwitchedOn(key, values[key]) ? '1' : '0'])
  return {
    ...Object.fromEntries([...texts, ...flags]),
    ...address(values),
    printer_command_mode: commandMode(values),
    printer_raw_escpos_enabled: (values.printer_command_mode || 'graphics') === 'graphics' ? '0' : '1',
    printer_page_mode: values.printer_page_mode === 'driver' ? 'driver' : 'exact',
    printer_content_width_mm: values.printer_content_width_mm || usualContentWidth(values.printer_width || '80'),
    // Left empty, it follows the company's message.
    printer_receipt_footer: values.printer_receipt_footer ?? '',
    printer_show_logo: '0',
  }
}

/**
 * Reads from the completed payload and not from the draft, which is what makes the non-null
 * assertions below hold: the payload fills in each key that is read here.
 */
export function printerTrial(values: SettingValues): Required<PrinterTrial> {
  const sent = printerSettingsPayload(values)
  // A text that is no number becomes 0, so NaN does not reach the trial.
  const number = (key: SettingKey) => Number(sent[key]) || 0
  return {
    printerName: sent.printer_name!,
    width: sent.printer_width!,
    profile: sent.printer_profile!,
    contentWidthMm: number('printer_content_width_mm'),
    leftOffsetMm: number('printer_left_offset_mm'),
    alignment: sent.printer_alignment!,
    silent: sent.printer_silent === '1',
    copies: number('printer_copies'),
    marginMm: number('printer_margin_mm'),
    fontScale: number('printer_font_scale'),
    darkness: sent.printer_darkness!,
    scalePercent: number('printer_scale_percent'),
    feedMm: number('printer_feed_mm'),
    fullWidth: sent.printer_full_width === '1',
    trimBlank: sent.printer_trim_blank === '1',
    compact: sent.printer_compact_mode === '1',
  }
}
