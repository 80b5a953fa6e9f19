/*
 * Pins down how paper, profile, content width and margin move together when somebody chooses one
 * of them, and what a save finally sends. The tables feed a partial draft and one choice into the
 * rules and compare the outcome with literal values. Since the rules return changes and not a
 * whole draft, an undefined in an expectation means that the key is left alone.
 */
import { expect, test } from 'vitest'
import type { SettingValues } from '../../settings/form/draft'
import { printerSettingsPayload } from './payload'
import { applyEconomicMode, applyPaperWidth, applyPrinterProfile, withConsequences } from './rules'

/**
 * The order of these four is the order of the expected arrays below: paper, profile, content
 * width, margin.
 */
const paper = (values: SettingValues) => [
  values.printer_width,
  values.printer_profile,
  values.printer_content_width_mm,
  values.printer_margin_mm,
]

// Covers the three ways to a profile: the table of counterparts, the sheet's own profile, and the
// return from a sheet. In the last case the paper before was 'letter', so aiyin_58 is not turned
// into aiyin_80 but gives way to auto_safe.
test.each([
  ['58 mm for a printer of 80 mm', { printer_profile: 'bematech_i9_80' }, '58', ['58', 'auto_safe', '44', '1']],
  ['the same maker on 58 mm', { printer_profile: 'epson_tm_t81_80' }, '58', ['58', 'epson_tm_58', '44', '1']],
  ['a sheet', { printer_profile: 'generic_80' }, 'a4', ['a4', 'system_a4', '76', '10']],
  ['back from a sheet', { printer_profile: 'aiyin_58', printer_width: 'letter' }, '80', ['80', 'auto_safe', '68', '1']],
] as const)('paper: %s', (_, before, chosen, after) => {
  expect(paper(applyPaperWidth(before, chosen))).toEqual(after)
})

// Leopardo forces the roll to 80 although 58 was chosen, and gets 72 mm. auto_safe names no paper,
// so 58 stays, with its 44 mm and the margin of 3. custom keeps the 50 mm that somebody typed.
test.each([
  ['system_letter', {}, ['letter', 'system_letter', '76', '10']],
  ['leopardo_promax_80', { printer_width: '58' }, ['80', 'leopardo_promax_80', '72', '1']],
  ['auto_safe', { printer_width: '58', printer_margin_mm: '3' }, ['58', 'auto_safe', '44', '3']],
  ['custom', { printer_content_width_mm: '50' }, ['80', 'custom', '50', '1']],
])('profile: %s', (profile, before, after) => {
  expect(paper(applyPrinterProfile(before, profile))).toEqual(after)
})

// The first value is undefined because the economic mode does not touch the paper. The i9 keeps
// its 64 mm; custom on a 58 mm roll becomes auto_safe with 44 mm.
test('the economic mode keeps the head that it knows', () => {
  expect(paper(applyEconomicMode({ printer_profile: 'bematech_i9_80' }))).toEqual([
    undefined,
    'bematech_i9_80',
    '64',
    '0',
  ])
  expect(paper(applyEconomicMode({ printer_profile: 'custom', printer_width: '58' }))[2]).toBe('44')
})

/**
 * The three are recognised in different ways: the first by its name alone, the second by its kind,
 * the third by its flag and its kind.
 */
const installed = [
  { name: 'MP-2500 do caixa' },
  { name: 'Cozinha', kind: 'generic_text' },
  { name: 'TM', epsonTmT81: true, kind: 'epson_tm_t81' },
]
// The last two names are not installed and count as typed by hand. 'Cupom ' also shows that blanks
// and capitals do not matter.
test.each([
  ['MP-2500 do caixa', { printer_profile: 'bematech_mp2500_80', printer_page_mode: 'driver' }],
  ['Cozinha', { printer_profile: 'generic_58', printer_page_mode: 'driver' }],
  ['TM', { printer_profile: 'epson_tm_t81_80', printer_width: '80', printer_content_width_mm: '64' }],
  ['', { printer_profile: 'auto_safe' }],
  ['Cupom ', { printer_page_mode: 'driver' }],
  ['Outra', {}],
])('printer: %s', (name, after) => {
  // The draft is on 58 mm, which is why Cozinha gets generic_58, and holds no profile, which is
  // why an empty name yields auto_safe. Only the named keys are compared.
  expect(withConsequences({ printer_name: 'antes', printer_width: '58' }, { printer_name: name }, installed)).toEqual(
    expect.objectContaining({ printer_name: name, ...after }),
  )
})

test('a save sends whole and sound settings', () => {
  const sent = printerSettingsPayload({
    tenant_receipt_message: 'Volte sempre',
    printer_receipt_footer: '',
    printer_transport: 'network',
    printer_network_host: ' 192.168.1.50:9101 ',
    printer_command_mode: 'graphics',
    printer_cut_paper: '',
  })
  // 21 texts, 10 switches, 2 parts of the address and 6 derived keys. A setting added to the
  // payload changes this number.
  expect(Object.keys(sent)).toHaveLength(39)
  expect(sent).toMatchObject({
    printer_receipt_footer: '',
    printer_network_host: '192.168.1.50',
    printer_network_port: '9101',
    printer_command_mode: 'escpos_text',
    printer_page_mode: 'exact',
    printer_cut_paper: '0',
    print_after_sale: '1',
  })
  // A port beyond the range is brought down to the highest one, not refused.
  expect(printerSettingsPayload({ printer_network_port: '99999' }).printer_network_port).toBe('65535')
})
