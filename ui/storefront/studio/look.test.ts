/*
 * Pins down the rules of `look`: which templates a store kind is offered and under what label,
 * when the cover text needs a backing, and how stored colours reach the preview. The functions are
 * pure, so plain objects stand in for the form.
 */
import { expect, test } from 'vitest'
import { heroCopyBackground, offeredTemplates, previewStyle, studioTemplateFamily, studioTemplateLabel } from './look'

const kinds = {
  catalog: { delivery: false, online: false },
  delivery: { delivery: true, online: false },
  online: { delivery: false, online: true },
}
/**
 * Mixes both spellings of the key. "delivery-other-v1" must be offered to no kind, and the row
 * without a key must be dropped.
 */
const templates = [
  { templateKey: 'retail-fashion-v1' },
  { template_key: 'retail-cellar-v1' },
  { templateKey: 'delivery-market-v434' },
  { templateKey: 'delivery-cellar-v434' },
  { templateKey: 'delivery-other-v1' },
  { name: 'without a key' },
]

// The labels are compared in order, so this also holds the offer to the order of the incoming
// list.
test.each([
  ['catalog', ['Vitrine — Coleções', 'Vitrine — Adega']],
  ['delivery', ['Mercado — Delivery', 'Adega — Delivery']],
  ['online', ['Loja Online — Coleções']],
] as const)('a store of the kind %s is offered its own looks', (name, labels) => {
  const kind = kinds[name]
  const offered = offeredTemplates(templates, kind)
  expect(offered.map(key => studioTemplateLabel(studioTemplateFamily(key, kind), kind))).toEqual(labels)
})

test('a fashion template of a store that delivers is drawn as a market', () =>
  expect(studioTemplateFamily('retail-fashion-v1', kinds.delivery)).toBe('market'))

// The cases in turn: contrast of about 5.2, which needs no backing; light on light at about 1.1,
// which gets the dark one; dark on dark, which gets the white one; and a colour name, which is
// reckoned as black.
test.each([
  ['#ffffff', '#137b57', 'transparent'],
  ['#ffffff', '#edf4e7', '#17201e'],
  ['#242d2a', '#30241d', '#ffffff'],
  ['white', '#000000', '#ffffff'],
])('%s on %s can be read on %s', (text, base, back) => expect(heroCopyBackground(text, base)).toBe(back))

test('the preview shows a stored colour as it is, and its own for an empty one', () =>
  expect(previewStyle({ primary_color: 'teal', text_color: '', radius_style: 'square' }, 'market')).toMatchObject({
    '--store-primary': 'teal',
    '--store-text': '#242d2a',
    '--store-cover-text': '#242d2a',
    '--store-round': '0px',
  }))
