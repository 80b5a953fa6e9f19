/*
 * Works out where the printed column stands on the paper and how wide it is. The settings first
 * yield a paper, from the chosen width or the printer's name, and the paper and name then yield a
 * profile. The preset takes its width from that profile, and the layout narrows it to what margins
 * and transport leave before it places the column. Other modules read the result as millimetres
 * and as a ready CSS margin.
 */
import { paperInName, printers } from '../../../common/printing/printer-names'
import { type PaperSettings, paperSettings } from '../settings'
import type { PaperMode, PrinterPreset, ThermalLayout } from '../types'
import { type Profile, profiles } from './profiles'

/** What a layout depends on; the pipeline names the paper itself when its caller does. */
export type LayoutSettings = Pick<
  PaperSettings,
  | 'printerWidth'
  | 'printerName'
  | 'printerProfile'
  | 'printerContentWidthMm'
  | 'printerLeftOffsetMm'
  | 'printerAlignment'
  | 'printerMarginMm'
  | 'printerTransport'
  | 'printerFullWidth'
> & { printerWidthExplicit?: boolean }

/**
 * Should the limits cross, the upper one wins. NaN passes through, so the callers in this file
 * replace it before they get here.
 */
export const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/**
 * A sheet size is final. For rolls the printer's name comes before the setting, unless the caller
 * marked the width as explicit; any unknown width counts as 80.
 */
function paperModeOf({ printerWidth, printerName, printerWidthExplicit }: LayoutSettings): PaperMode {
  const chosen = String(printerWidth).toLowerCase()
  if (chosen === 'a4' || chosen === 'letter') return chosen
  const mode = chosen === '58' ? '58' : '80'
  return printerWidthExplicit ? mode : (paperInName(printerName) ?? mode)
}

/** The profile that a printer's name asks for; the first that fits. */
function recognised(name: string, paper: PaperMode): Profile {
  const by = (roll58: Profile, roll80: Profile) => (paper === '58' ? roll58 : roll80)
  // The order decides: special models come before the general Epson test, so a name that fits both
  // gets the narrower match.
  if (printers.epsonTmT81.test(name)) return 'epson_tm_t81_80'
  if (printers.leopardo.test(name)) return 'leopardo_promax_80'
  if (printers.aiyin.test(name)) return by('aiyin_58', 'aiyin_80')
  if (printers.kapbom.test(name)) return by('kapbom_58', 'kapbom_80')
  if (printers.wkdv.test(name)) return 'wkdv_8360_80'
  if (printers.taTp610l.test(name)) return 'ta_tp610l_80'
  if (printers.epson.test(name)) return by('epson_tm_58', 'epson_tm_80')
  if (printers.textOnly.test(name)) return by('generic_58', 'generic_80')
  // These models are recognised on 80 mm paper only; with 58 mm the same name ends as auto_safe.
  if (paper === '80') {
    if (printers.mp2500.test(name)) return 'bematech_mp2500_80'
    if (printers.mp4200.test(name)) return 'bematech_mp4200_80'
    if (printers.i9.test(name)) return 'bematech_i9_80'
  }
  if (paper === 'a4') return 'system_a4'
  return paper === 'letter' ? 'system_letter' : 'auto_safe'
}

function profileOf({ printerProfile, printerName }: LayoutSettings, paper: PaperMode): Profile {
  if (printers.pmf.test(printerName)) return 'engworks_pmf_80'
  const chosen = Object.hasOwn(profiles, printerProfile) ? (printerProfile as Profile) : 'auto_safe'
  // The name is consulted only when auto_safe was really chosen. An unknown profile also becomes
  // auto_safe, but fails the second comparison and stays there.
  return chosen === 'auto_safe' && printerProfile === chosen ? recognised(printerName, paper) : chosen
}

/** Which printer this is taken for, and how wide its column may be. */
export function thermalPrinterPreset(settings: LayoutSettings): PrinterPreset {
  const paperMode = paperModeOf(settings)
  const profile = profileOf(settings, paperMode)
  const { label, width80, width58, page } = profiles[profile]
  const isSheet = page !== 'roll' || paperMode === 'a4' || paperMode === 'letter'
  const narrow = paperMode === '58'

  // Zero, or anything that is no number, leaves the profile's own width in force.
  const own = profile === 'custom' ? Number(settings.printerContentWidthMm) : 0
  const wanted = isSheet ? 76 : narrow ? width58 : width80
  const most = isSheet ? 100 : narrow ? 50 : 72
  const { printerAlignment: side } = settings
  return {
    profile,
    label,
    paperMode,
    paperWidth: { 58: 58, 80: 80, a4: 210, letter: 216 }[paperMode],
    contentWidth: within(own > 0 ? own : wanted, narrow ? 38 : 56, most),
    isSheet,
    leftOffsetMm: within(Number(settings.printerLeftOffsetMm) || 0, -8, 8),
    alignment: side === 'left' || side === 'right' ? side : 'center',
  }
}

/** The column of every printed page, and where it stands on the paper. */
export function thermalLayoutConfig(settings: LayoutSettings = paperSettings()): ThermalLayout {
  const preset = thermalPrinterPreset(settings)
  const { isSheet, paperMode, paperWidth, alignment, leftOffsetMm } = preset
  const marginMm = within(Number(settings.printerMarginMm) || 0, 0, isSheet ? 20 : 4)
  const printable = Math.max(isSheet ? 0 : 38, paperWidth - 2 * marginMm)
  // Windows drivers keep a strip at the edges for themselves.
  const throughDriver = !isSheet && settings.printerTransport === 'windows'
  // Through a Windows driver the column ends at 42 or 64 mm, whatever the profile says; otherwise
  // the paper less its margins is the limit.
  const limit = throughDriver ? (paperMode === '58' ? 42 : 64) : printable
  const whole = settings.printerFullWidth && preset.profile === 'custom'
  const contentWidth = whole ? printable : Math.min(preset.contentWidth, limit)

  // An 80 mm roll with margins of 1 and a column of 68 leaves 10, so the centre starts at 5. The
  // offset then shifts that start, but never past the free room.
  const free = Math.max(0, paperWidth - 2 * marginMm - contentWidth)
  const start = { left: 0, center: free / 2, right: free }[alignment]
  const horizontalOffsetMm = within(start + leftOffsetMm, 0, free)
  const bodyMargin = `0 0 0 ${Number(horizontalOffsetMm.toFixed(2))}mm`
  return { ...preset, contentWidth, marginMm, horizontalOffsetMm, bodyMargin }
}
