import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { contrastRatio, mixColor } from '../../../common/company/contrast'
import { cachedPalette, computePalette495, type Palette } from './palette'
import { palettePresets } from './presets'

/** What is read on what, as the style sheets put it together. */
function pairs(palette: Palette): [what: string, text: string, ground: string][] {
  const color = (name: string) => palette[`--pdv-${name}`]!
  const primary = `#${palette['--tenant-primary-rgb']!.split(',')
    .map(channel => Number(channel).toString(16).padStart(2, '0'))
    .join('')}`
  const chosen = (ground: string) => mixColor(ground, primary, 0.1)
  return [
    ['page', color('background-text'), color('background')],
    ['panel', color('text'), color('panel')],
    ['quiet text', color('muted'), color('panel')],
    ['menu', color('menu-text'), color('menu')],
    ['quiet menu text', color('menu-muted'), color('menu')],
    ['chosen in the menu', color('menu-active-text'), chosen(color('menu'))],
    ['next step', color('on-action'), color('action')],
    ['chosen', mixColor(color('brand-text'), color('text'), 0.15), chosen(color('panel'))],
    ['marks', color('on-accent'), color('accent')],
    ['ways of paying', palette['--ui488-secondary-ink']!, color('panel')],
    ...['success', 'warning', 'danger'].map(
      state => [state, color(state), color(`${state}-soft`)] as [string, string, string],
    ),
  ]
}

const hard = {
  'grey on grey': ['#808080', '#808080', '#808080', '#808080', '#808080', '#808080'],
  'yellow on white': ['#ffff00', '#ffff00', '#ffff00', '#ffffff', '#ffffff', '#ffff00'],
  'black on black': ['#000000', '#000000', '#000000', '#000000', '#000000', '#000000'],
  'red on blue': ['#ff0000', '#ff0000', '#ff0000', '#0000ff', '#0000ff', '#ff0000'],
}
const keys = Object.keys(palettePresets[0]!.colors)

test.each([
  ...palettePresets.map(({ name, colors }) => [name, colors] as const),
  ...Object.entries(hard).map(
    ([name, colors]) => [name, Object.fromEntries(keys.map((key, at) => [key, colors[at]]))] as const,
  ),
])('%s: every text can be read', (_, colors) => {
  const unreadable = pairs(computePalette495(colors)).filter(([, text, ground]) => contrastRatio(text, ground) < 4.5)
  expect(unreadable).toEqual([])
})

test('the style sheet starts with the colours that the program computes for a new company', () => {
  const sheet = readFileSync(new URL('../../../assets/styles/tokens.css', import.meta.url), 'utf8')
  const root = sheet.slice(sheet.indexOf(':root'), sheet.indexOf('}'))
  const written = Object.fromEntries(
    [...root.matchAll(/(--[\w-]+):\s*([^;]+);/g)].map(([, name, value]) => [name, value!.replaceAll(', ', ',')]),
  )
  const { '--pdv-color-scheme': scheme, ...palette } = computePalette495({})
  expect(scheme).toBe('light')
  expect(written).toMatchObject(palette)
})

test('a colour set is computed once, however it is written, until 24 newer ones came', () => {
  const first = cachedPalette({ primaryColor: '#ABC' })
  expect(cachedPalette({ tenant_primary_color: '#aabbcc', primaryColor: '#000000' })).toBe(first)
  for (let index = 0; index < 24; index++) cachedPalette({ primaryColor: `#0000${10 + index}` })
  expect(cachedPalette({ primaryColor: '#ABC' })).not.toBe(first)
})
