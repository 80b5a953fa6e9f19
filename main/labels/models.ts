/*
 * Reads and saves the named label models, kept as JSON in two settings: one for the company and
 * one for this computer alone. Saving picks the list by the computer's role and puts the model at
 * its end. Reading joins both lists, and the answer to a save is such a fresh reading.
 */
import { storedList } from '../../common/json'
import type { LabelProfile, LabelRequest } from '../../common/printing/labels'
import { scheduleOperationalSync } from '../changes/schedule'
import { deviceRoleState } from '../computer/role'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { emitHostManagedSettingsChanged } from '../settings/host-settings'
import { keepLabels } from './current'
import { normalizeLayout, savedConfig } from './layout'

type ModelList = 'label_profiles_v368' | 'label_own_profiles'

/**
 * Entries without a name or a config are passed over, and so are gone from the stored list after
 * its next save.
 */
const modelsIn = (list: ModelList): LabelProfile[] =>
  storedList<LabelProfile>(getSetting(list)).filter(model => model?.name && model.config)

const without = (models: readonly LabelProfile[], name: string) => models.filter(model => model.name !== name)

/** The company's models, and this computer's own in place of those of the same name. */
export function labelModels(): LabelProfile[] {
  const own = modelsIn('label_own_profiles')
  const names = new Set(own.map(({ name }) => name))
  return [...modelsIn('label_profiles_v368').filter(({ name }) => !names.has(name)), ...own]
}

/** The Host's models are the company's; those of any other computer stay there. */
export function saveLabelProfile({ name: given, config = {} }: { name: string; config?: LabelRequest }): {
  profiles: LabelProfile[]
} {
  // Shortened before it is compared: names that agree in their first 70 characters are one model.
  const name = String(given ?? '')
    .trim()
    .slice(0, 70)
  if (!name) throw new Error('Dê um nome ao modelo.')
  const model = { name, config: savedConfig(config) }
  const { isHost } = deviceRoleState()
  const list: ModelList = isHost ? 'label_profiles_v368' : 'label_own_profiles'
  // The model being replaced does not count. With 30 stored, one of them can be saved again, but a
  // new name is refused.
  const others = without(modelsIn(list), name)
  if (others.length >= 30) throw new Error('Limite de 30 modelos por empresa.')
  state.db.transaction(() => {
    setSetting(list, JSON.stringify([...others, model]))
    // One from the time when this computer was no Host would hide it.
    if (isHost) setSetting('label_own_profiles', JSON.stringify(without(modelsIn('label_own_profiles'), name)))
    keepLabels(config, normalizeLayout(config))
  })()
  // Announced after the transaction, when the new list is already stored.
  if (isHost) {
    emitHostManagedSettingsChanged([list], 'label-profile-save')
    scheduleOperationalSync('host-settings-changed')
  }
  return { profiles: labelModels() }
}
