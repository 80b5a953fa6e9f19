import { afterCatalogChange } from '../../../../main/catalog/after-change'
import { emitSyncedDataUpdated } from '../../../../main/changes/data-updated'
import { scheduleOperationalSync } from '../../../../main/changes/schedule'
import type { RecordKind } from './match'

const reason = 'do ajuste de estoque e cadastro de produtos entre filiais'
const source = 'branch-transfer'

export const goodsChanged = (ids: readonly number[]): void =>
  afterCatalogChange({ ids: [...new Set(ids)], reason, source, images: true })

export function recordsChanged(kind: RecordKind, ids: readonly number[]): void {
  if (kind === 'products') goodsChanged(ids)
  else {
    scheduleOperationalSync(reason)
    emitSyncedDataUpdated({ source, applied: ids.length, scopes: [kind] })
  }
}
