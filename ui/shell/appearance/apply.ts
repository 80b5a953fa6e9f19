import { cachedPalette } from './palette'

/** Writes only what changes: a colour picker calls this at every movement. */
function setStyle(element: HTMLElement, name: string, value: string): void {
  if (element.style.getPropertyValue(name) !== value) element.style.setProperty(name, value)
}

function setMark(element: HTMLElement, name: string, value: string): void {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value)
}

/** Colours the page, or a part of it, with a company's six colours. */
export function applyAppearance(
  colors: Readonly<Record<string, unknown>>,
  element: HTMLElement = document.documentElement,
): void {
  const palette = cachedPalette(colors)
  for (const [name, value] of Object.entries(palette)) setStyle(element, name, value)
  setMark(element, 'data-pdv-color-scheme', palette['--pdv-color-scheme']!)
}

const logoWidths = { small: '96px', medium: '136px', large: '176px' }
const cornerRadii = { square: '5px', soft: '12px', rounded: '18px' }

function oneOf<Choice extends string>(value: unknown, choices: readonly Choice[], fallback: Choice): Choice {
  return choices.find(choice => choice === value) ?? fallback
}

/** Colours and look options of a branding record, or of the settings that it is made from. */
export function applyBrandPalette(branding: Readonly<Record<string, unknown>>): void {
  const root = document.documentElement
  const theme = oneOf(branding.themeMode || branding.pdv_theme_mode, ['soft', 'clean', 'contrast'], 'soft')
  const density = oneOf(
    branding.interfaceDensity || branding.pdv_interface_density,
    ['comfortable', 'compact'],
    'comfortable',
  )
  const corners = oneOf(branding.cornerStyle || branding.pdv_corner_style, ['rounded', 'soft', 'square'], 'rounded')
  const logo = oneOf(branding.logoScale || branding.pdv_logo_scale, ['small', 'medium', 'large'], 'medium')
  const opacity = Number(branding.watermarkOpacity || branding.pdv_watermark_opacity) || 10

  setStyle(root, '--pdv-watermark-opacity', String(Math.min(24, Math.max(5, opacity)) / 100))
  setStyle(root, '--pdv-logo-scale', logoWidths[logo])
  setStyle(root, '--pdv-ui-radius', cornerRadii[corners])
  setMark(root, 'data-pdv-theme', theme)
  setMark(root, 'data-pdv-density', density)
  setMark(root, 'data-pdv-corners', corners)
  applyAppearance(branding)
}
