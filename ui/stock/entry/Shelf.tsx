/*
 * Shows one page of the active products as cards to press, narrowed by a search text and a
 * category. Text, category and page size make up a question, and the page number only counts for
 * the question under which it was turned. The rows that come back are spread into offers, and
 * those that take goods can be added one by one or as a whole page. What has arrived is kept by
 * the caller: presses and read codes go out through the callbacks, and the `arrived` map comes
 * back to mark the cards.
 */
import { type Ref, useState } from 'react'
import { idOf, textOf } from '../../../common/fields'
import { stockPackageLabel } from '../../../common/pricing/boxes'
import { baseUnitOf, salePackageUnit, sellsByPackage } from '../../../common/pricing/package'
import { Photo } from '../../pos/screen/ProductCard'
import { type Offer, offersOf } from '../../sales/actions/goods/lines'
import { useTypedGoods } from '../../sales/actions/goods/use-typed-goods'
import { Button } from '../../shell/kit/buttons/Button'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import { useDebouncedValue } from '../../shell/use-debounced-value'
import { formatQuantity3 } from '../../shell/words/formats'
import { type SupplierNames, sizeOf, takesGoods } from './draft'

type ShelfProps = {
  search: Ref<HTMLInputElement>
  /** How many of each arrived, by key. */
  arrived: ReadonlyMap<string, number>
  /**
   * By supplier id. A card whose supplier is not in here just leaves the name out.
   */
  suppliers: SupplierNames
  /** A code that was read. */
  onRead(offer: Offer): void
  /** A press: in, or out again. */
  onToggle(offer: Offer): void
  /**
   * Gets every receivable offer of the shown page, those that arrived already included, so the
   * receiver has to pass over these, as `add` in use-stock-entry does.
   */
  onAll(offers: Offer[]): void
}

/** The catalog, to press on what arrived. */
export function Shelf({ search, arrived, suppliers, onRead, onToggle, onAll }: ShelfProps) {
  // `goods` becomes the ref of the whole section, and the rest of what the hook returns is spread
  // onto the search input.
  const { goods, ...typed } = useTypedGoods(onRead)
  // The text has to rest for 260 ms before it is searched, so that not every letter sends a
  // request. It is trimmed first: a space typed at the end asks nothing new.
  const wanted = useDebouncedValue(typed.value.trim(), 260)
  const [category, setCategory] = useState('')
  const [pageSize, setPageSize] = useState(60)
  // Another question begins on its first page.
  const question = JSON.stringify([wanted, category, pageSize])
  // The page is stored along with its question instead of being reset by an effect. On page 3 of
  // one category, choosing another makes the stored question differ, and `page` is 1 in that same
  // render, so page 3 of the new category is never requested. Returning to the old question finds
  // page 3 again, unless a page was turned in between.
  const [at, turn] = useState({ question, page: 1 })
  const page = at.question === question ? at.page : 1
  const categories = useRequest('db:list', { table: 'categories', limit: 10_000 })
  const found = useRequest('db:page', {
    table: 'products',
    page,
    pageSize,
    search: wanted,
    filters: { category, active: 1 },
  })
  // Undefined until there is data, which keeps the "nothing found" text away before the first
  // answer. The total counts products while the cards show offers, so the two numbers can differ.
  const offers = found.data?.rows.flatMap(offersOf)
  const total = found.data?.total ?? 0
  const receivable = offers?.filter(takesGoods) ?? []

  return (
    <section className="work listing" aria-label="Produtos encontrados" ref={goods}>
      <div className="tools">
        <SearchInput {...typed} ref={search} autoFocus placeholder="Nome, código, barras ou SKU" />
        <select
          className="input"
          aria-label="Categoria"
          value={category}
          onChange={event => setCategory(event.target.value)}
        >
          <option value="">Todas as categorias</option>
          {categories.data
            ?.filter(({ active, parent_id }) => active !== 0 && !parent_id)
            .map(({ id, name }) => (
              <option key={String(id)}>{textOf(name)}</option>
            ))}
        </select>
        <Button look="ghost" busy={found.busy && 'Buscando...'} onClick={found.reload}>
          Buscar
        </Button>
      </div>
      <Notice of={categories} />
      <div className="over-shelf">
        <span>
          <b>{total.toLocaleString('pt-BR')} produto(s)</b> • {category || 'Todas as categorias'}
          {wanted && ` • busca: ${wanted}`}
        </span>
        <span className="quiet">Toque em um item para adicionar ou retirar.</span>
        <Button look="ghost" disabled={found.busy || !receivable.length} onClick={() => onAll(receivable)}>
          Adicionar página ({receivable.length})
        </Button>
      </div>
      {offers?.length ? (
        <div className="rows shelf" aria-busy={found.busy || undefined}>
          {offers.map(offer => (
            <Card
              key={offer.key}
              offer={offer}
              supplier={suppliers.get(idOf(offer.product.supplier_id))}
              arrived={arrived.get(offer.key)}
              onPress={() => onToggle(offer)}
            />
          ))}
        </div>
      ) : found.error ? (
        <RequestFailed error={found.error} onRetry={found.reload} />
      ) : (
        offers && <EmptyState title="Nenhum produto encontrado" text="Troque a categoria ou limpe a pesquisa." />
      )}
      <footer className="foot">
        <Pagination
          page={page}
          pages={found.data?.pages ?? 1}
          total={total}
          pageSize={pageSize}
          sizes={[30, 60, 100]}
          loading={found.busy}
          onPage={next => turn({ question, page: next })}
          onSize={setPageSize}
        />
      </footer>
    </section>
  )
}

/**
 * `arrived` is undefined for what is not in the delivery. A quantity of 0 still is in it, which is
 * why the card compares with undefined and doesn't test for truth.
 */
type CardProps = { offer: Offer; supplier: string | undefined; arrived: number | undefined; onPress(): void }

function Card({ offer, supplier, arrived, onPress }: CardProps) {
  const { product, unit, stock } = offer
  const boxes = sellsByPackage(product)
  // Parts that are empty, false or undefined are filtered out before joining, so no stray
  // separators are left.
  const about = [
    textOf(sizeOf(offer)?.name),
    textOf(product.category) || 'Sem categoria',
    boxes && `entrada em ${salePackageUnit(product)} ou ${baseUnitOf(product)} avulso`,
    supplier,
  ]
    .filter(Boolean)
    .join(' • ')
  // A combo or service stays visible but can't be pressed, and its title then gives the reason in
  // place of the description.
  const fits = takesGoods(offer)
  return (
    <button
      type="button"
      className="product"
      aria-pressed={arrived !== undefined}
      disabled={!fits}
      title={fits ? about : 'Receba os produtos físicos: combos e serviços não têm estoque próprio.'}
      onClick={onPress}
    >
      <Photo product={product} />
      <span className="name">{textOf(product.name)}</span>
      <small>{about}</small>
      <span className="price">
        <small>estoque {boxes ? stockPackageLabel(product) : `${formatQuantity3(stock)} ${unit}`}</small>
      </span>
      {arrived !== undefined && <span className="tag">{formatQuantity3(arrived)}</span>}
    </button>
  )
}
