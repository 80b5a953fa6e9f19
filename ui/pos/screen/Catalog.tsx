import { ChevronLeft, ChevronRight, PackageSearch, Star } from 'lucide-react'
import { Fragment, useEffect, useMemo } from 'react'
import { type Fields, idOf, isSet, textOf } from '../../../common/fields'
import { FiscalIssueProgress } from '../../fiscal/sale/FiscalIssueProgress'
import { errorMessage } from '../../shell/error-message'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { FoldedNotice } from '../../shell/kit/notices/FoldedNotice'
import { Notice } from '../../shell/kit/notices/Notice'
import { dismissToast, holdToast, notify, useToast } from '../../shell/kit/notices/notify'
import { useScreenOpen } from '../../shell/layout/shell'
import { useDebouncedValue } from '../../shell/use-debounced-value'
import { productQuantityMap } from '../../shell/words/sale/product-list'
import {
  loadProductsPage,
  narrowGrid,
  pageCount,
  soldByEnter,
  toggleChosenProduct,
  turnPage,
} from '../cart/product-grid'
import { checkoutPort, useSaleSubject } from '../checkout-port'
import { catalogGrid } from '../display'
import { pressFromSearch } from '../focus-search'
import { searchTextOf, stockToSell } from '../products'
import { type ProductGrid, usePos } from '../state'
import { useWindows } from '../windows'
import { ProductCard } from './ProductCard'
import { SearchField } from './SearchField'

/** What is sold: the search, the categories and one page of products. */
export function Catalog({
  keys,
  mayChoose,
  onLookup,
  children,
}: {
  keys: Record<string, string>
  /** Whether this operator may change which products the till shows. */
  mayChoose: boolean
  onLookup(): void
  children: React.ReactNode
}) {
  const { Search = Fragment, Shelves = Fragment, Word = Fragment } = useSaleSubject()
  return (
    <main className="catalog">
      <Search>
        <SearchField shortcut={keys.focus_product_search} onLookup={onLookup} />
      </Search>
      <Word>
        <Message keys={keys} />
      </Word>
      <Shelves>
        <Categories />
        <Pager />
        <Products mayChoose={mayChoose} />
      </Shelves>
      {children}
    </main>
  )
}

/** More than this does not fit beside the search. */
const longestNotice = 110

/** What just happened, beside the search; otherwise whether one can sell. */
function Message({ keys }: { keys: Record<string, string> }) {
  const toast = useToast()
  const name = usePos(state => state.operator?.name)
  const open = usePos(state => state.cashSession !== null || !state.cashKnown)
  const note = useWindows(state => state.fiscalProgress)
  // The note on its way says the same as the message that the sale is stored, and more.
  if (note && (!toast || toast.message.includes(note.saleNumber))) return <FiscalIssueProgress state={note} />
  if (toast && toast.message.length > longestNotice)
    return (
      <FoldedNotice type={toast.type ?? 'success'} words={toast.message} onRead={holdToast} onClose={dismissToast}>
        {toast.message}
      </FoldedNotice>
    )
  if (toast)
    return (
      <Notice type={toast.type ?? 'success'} onClose={dismissToast}>
        {toast.message}
      </Notice>
    )
  const hints = [
    `Operador: ${name ?? '—'}`,
    keys.focus_product_search && `${keys.focus_product_search} buscar`,
    keys.finish_sale && `${keys.finish_sale} finalizar`,
  ]
  const Document = checkoutPort.Document ?? Fragment
  return (
    <Document>
      <p className="two ready">
        <small>{open ? 'CAIXA PRONTO PARA VENDER' : 'CAIXA FECHADO'}</small>
        {open ? hints.filter(Boolean).join(' • ') : 'Abra o seu caixa para começar a vender.'}
      </p>
    </Document>
  )
}

const sortNames = { best_sellers: 'Mais vendidos', custom: 'Escolhidos', all: 'Todos' } as const

function Categories() {
  const categories = usePos(state => state.categories)
  const { category, collection, gender } = usePos(state => state.grid)
  const fashion = usePos(state => state.fashion)
  const sort = usePos(state => state.display.sort)
  const shown = usePos(state => state.display.showCategories)
  if (!shown) return <div className="tabs" />
  const pick = (label: string, pressed: boolean, change: Partial<ProductGrid>, key: string = label) => (
    <button
      key={key}
      type="button"
      aria-pressed={pressed}
      onMouseDown={pressFromSearch}
      onClick={() => narrowGrid(change)}
    >
      {label}
    </button>
  )
  const none = { category: '', collection: '', gender: '' }
  return (
    <fieldset className="tabs" aria-label="Categorias">
      {pick(sortNames[sort], !category && !collection && !gender, none)}
      {fashion.genders.map(({ value }) =>
        pick(value, gender === value, { gender: gender === value ? '' : value }, `gender:${value}`),
      )}
      {fashion.collections.map(({ value }) =>
        pick(value, collection === value, { collection: collection === value ? '' : value }, `collection:${value}`),
      )}
      {categories.map(row => {
        const name = textOf(row.name)
        return pick(name, category === name, { category: name }, String(row.id))
      })}
    </fieldset>
  )
}

function Pager() {
  const page = usePos(state => state.grid.wantedPage)
  const pages = usePos(pageCount)
  return (
    <div className="pager">
      <IconButton
        icon={ChevronLeft}
        label="Página anterior"
        disabled={page <= 1}
        onMouseDown={pressFromSearch}
        onClick={() => turnPage(-1)}
      />
      {page} de {pages}
      <IconButton
        icon={ChevronRight}
        label="Próxima página"
        disabled={page >= pages}
        onMouseDown={pressFromSearch}
        onClick={() => turnPage(1)}
      />
    </div>
  )
}

function Products({ mayChoose }: { mayChoose: boolean }) {
  const typed = usePos(state => state.search)
  const search = useDebouncedValue(typed, 140)
  const grid = usePos(state => state.grid)
  const display = usePos(state => state.display)
  const area = usePos(state => state.areaCategories)
  const cart = usePos(state => state.draft.cart)
  const maySellOut = usePos(state => state.allowNegativeStock)
  const { wantedPage, category, collection, gender, revision } = grid

  // biome-ignore lint/correctness/useExhaustiveDependencies: another search begins on its first page.
  useEffect(() => narrowGrid({}), [search])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is read from the state that these belong to.
  useEffect(() => loadProductsPage(search), [search, wantedPage, category, collection, gender, revision, display, area])

  const inCart = useMemo(() => productQuantityMap(cart), [cart])
  // Figures may be a scanner's: until they rest, nothing moves under a finger.
  const rests = typed === search || /^\d+$/.test(typed)
  const rows = useMemo(() => (rests ? grid.rows : narrowed(grid.rows, typed)), [grid.rows, typed, rests])
  // Only of an answer to this very text is it known.
  const known = typed.trim() !== '' && typed === search && !grid.loading && grid.page === 1
  const meant = useMemo(() => (known ? soldByEnter(grid, typed) : undefined), [known, grid, typed])
  const { columns, rows: lines } = catalogGrid(display)
  const layout = { '--columns': columns, '--rows': lines } as React.CSSProperties

  if (!grid.loaded)
    return (
      <div className="products" style={layout} aria-busy="true">
        {Array.from({ length: columns * lines }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: places without contents.
          <span key={index} className="product skeleton" />
        ))}
      </div>
    )
  const narrowedDown =
    grid.error || typed || category || collection || gender || area.length || display.sort === 'custom'
  if (!rows.length && !narrowedDown) return <NoProducts />
  if (!rows.length)
    return (
      <div className="products none">
        <EmptyState
          icon={PackageSearch}
          title={typed ? 'Nenhum produto encontrado' : 'Nenhum produto aqui'}
          text={
            typed ? 'Confira o código ou procure por outra palavra.' : 'Escolha outra categoria ou busque pelo nome.'
          }
        />
      </div>
    )

  const starred = mayChoose && display.sort === 'custom'
  return (
    <div className="products" style={layout}>
      {rows.map((product, index) => {
        const card = (
          <ProductCard
            key={idOf(product.id)}
            product={product}
            inCart={inCart.get(idOf(product.id)) ?? 0}
            selected={grid.selected < 0 ? product === meant : index === grid.selected}
            soldOut={!maySellOut && stockToSell(product) <= 0}
            listed={display.model === 'reference'}
            withPhoto={display.productImageSize !== 'none'}
            withCode={display.showProductCodes}
          />
        )
        if (!starred) return card
        return (
          <div key={idOf(product.id)} className="starred">
            {card}
            <ChosenStar product={product} />
          </div>
        )
      })}
    </div>
  )
}

/** A shop's first day. */
function NoProducts() {
  const mayRegister = useScreenOpen('/produtos')
  return (
    <div className="products none">
      <EmptyState
        icon={PackageSearch}
        title="Nenhum produto cadastrado"
        text="O que for cadastrado em Produtos aparece aqui para vender."
      >
        {mayRegister && (
          <a className="btn" href="#/produtos">
            Abrir Produtos
          </a>
        )}
      </EmptyState>
    </div>
  )
}

function ChosenStar({ product }: { product: Fields }) {
  const chosen = isSet(product.favorite)
  return (
    <button
      type="button"
      className="icon-btn"
      aria-pressed={chosen}
      title={chosen ? 'Retirar dos escolhidos' : 'Mostrar entre os escolhidos'}
      onClick={() =>
        toggleChosenProduct(product).catch(failure =>
          notify(errorMessage(failure, 'Não foi possível alterar os produtos escolhidos.'), 'error'),
        )
      }
    >
      <Icon of={Star} />
    </button>
  )
}

/** Until the answer for the typed text comes, what is on the screen is narrowed; nothing fitting changes nothing. */
function narrowed(rows: Fields[], typed: string): Fields[] {
  const words = typed.toLocaleLowerCase('pt-BR').split(/\s+/).filter(Boolean)
  const fitting = rows.filter(row => {
    const text = searchTextOf(row)
    return words.every(word => text.includes(word))
  })
  return fitting.length ? fitting : rows
}
