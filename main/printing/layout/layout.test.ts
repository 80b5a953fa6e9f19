/*
 * Checks how printer settings become a column on the paper, and which profile a printer's name
 * leads to. Each case lays a few changes over one common set of settings and compares only the
 * fields it names.
 */
import { expect, test } from 'vitest'
import { type LayoutSettings, thermalLayoutConfig, thermalPrinterPreset } from './layout'

/**
 * With these values 80 mm less two margins of 1 and a column of 64 leaves 14 mm free, half of it
 * on each side.
 */
const usual: LayoutSettings = {
  printerWidth: '80',
  printerName: '',
  printerProfile: 'auto_safe',
  printerContentWidthMm: 0,
  printerLeftOffsetMm: 0,
  printerAlignment: 'center',
  printerMarginMm: 1,
  printerTransport: 'windows',
  printerFullWidth: false,
}

// The limits show in the results: an offset of 8 at the right side stays at the 14 mm that are
// free, and an own width of 90 ends at the 64 that the Windows transport allows.
test.each<[string, Partial<LayoutSettings>, object]>([
  ['the usual settings', {}, { contentWidth: 64, horizontalOffsetMm: 7, bodyMargin: '0 0 0 7mm' }],
  ['58 mm', { printerWidth: '58' }, { contentWidth: 42, horizontalOffsetMm: 7 }],
  ['a network printer', { printerTransport: 'network' }, { contentWidth: 68, horizontalOffsetMm: 5 }],
  ['the right side', { printerAlignment: 'right', printerLeftOffsetMm: 8 }, { horizontalOffsetMm: 14 }],
  ['the left side', { printerAlignment: 'left', printerLeftOffsetMm: -8 }, { horizontalOffsetMm: 0 }],
  ['an office printer', { printerWidth: 'a4' }, { contentWidth: 76, isSheet: true, horizontalOffsetMm: 66 }],
  ['an own width', { printerProfile: 'custom', printerContentWidthMm: 90 }, { contentWidth: 64 }],
  ['the whole width', { printerProfile: 'custom', printerFullWidth: true }, { contentWidth: 78 }],
  ['a wide margin', { printerMarginMm: 5 }, { marginMm: 4 }],
])('%s', (_, settings, expected) => {
  expect(thermalLayoutConfig({ ...usual, ...settings })).toMatchObject(expected)
})

// The first case shows a name overruling a chosen profile; the last two show that an unknown
// profile keeps the name from being consulted.
test.each<[string, string, Partial<LayoutSettings>]>([
  ['Engworks PMF', 'engworks_pmf_80', { printerProfile: 'generic_80' }],
  ['EPSON TM-T81', 'epson_tm_t81_80', {}],
  ['Aiyin (Epson)', 'aiyin_80', {}],
  ['MP-4200 TH', 'bematech_mp4200_80', {}],
  ['MP-4200 TH', 'auto_safe', { printerWidth: '58' }],
  ['Elgin i9', 'bematech_i9_80', {}],
  ['Caixa', 'auto_safe', { printerProfile: 'unknown' }],
  ['EPSON TM-T20X', 'auto_safe', { printerProfile: 'unknown' }],
])('a printer called %s is taken for %s', (printerName, profile, settings) => {
  expect(thermalPrinterPreset({ ...usual, printerName, ...settings })).toMatchObject({ profile })
})

test('a printer’s name tells its paper, unless the paper was named', () => {
  expect(thermalPrinterPreset({ ...usual, printerName: 'POS-58' }).paperMode).toBe('58')
  expect(thermalPrinterPreset({ ...usual, printerName: 'POS-58', printerWidthExplicit: true }).paperMode).toBe('80')
  expect(thermalPrinterPreset({ ...usual, printerName: 'EPSON 5890' }).paperMode).toBe('80')
})
