import { type ListKeys, useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import type { Deliveries } from './use-deliveries'

/** The keys of the part that is open. In a dialog of the till the screen hears them itself. */
export function usePartKeys({ keys }: Deliveries, own: ListKeys): void {
  useListKeys(own)
  keys.current = own
}
