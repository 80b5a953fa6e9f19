/*
 * Shows what a trade starts with and, on request, writes it into the company's settings and
 * categories. A preview and an applied preset give the same kind of answer, told apart by applied.
 */
import { businessPreset } from '../../common/company/business-profiles'
import { foldSearchText } from '../../common/text'
import { byOwnerOnHost } from '../access/guards'
import { ensureProductCategory } from '../catalog/categories'
import { changeCompanyRecord } from '../company/record/change'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { getSetting, settingsMap } from '../frame/settings'
import { state } from '../frame/state'
import { publicSettings } from '../settings/page-access'

/** What a trade usually starts with; applied, it becomes the company's own settings and categories. */
export function segmentPreset({ segment = 'market', apply = false }: { segment?: string; apply?: boolean } = {}) {
  const preset = businessPreset(segment)
  if (apply) applyPreset({ segment, preset })
  // The settings are read after the storing, so the reply shows the new values, cut down to what a
  // page may see.
  return { ...preset, segment, applied: apply, settings: publicSettings(settingsMap()) }
}

/**
 * Wraps the storing alone, which leaves the preview open to callers who may not apply.
 */
const applyPreset = byOwnerOnHost('As configurações compartilhadas da empresa', storePreset)

function storePreset({ segment, preset }: { segment: string; preset: ReturnType<typeof businessPreset> }): void {
  const { db } = state
  db.transaction(() => {
    // Service and scale are set either way. Expiry notices are switched on but not off, and an
    // empty tax code keeps the stored one.
    const changes = {
      business_segment: segment,
      company_activity_type: preset.service ? 'services' : 'commerce',
      scale_enabled: preset.scale ? '1' : '0',
      expiry_notifications_enabled: preset.expiry ? '1' : getSetting('expiry_notifications_enabled'),
      default_ncm: preset.defaultNcm || getSetting('default_ncm'),
      default_cfop_same_state_third_party: preset.cfop || getSetting('default_cfop_same_state_third_party'),
    }
    changeCompanyRecord(changes)
    // Both sides are folded, so an existing "PADARIA" keeps "Padaria" from being added.
    const known = new Set(categoryNames().map(foldSearchText))
    for (const name of preset.categories)
      if (!known.has(foldSearchText(name))) ensureProductCategory(db, name, now(), state.currentOperator?.id)
  }).immediate()
}

/** Subcategories too: the name of one is taken. */
const categoryNames = () =>
  statement<{ name: string }>(state.db, "SELECT name FROM categories WHERE COALESCE(deleted_at, '') = ''")
    .all()
    .map(({ name }) => name)
