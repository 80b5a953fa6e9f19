import { useRef } from 'react'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import { ListFoot } from '../frame/ListFoot'
import type { Branches } from '../frame/use-branches'
import { BasketColumn } from './BasketColumn'
import { CatalogTable } from './CatalogTable'
import { CatalogTools } from './CatalogTools'
import { CopyColumn } from './CopyColumn'
import { kindNames, type Mode } from './rows'
import { useCatalog } from './use-catalog'
import { useCopy } from './use-copy'
import { useReadGoods } from './use-read-goods'

/** What another company has: to copy its records, or to move goods between the two. */
export function CatalogPart({ screen, mode }: { screen: Branches; mode: Mode }) {
  const catalog = useCatalog(screen, mode)
  const { found, query, ask, chosen, choose, kind, pages } = catalog
  const copy = useCopy(() => {
    choose(new Map())
    catalog.load()
  })
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const disabled = copy.copying || screen.busy !== ''
  useListKeys({
    search,
    next: corner,
    turn: { page: query.page, pages, go: page => ask({ page }) },
    // Amounts that somebody typed are not put away by a key.
    onClear: mode === 'copy' && !disabled ? () => choose(new Map()) : undefined,
  })
  useSearchFocus([found, chosen], search)
  const goods = useReadGoods(catalog, disabled)
  const Column = mode === 'copy' ? CopyColumn : BasketColumn
  return (
    <>
      <div className="work listing" ref={mode === 'stock' ? goods : undefined}>
        <CatalogTools screen={screen} catalog={catalog} field={search} disabled={disabled} />
        {catalog.error ? (
          <RequestFailed error={catalog.error} onRetry={catalog.load} />
        ) : (
          <CatalogTable catalog={catalog} disabled={disabled} />
        )}
        <ListFoot
          list={catalog}
          name={mode === 'stock' ? 'produto(s) encontrados' : `${kindNames[kind]} encontrados`}
          total={found?.total}
          more={['Sincronização', found ? formatDateTimeShort(found.lastSync, 'Saldos da cópia local da loja') : '—']}
          loading={disabled || (catalog.loading && !found)}
        />
      </div>
      <Column screen={screen} catalog={catalog} copy={copy} search={search} corner={corner} />
    </>
  )
}
