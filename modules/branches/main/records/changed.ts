import { afterCatalogChange } from '../../../../main/catalog/after-change'
import { emitSyncedDataUpdated } from '../../../../main/changes/data-updated'
import { scheduleOperationalSync } from '../../../../main/changes/schedule'
import type { Copied } from './copy'
import type { RecordKind } from './match'

const reason = 'do ajuste de estoque e cadastro de produtos entre filiais'
const source = 'branch-transfer'

export const goodsChanged = (ids: readonly number[]): void =>
  afterCatalogChange({ ids: [...new Set(ids)], reason, source, images: true })

/** Stock goes to the other tills before everything else, and new products only with the catalog: it is asked for, too. */
export const goodsAdded = (): void => scheduleOperationalSync('do novo produto')

export function recordsCopied(kind: RecordKind, rows: readonly Copied[]): void {
  const ids = rows.map(({ id }) => id)
  if (kind === 'products') {
    goodsChanged(ids)
    if (rows.some(({ created }) => created)) goodsAdded()
  } else {
    scheduleOperationalSync(reason)
    emitSyncedDataUpdated({ source, applied: ids.length, scopes: [kind] })
  }
}
