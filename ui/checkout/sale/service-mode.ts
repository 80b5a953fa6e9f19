import { type PosState, pos } from '../../pos/state'

type Given = Pick<PosState, 'businessProfile' | 'settings'>

/** Orders of this till go to a kitchen. */
export const isKitchenEnabled = ({ businessProfile, settings }: Given = pos()): boolean =>
  businessProfile !== 'autoparts' && settings.restaurant_kitchen_enabled === '1'

export const areTablesEnabled = ({ businessProfile, settings }: Given = pos()): boolean =>
  businessProfile !== 'autoparts' && settings.tables_commands_enabled !== '0'

/** A till that serves tables or a kitchen. Unknown until the settings have come. */
export const isRestaurant = (given: Given = pos()): boolean =>
  Object.keys(given.settings).length > 0 && (areTablesEnabled(given) || isKitchenEnabled(given))
