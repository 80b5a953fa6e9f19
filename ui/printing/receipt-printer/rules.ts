/*
 * Works out which other settings follow when somebody changes the printer, its profile, its paper
 * or its connection. One entry point looks at what was changed and hands over to the rule for it;
 * the economic mode is a rule of its own, called directly. The rules are pure: they read the
 * current values and return just the keys to change, which the caller lays over its draft. Missing
 * and empty values are read as the usual ones, 80 mm paper and the auto_safe profile.
 */
import { printers as names } from '../../../common/printing/printer-names'
import type { ListedPrinter } from '../../../main/printing/operations/printers'
import type { SettingValues } from '../../settings/form/draft'

/*
 * A printer, its profile and its paper belong together: whoever chooses one of them gets what fits it in the others.
 */

export const isSheet = (paper: string): boolean => paper === 'a4' || paper === 'letter'

/** What a receipt's column may measure where nobody chose it, in mm. */
export const usualContentWidth = (paper: string): string => (isSheet(paper) ? '76' : paper === '58' ? '44' : '68')

/**
 * An empty text counts as never chosen, as it does in the payload; the two defaults here must
 * agree with the ones there.
 */
const profileOf = (values: SettingValues) => values.printer_profile || 'auto_safe'
const paperOf = (values: SettingValues) => values.printer_width || '80'

/**
 * On an 80 mm roll these get a column of 64 mm, the wide ones below 72 mm, and other profiles 68
 * mm.
 */
const narrowHeads = ['bematech_i9_80', 'epson_tm_t81_80']
const wideHeads = ['leopardo_promax_80', 'bematech_mp2500_80']

/**
 * The paper that a profile stands for, or undefined where it leaves the choice open, as auto_safe
 * and custom do.
 */
function profilePaper(profile: string): string | undefined {
  if (profile === 'system_a4') return 'a4'
  if (profile === 'system_letter') return 'letter'
  // Anchored at the end, so that digits inside a name do not count: bematech_mp2500_80 gives '80'.
  return /_(58|80)$/.exec(profile)?.[1]
}

/**
 * Here the profile leads and the paper follows; applyPaperWidth goes the other way. Neither calls
 * the other, so a rule that concerns both has to be kept in both.
 */
export function applyPrinterProfile(values: SettingValues, profile: string): SettingValues {
  const paper = profilePaper(profile) ?? paperOf(values)
  const own = profile === 'custom'
  // Meant for the 80 mm roll alone; the next line takes the usual width for other papers.
  // generic_58 therefore ends at 44 although this yields 68.
  const width80 = narrowHeads.includes(profile) ? '64' : wideHeads.includes(profile) ? '72' : '68'
  const fitting = paper === '80' ? width80 : usualContentWidth(paper)
  // custom and the sheets keep the columns already chosen. For other profiles the condition is
  // false, and the values after the || replace them.
  const keepsColumns = own || profile.startsWith('system_')
  // The 58 mm Epson profile gets 48 as well, which counts once its 80 mm counterpart or paper is
  // chosen.
  const columns80 = ['epson_tm_80', 'epson_tm_58'].includes(profile) ? '48' : '42'
  return {
    printer_width: paper,
    printer_profile: profile,
    printer_content_width_mm: (own && values.printer_content_width_mm) || fitting,
    printer_columns_80: (keepsColumns && values.printer_columns_80) || columns80,
    printer_columns_58: (keepsColumns && values.printer_columns_58) || '32',
    printer_full_width: '0',
    printer_margin_mm: isSheet(paper) ? '10' : values.printer_margin_mm || '1',
  }
}

/** The same maker's profile for the other roll, or the careful one where it makes none. */
const profileOn: Record<string, Record<string, string>> = {
  '58': {
    aiyin_80: 'aiyin_58',
    epson_tm_80: 'epson_tm_58',
    epson_tm_t81_80: 'epson_tm_58',
    generic_80: 'generic_58',
    bematech_mp2500_80: 'auto_safe',
    bematech_mp4200_80: 'auto_safe',
    bematech_i9_80: 'auto_safe',
  },
  '80': { aiyin_58: 'aiyin_80', epson_tm_58: 'epson_tm_80', generic_58: 'generic_80' },
}

/**
 * Returns the changes for a new paper, with a profile that suits it. The 58 mm columns and the
 * margin go back to their usual values whatever was there before.
 */
export function applyPaperWidth(values: SettingValues, paper: string): SettingValues {
  const before = profileOf(values)
  const sheet = isSheet(paper)
  // A sheet has exactly one profile, so 'a4' gives system_a4. Coming back from a sheet there is no
  // roll profile to translate, hence auto_safe. Between rolls the table decides, and a profile it
  // does not list stays: generic_80 on '58' becomes generic_58, while custom remains custom.
  const profile = sheet
    ? `system_${paper}`
    : isSheet(paperOf(values))
      ? 'auto_safe'
      : (profileOn[paper]?.[before] ?? before)
  // These two go back to 42 columns even if 48 was chosen before; other profiles keep their
  // number.
  const careful = profile === 'auto_safe' || profile === 'generic_80'
  return {
    printer_width: paper,
    printer_profile: profile,
    printer_columns_80: careful ? '42' : values.printer_columns_80 || '42',
    printer_columns_58: '32',
    printer_content_width_mm: paper === '80' && narrowHeads.includes(profile) ? '64' : usualContentWidth(paper),
    printer_margin_mm: sheet ? '10' : '1',
    printer_full_width: '0',
  }
}

/** The least paper for each receipt that every printer still prints whole. */
export function applyEconomicMode(values: SettingValues): SettingValues {
  // The paper is read for the width below but not returned, so the roll in use stays as it is.
  const paper = paperOf(values)
  const now = profileOf(values)
  const profile = ['leopardo_promax_80', 'bematech_i9_80'].includes(now) ? now : 'auto_safe'
  // auto_safe is not in this small table, so the lookup gives undefined and the 68 applies.
  const width80 = { leopardo_promax_80: '72', bematech_i9_80: '64' }[profile] ?? '68'
  return {
    printer_margin_mm: '0',
    printer_font_scale: '100',
    printer_darkness: 'normal',
    printer_feed_mm: '0',
    printer_full_width: '0',
    printer_profile: profile,
    printer_content_width_mm: paper === '80' ? width80 : usualContentWidth(paper),
    printer_trim_blank: '1',
    printer_compact_mode: '1',
    printer_receipt_template: 'compact',
  }
}

/**
 * The name alone is required; the marks by which a printer is recognised may be absent.
 */
type Listed = Pick<ListedPrinter, 'name'> & Partial<ListedPrinter>

/**
 * The first match wins, so the order counts: what the system reported as Leopardo, generic text,
 * i9 or MP-4200 goes before the guess from the name, and the TM-T81 before the wider Epson kind. A
 * printer that nothing recognises keeps the current profile.
 */
function profileFor(printer: Listed | undefined, name: string, values: SettingValues): string {
  // Chooses by the paper in use. A sheet counts as not 58 and takes the 80 mm profile.
  const by = (on58: string, on80: string) => (paperOf(values) === '58' ? on58 : on80)
  if (printer?.kind === 'leopardo_promax') return 'leopardo_promax_80'
  if (printer?.kind === 'generic_text') return by('generic_58', 'generic_80')
  if (printer?.bematechI9 || printer?.kind === 'bematech_i9') return 'bematech_i9_80'
  if (printer?.bematechMp4200) return 'bematech_mp4200_80'
  if (names.mp2500.test(name)) return 'bematech_mp2500_80'
  if (isTmT81(printer)) return 'epson_tm_t81_80'
  if (printer?.kind === 'epson_tm') return by('epson_tm_58', 'epson_tm_80')
  return profileOf(values)
}

/**
 * Either mark is enough, since a listed printer may carry just one of them.
 */
const isTmT81 = (printer: Listed | undefined) => printer?.kind === 'epson_tm_t81' || printer?.epsonTmT81 === true

/**
 * Also serves an empty name, for which no printer is found: the profile then stays and the page
 * mode is not touched. Apart from the TM-T81, a picked printer changes its name, profile and page
 * mode, not the paper.
 */
function pickInstalledPrinter(values: SettingValues, name: string, installed: readonly Listed[]): SettingValues {
  const printer = installed.find(one => one.name === name)
  return {
    printer_name: name,
    printer_profile: profileFor(printer, name, values),
    ...(name && name !== values.printer_name && { printer_page_mode: 'driver' }),
    ...(isTmT81(printer) && {
      printer_width: '80',
      printer_content_width_mm: '64',
      printer_columns_80: '42',
      printer_command_mode: 'graphics',
    }),
  }
}

/** Everything that changes with what somebody just chose. */
export function withConsequences(
  values: SettingValues,
  changes: SettingValues,
  installed: readonly Listed[],
): SettingValues {
  // Meant for one choice at a time. The first of profile, paper, connection and name that is
  // present decides, and the rules for profile, paper and an installed printer do not carry other
  // keys of the same change along. The test is against undefined, because an empty name is a
  // choice too.
  const { printer_transport: transport, printer_name: name, printer_profile: profile, printer_width: paper } = changes
  if (profile !== undefined) return applyPrinterProfile(values, profile)
  if (paper !== undefined) return applyPaperWidth(values, paper)
  // The new connection must be merged in first, for the command mode depends on it: going from
  // windows to network turns 'graphics' into 'escpos_text'.
  if (transport !== undefined) return { ...changes, printer_command_mode: commandMode({ ...values, ...changes }) }
  if (name === undefined) return changes
  if (!name || installed.some(one => one.name === name)) return pickInstalledPrinter(values, name, installed)
  // Typed by hand. A printer of this name is one that prints blank pages on any paper but its driver's.
  return name.trim().toLowerCase() === 'cupom' ? { ...changes, printer_page_mode: 'driver' } : changes
}

/** Without a driver there is nobody who could draw. */
export function commandMode({ printer_transport: transport, printer_command_mode: mode }: SettingValues): string {
  // Through Windows a stored mode stays as it is, and a missing one means 'graphics'.
  if ((transport || 'windows') === 'windows') return mode || 'graphics'
  // On a direct connection 'graphics', an empty mode and unknown ones end as text.
  return mode === 'escpos_raster' ? mode : 'escpos_text'
}
