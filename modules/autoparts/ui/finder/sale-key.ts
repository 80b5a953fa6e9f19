import { type PosState, pos } from '../../../../ui/pos/state'

/** Tells one sale from the next, also within one tab. */
export const saleKey = ({ activeTabId, draft }: Pick<PosState, 'activeTabId' | 'draft'> = pos()): string =>
  `${activeTabId}:${draft.startedAt}`
