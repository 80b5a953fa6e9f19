/*
 * Holds the rules of a store's look as pure functions and tables, shared by the editor, the
 * thumbnails and the preview. A template key and the store's kind lead to a family, and the family
 * leads to a label, a palette, a demo picture and the fallbacks of the cover. `previewStyle` then
 * turns stored colours into CSS custom properties, adding a backing for the cover text where
 * contrast is too low. Stored values are never changed here, only read.
 */
import { type Fields, textOf } from '../../../common/fields'
import type { StoreKind } from '../form'

/** How a store is composed: shelves of a market, a cellar's warm tones, or the collections of a fashion shop. */
export type TemplateFamily = 'market' | 'cellar' | 'fashion'

/**
 * Template rows may carry either spelling; the camel-case one wins if both are filled.
 */
const templateKeyOf = ({ templateKey, template_key }: Fields): string => textOf(templateKey) || textOf(template_key)

/**
 * The order of the tests decides. An online store is fashion whatever its key, "cellar" comes
 * before "fashion", and a store that delivers is never fashion: "retail-fashion-v1" gives market
 * there. An unknown key ends up as market unless the store is online.
 */
export function studioTemplateFamily(key: string, { online, delivery }: StoreKind): TemplateFamily {
  if (online) return 'fashion'
  if (key.includes('cellar')) return 'cellar'
  return !delivery && key.includes('fashion') ? 'fashion' : 'market'
}

/**
 * Whole keys, version included: another version of a delivery template is not offered until it is
 * added here.
 */
const deliveryTemplates = ['delivery-market-v434', 'delivery-cellar-v434']

/**
 * Three different tests: a part of the key for online stores, the exact list for delivery, and for
 * catalogues whatever lacks "delivery-".
 */
const isOffered = (key: string, { online, delivery }: StoreKind): boolean => {
  if (online) return key.includes('fashion')
  return delivery ? deliveryTemplates.includes(key) : !key.includes('delivery-')
}

/**
 * Rows without a key fall out, and a repeated key stays at its first place. The keys serve as
 * React keys in the list, so they must not repeat.
 */
export const offeredTemplates = (templates: readonly Fields[], kind: StoreKind): string[] => [
  ...new Set(templates.map(templateKeyOf).filter(key => key && isOffered(key, kind))),
]

/**
 * The first label is for a plain catalogue, the second for a store that sells online or delivers.
 * The second of fashion can name the online store because a delivering one never gets that family.
 */
const labels = {
  fashion: ['Vitrine — Coleções', 'Loja Online — Coleções'],
  cellar: ['Vitrine — Adega', 'Adega — Delivery'],
  market: ['Vitrine — Mercado', 'Mercado — Delivery'],
} as const

export const studioTemplateLabel = (family: TemplateFamily, { online, delivery }: StoreKind): string =>
  labels[family][online || delivery ? 1 : 0]

/** Colours that go together, for whoever has none of their own. */
export const studioTemplatePalettes = {
  market: {
    primary_color: '#137b57',
    secondary_color: '#edf4e7',
    accent_color: '#eabd42',
    page_bg_color: '#fafbf9',
    surface_color: '#ffffff',
    text_color: '#242d2a',
    header_bg_color: '#ffffff',
    header_text_color: '#242d2a',
    footer_bg_color: '#12372d',
    footer_text_color: '#ffffff',
    button_text_color: '#ffffff',
    hero_text_color: '#242d2a',
    radius_style: 'soft',
  },
  cellar: {
    primary_color: '#c55421',
    secondary_color: '#fff0d6',
    accent_color: '#f4cc56',
    page_bg_color: '#fffaf5',
    surface_color: '#ffffff',
    text_color: '#30241d',
    header_bg_color: '#ffffff',
    header_text_color: '#30241d',
    footer_bg_color: '#30241d',
    footer_text_color: '#ffffff',
    button_text_color: '#ffffff',
    hero_text_color: '#ffffff',
    radius_style: 'soft',
  },
  fashion: {
    primary_color: '#242424',
    secondary_color: '#eee6dc',
    accent_color: '#b67d58',
    page_bg_color: '#ffffff',
    surface_color: '#ffffff',
    text_color: '#242424',
    header_bg_color: '#ffffff',
    header_text_color: '#242424',
    footer_bg_color: '#242424',
    footer_text_color: '#f6f2ed',
    button_text_color: '#ffffff',
    hero_text_color: '#242424',
    radius_style: 'square',
  },
} as const satisfies Record<TemplateFamily, Record<string, string>>

/** What can be coloured, and what a colour field shows where none is stored. */
export const studioColourFields = [
  ['primary_color', 'Botões', '#1267e8'],
  ['secondary_color', 'Destaques', '#0f172a'],
  ['accent_color', 'Acentos', '#10b981'],
  ['page_bg_color', 'Fundo da página', '#f5f7fb'],
  ['surface_color', 'Cartões', '#ffffff'],
  ['text_color', 'Texto', '#142f40'],
  ['button_text_color', 'Texto dos botões', '#ffffff'],
  ['hero_text_color', 'Texto da capa', '#ffffff'],
  ['header_bg_color', 'Cabeçalho', '#ffffff'],
  ['header_text_color', 'Texto do cabeçalho', '#142f40'],
  ['footer_bg_color', 'Rodapé', '#142f40'],
  ['footer_text_color', 'Texto do rodapé', '#ffffff'],
] as const

/**
 * Lets through six-digit hex with its hash, in either case. "teal" and "#fff" give `otherwise`,
 * although the preview would still use them as stored.
 */
export const colourShown = (value: unknown, otherwise: string): string =>
  /^#[\da-f]{6}$/i.test(textOf(value)) ? textOf(value) : otherwise

/** As WCAG reckons how light a colour is; what is none counts as black. */
function luminanceOf(colour: string): number {
  // The hash is optional, and digits after the sixth are ignored. Names and three-digit colours do
  // not match, so "white" counts as black here.
  const pairs = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})/i.exec(colour)?.slice(1) ?? ['0', '0', '0']
  const [red, green, blue] = pairs.map(pair => {
    const part = Number.parseInt(pair, 16) / 255
    // Undoes the sRGB curve, since the weights below apply to linear light; dark parts use the
    // straight piece of that curve.
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}

/**
 * The WCAG AA minimum for text of normal size.
 */
const enoughContrast = 4.5

/** What lies behind the words on the cover: nothing where they can be read anyway. */
export function heroCopyBackground(text: string, base: string): string {
  // White on "#137b57" has luminances of 1 and about 0.15, so 1.05 / 0.20 is about 5.2 and no
  // backing is needed. White on "#edf4e7" gives about 1.1 and gets the dark backing.
  const [one, other] = [luminanceOf(text), luminanceOf(base)]
  if ((Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05) >= enoughContrast) return 'transparent'
  // The choice looks at the text alone. At 0.179 a colour contrasts equally with black and with
  // white; lighter text is better off on dark, darker text on white.
  return one > 0.179 ? '#17201e' : '#ffffff'
}

/**
 * Any other style, such as the "soft" of the palettes, gets the 12px that `previewStyle` falls
 * back to.
 */
const corners: Record<string, string> = { square: '0px', round: '22px' }

/** The store's own colours, for its preview alone. */
export function previewStyle(config: Fields, family: TemplateFamily): Record<`--store-${string}`, string> {
  // A stored value goes through unchecked by format, so colour names work in the preview; the
  // fallback is for fields without text.
  const colour = (field: string, otherwise: string) => textOf(config[field]) || otherwise
  const [primary, secondary] = [colour('primary_color', '#137b57'), colour('secondary_color', '#edf4e7')]
  const text = colour('text_color', '#242d2a')
  // The cellar cover is painted in the primary colour and the others in the secondary one, so the
  // fallback for the cover text has to change along with it.
  const cover = family === 'cellar' ? primary : secondary
  // Outside the cellar it falls back to the resolved text colour: a store with its own
  // `text_color` and no `hero_text_color` gets the former on its cover too.
  const coverText = colour('hero_text_color', family === 'cellar' ? '#ffffff' : text)
  return {
    '--store-primary': primary,
    '--store-secondary': secondary,
    '--store-text': text,
    '--store-page': colour('page_bg_color', '#fafbf9'),
    '--store-surface': colour('surface_color', '#ffffff'),
    '--store-button-text': colour('button_text_color', '#ffffff'),
    '--store-header': colour('header_bg_color', '#ffffff'),
    '--store-header-text': colour('header_text_color', '#242d2a'),
    '--store-footer': colour('footer_bg_color', '#12372d'),
    '--store-footer-text': colour('footer_text_color', '#ffffff'),
    '--store-cover': cover,
    '--store-cover-text': coverText,
    '--store-cover-back': heroCopyBackground(coverText, cover),
    '--store-round': corners[textOf(config.radius_style)] ?? '12px',
  }
}

/**
 * Parts of file names under the store site's address, so they have to match the pictures served
 * there.
 */
const demoCatalogPictures = { market: 'mercadinho', fashion: 'roupas', cellar: 'adega' }

/**
 * `site` is expected without a slash at its end, since one is added here.
 */
export const demoPicture = (site: string, family: TemplateFamily): string =>
  `${site}/assets/demo-catalogs/${demoCatalogPictures[family]}-products.png`
