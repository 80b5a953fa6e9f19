import { type PosState, pos, setPosIfChanged, usePos } from '../../pos/state'
import { rendererApi } from '../../shell/client'
import { readSettings } from '../../shell/settings/read-settings'

type Given = Pick<PosState, 'businessProfile' | 'settings' | 'tables'>

/** Orders of this till go to a kitchen. */
export const isKitchenEnabled = ({ businessProfile, settings }: Omit<Given, 'tables'> = pos()): boolean =>
  businessProfile !== 'autoparts' && settings.restaurant_kitchen_enabled === '1'

/** A till that serves tables or a kitchen. Unknown until the settings have come. */
export const isRestaurant = (given: Given = pos()): boolean =>
  Object.keys(given.settings).length > 0 && (given.tables || isKitchenEnabled(given))

/** The shop's rules for its tills as they are now, as long as the page lives. */
export function keepSettingsKnown(): void {
  // Without them the till sells as a plain counter does.
  const read = () =>
    void readSettings()
      .then(settings => setPosIfChanged({ settings }))
      .catch(() => {})
  usePos.subscribe((now, before) => {
    const another = now.operator !== before.operator || now.companyScope !== before.companyScope
    if (now.operator && another) read()
  })
  window.addEventListener('quorvo:settings-changed', read)
  rendererApi.on('settings:host-managed-changed', read)
}
