import { sharedLists } from '../../../computer/host-ids'
import type { MasterKind, OwnLists, Source } from './travel'

/** Filled at the start by the subsystems whose records the Host's copy carries. */
export const masterSources: Source[] = []

/** In the order in which they are taken over. */
export const masterKinds: (MasterKind | OwnLists)[] = []

export function carryRows(sources: readonly Source[], kinds: readonly (MasterKind | OwnLists)[]): void {
  masterSources.splice(0, masterSources.length, ...sources)
  masterKinds.splice(0, masterKinds.length, ...kinds)
  const shared = kinds.filter(kind => 'table' in kind).filter(kind => kind.sharesTable)
  sharedLists.splice(0, sharedLists.length, ...shared.map(({ section, table }) => ({ section, table: table.name })))
}
