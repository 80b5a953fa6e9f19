import {
  ensureContrast,
  mixColor,
  readableTextColor,
  relativeLuminance,
  rgbText,
} from '../../../common/company/contrast'
import { normalizeTenantColors } from '../../../common/company/tenant-colors'

/** Custom properties by name: what the style sheets' colours are made of. */
export type Palette = Readonly<Record<`--${string}`, string>>

/** Every colour of the program from the company's six, each text readable on what it stands on. */
export function computePalette495(record: Readonly<Record<string, unknown>>): Palette {
  const colors = normalizeTenantColors(record)
  const primary = colors.tenant_primary_color
  const secondary = colors.tenant_secondary_color
  const accent = colors.tenant_accent_color
  const background = colors.tenant_surface_color
  const panel = colors.tenant_panel_color
  const menu = colors.tenant_menu_color
  const text = readableTextColor(panel)
  const menuText = readableTextColor(menu)

  // States keep their meaning in every company; only their lightness follows the panel.
  const stateOf = (color: string) => {
    const soft = mixColor(panel, color, 0.12)
    return { soft, color: ensureContrast(color, soft, 6.5) }
  }
  const danger = stateOf('#e5484d')
  const warning = stateOf('#bc7900')
  const success = stateOf('#13845b')

  return {
    '--pdv-color-scheme': relativeLuminance(panel) < 0.3 ? 'dark' : 'light',
    '--pdv-background': background,
    '--pdv-background-text': readableTextColor(background),
    '--pdv-panel': panel,
    '--pdv-text': text,
    '--pdv-muted': ensureContrast(mixColor(panel, text, 0.65), panel),
    '--pdv-line': mixColor(panel, text, 0.2),
    '--pdv-menu': menu,
    '--pdv-menu-text': menuText,
    '--pdv-menu-muted': ensureContrast(mixColor(menu, menuText, 0.65), menu),
    '--pdv-menu-active-text': ensureContrast(primary, mixColor(menu, primary, 0.12)),
    '--pdv-action': ensureContrast(primary, '#ffffff', 4.7),
    '--pdv-on-action': '#ffffff',
    '--pdv-brand-text': ensureContrast(primary, mixColor(panel, primary, 0.08), 4.8),
    '--tenant-primary-rgb': rgbText(primary),
    // Read on its own tint and on the bare panel.
    '--ui488-secondary-ink': ensureContrast(ensureContrast(secondary, mixColor(panel, secondary, 0.1)), panel),
    '--pdv-accent': accent,
    '--pdv-on-accent': readableTextColor(accent),
    '--pdv-success': success.color,
    '--pdv-success-soft': success.soft,
    '--pdv-warning': warning.color,
    '--pdv-warning-soft': warning.soft,
    '--pdv-danger': danger.color,
    '--pdv-danger-soft': danger.soft,
  }
}

const palettes = new Map<string, Palette>()
const mostPalettes = 24

/** A colour picker asks at every movement. */
export function cachedPalette(record: Readonly<Record<string, unknown>>): Palette {
  const key = Object.values(normalizeTenantColors(record)).join('|')
  let palette = palettes.get(key)
  if (!palette) {
    palette = computePalette495(record)
    if (palettes.size >= mostPalettes) palettes.delete(palettes.keys().next().value!)
    palettes.set(key, palette)
  }
  return palette
}
