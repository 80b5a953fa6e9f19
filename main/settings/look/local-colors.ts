/*
 * Reads and saves the colours that one computer shows in place of the company's. Reading and
 * saving share one merge: the stored company colours form the base, and this computer's own JSON
 * overrides lie on top. A save checks the whole patch, compares it with what the editor had
 * loaded, writes the overrides alone and then announces the branding, so the company's rows stay
 * as they are.
 */
import {
  defaultTenantColors,
  isHexColor,
  normalizeHexColor,
  type TenantColors,
  tenantColorFields,
} from '../../../common/company/tenant-colors'
import { allowedValue } from '../../../common/settings/values'
import { brandingSettings, emitBrandingChanged, localColors, localColorsKey } from '../../company/branding'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'

/** What this computer shows: the company's colours as they are stored, under those that it chose itself. */
function effectiveColors(): TenantColors {
  // An emptied row is no colour, and an editor that starts with one could save nothing.
  const company = Object.fromEntries(
    tenantColorFields.map(({ key }) => [key, allowedValue(key, getSetting(key))]),
  ) as TenantColors
  // The later spread wins: a colour chosen here hides the company's, and one not chosen here
  // follows whatever the company stores later.
  return { ...company, ...localColors() }
}

const isCustomized = () => Object.keys(localColors()).length > 0

export function readLocalColors() {
  if (!state.currentOperator) throw new Error('Entre com seu PIN para personalizar este caixa.')
  return { values: effectiveColors(), customized: isCustomized(), branding: brandingSettings() }
}

function colorsOf(patch: unknown): Partial<TenantColors> {
  if (typeof patch !== 'object' || patch === null || Array.isArray(patch))
    throw new Error('Escolha as cores deste caixa.')
  return Object.fromEntries(
    Object.entries(patch).map(([key, value]) => {
      if (!Object.hasOwn(defaultTenantColors, key))
        throw new Error('Este ajuste permite somente as cores locais. Logo e dados da empresa pertencem ao Host.')
      const color = String(value ?? '').trim()
      if (!isHexColor(color)) throw new Error('Cor inválida. Use o formato #075BFF.')
      return [key, normalizeHexColor(color)]
    }),
  )
}

export type LocalColorsSave = { reset: true } | { patch: Partial<TenantColors>; expected: Partial<TenantColors> }

/** Colours for this computer alone, over the company's. Only over those that the editor had in front of it. */
export function saveLocalColors(request: LocalColorsSave) {
  if (!state.currentOperator?.id) throw new Error('Entre com seu PIN para alterar as cores deste caixa.')
  // An empty object means no overrides, so isCustomized turns false again. A reset needs no
  // expected values.
  if ('reset' in request && request.reset === true) setSetting(localColorsKey(), '{}')
  else {
    const { patch, expected } = request as Partial<Extract<LocalColorsSave, { patch: unknown }>>
    const chosen = colorsOf(patch)
    const current = effectiveColors()
    // A key absent from expected counts as stale, so a caller that sends no expected values cannot
    // save a colour.
    const known = (key: string) => Object.hasOwn(expected ?? {}, key)
    for (const key of Object.keys(chosen) as (keyof TenantColors)[])
      if (!known(key) || String(expected![key]) !== current[key])
        throw new Error('As cores foram alteradas em outra janela. Recarregue antes de salvar.')
    // Merging keeps earlier choices: saving only a menu colour leaves a primary colour chosen
    // before in place.
    setSetting(localColorsKey(), JSON.stringify({ ...localColors(), ...chosen }))
  }
  const branding = emitBrandingChanged()
  return { ok: true as const, local: true as const, values: effectiveColors(), branding, customized: isCustomized() }
}
