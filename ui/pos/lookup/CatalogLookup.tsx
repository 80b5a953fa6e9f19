/*
 * Shows a dialog that searches the catalogue page by page and sets the facts of one highlighted
 * product beside the list. The typed text is debounced and, with the page number, makes the
 * request; the rows that come back, with products saved here laid over them, fill the list. One
 * highlighted index decides which product the facts, the edit form, the transactions and the cart
 * button work on. Mouse and keyboard both move that index through pick and turn, which keep it and
 * the page within range.
 */
import { PackageSearch, ShoppingCart } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { sellsByPackage } from '../../../common/pricing/package'
import { Button } from '../../shell/kit/buttons/Button'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Line } from '../../shell/kit/figures/Line'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { isManagement } from '../../shell/layout/access'
import { useRequest } from '../../shell/request'
import { pressesButton } from '../../shell/shortcuts/belongs-to-field'
import { useDebouncedValue } from '../../shell/use-debounced-value'
import { formatQuantity3 } from '../../shell/words/formats'
import { ProductTransactionsDialog } from '../../stock/transactions/ProductTransactionsDialog'
import { addToCart } from '../cart/add-to-cart'
import { useSaleSubject } from '../checkout-port'
import { isMeasured, parsePieces } from '../measures'
import { posProduct, replaceProduct, stockToSell } from '../products'
import { Photo, shownPrice, unitSuffix } from '../screen/ProductCard'
import { usePos } from '../state'
import { QuickEdit } from './QuickEdit'

/**
 * Besides sizing the request, this gives the row that is highlighted when somebody pages
 * backwards: the last of a full page, index 11.
 */
const pageSize = 12

/** What is only weighed is asked for its weight, and has no field for a number of pieces. */
const isSoldByPiece = (product: Fields): boolean => !isMeasured(product) || sellsByPackage(product)

/** Looks at products without selling them: price, stock, place. Only the button puts one into the sale. */
export function CatalogLookup({ mayEdit, onClose }: { mayEdit: boolean; onClose(): void }) {
  const [search, setSearch] = useState('')
  const [page, setPage] = useState(1)
  // An index into the rows of the current page, not a product id. It may point past a short page,
  // so read the product through selected.
  const [highlighted, setHighlighted] = useState(0)
  // Products saved in this dialog, by id. They cover the fetched row of the same id for as long as
  // the dialog stays mounted.
  const [changed, setChanged] = useState<Record<number, Fields>>({})
  // Kept as text, so that an unfinished figure such as "1," can stand in the field; add turns it
  // into a number.
  const [quantity, setQuantity] = useState('1')
  const [editing, setEditing] = useState(false)
  const [transactions, showTransactions] = useState(false)
  const manages = usePos(({ operator }) => operator !== null && isManagement(operator))
  const list = useRef<HTMLDivElement>(null)
  const query = useDebouncedValue(search, 140)
  const found = useRequest('pos:products-page', { page, pageSize, search: query, sort: 'all' })

  // A saved product goes before the fetched row, which may still hold the values from before the
  // edit. Without data there are no rows.
  const rows = (found.data?.rows ?? []).map(row => changed[row.id] ?? posProduct(row))
  // With 5 rows and index 11 this takes row 4. With no rows the index becomes -1 and selected is
  // undefined, which hides the details.
  const selected = rows[Math.min(highlighted, rows.length - 1)]

  // biome-ignore lint/correctness/useExhaustiveDependencies: another search begins on its first page.
  useEffect(() => {
    // This waits for the debounced text, so page and highlight stay put between key presses. Page
    // 3 of the old search may not exist in the new one.
    setPage(1)
    setHighlighted(0)
  }, [query])

  function pick(index: number) {
    // The order of the two limits matters: with no rows the inner one gives -1 and the outer one
    // lifts it to 0. At either end of the page a further step stays on the same row.
    const to = Math.max(0, Math.min(rows.length - 1, index))
    setHighlighted(to)
    // An open form and a typed quantity belong to the product that is being left. Kept, a 12 meant
    // for one product would be added of the next.
    setEditing(false)
    setQuantity('1')
    // The row is found by counting buttons, so the list must hold one button for each row, in the
    // same order. Another button inside it would shift the count.
    list.current?.querySelectorAll('button')[to]?.scrollIntoView({ block: 'nearest' })
  }

  function turn(to: number, last = false) {
    // Until data is there only page 1 counts as existing, so a key pressed too early cannot ask
    // for a page beyond the end.
    const pages = found.data?.pageCount ?? 1
    if (to < 1 || to > pages) return
    setPage(to)
    // Paging back goes on from the bottom of the page before, as if moving up through one long
    // list. If that page has fewer rows, selected falls back to its last one.
    setHighlighted(last ? pageSize - 1 : 0)
    list.current?.scrollTo({ top: 0 })
  }

  /** The list has the arrow keys while somebody goes on typing. */
  function resultsKeyboard(event: KeyboardEvent) {
    // The selector repeats the label given to the search field below; whoever changes one must
    // change the other.
    const inSearch = (event.target as HTMLElement).matches('input[aria-label="Buscar no catálogo"]')
    // Keys from the quantity field or the edit form also bubble up to the dialog. They keep their
    // own meaning there.
    if (!inSearch && !list.current?.contains(event.target as Node)) return
    if (pressesButton(event, event.target as Element)) return
    // The moves need no range checks of their own: turn refuses a page outside the list and pick
    // stops at the first and last row.
    const moves: Record<string, () => void> = {
      PageDown: () => turn(page + 1),
      PageUp: () => turn(page - 1, true),
      ArrowDown: () => pick(highlighted + 1),
      ArrowRight: () => pick(highlighted + 1),
      ArrowUp: () => pick(highlighted - 1),
      ArrowLeft: () => pick(highlighted - 1),
      Home: () => pick(0),
      End: () => pick(rows.length - 1),
      Enter: () => pick(highlighted),
    }
    const move = moves[event.key]
    // Within a text these keys move the cursor.
    const inText = inSearch && search && ['Home', 'End', 'ArrowLeft', 'ArrowRight'].includes(event.key)
    if (!move || inText) return
    // Done only once a move is certain, since letters and other keys must still reach the field.
    event.preventDefault()
    // The results of another page are others: the one that had the focus is gone with it.
    event.currentTarget.querySelector('input')?.focus()
    move()
    // One price after the other: the next scan takes the place of this one.
    if (inSearch && event.key === 'Enter') (event.target as HTMLInputElement).select()
  }

  function add(product: Fields) {
    // Weighed goods go without a number of pieces. An emptied field or an unreadable figure gives
    // 0 or NaN, and both become 1; "2,5" gives 2.5.
    const pieces = isSoldByPiece(product) ? parsePieces(quantity) || 1 : undefined
    // Only an explicit false keeps the dialog open, so that the quantity can be typed again.
    if (addToCart(product, undefined, { pieces, quantityConfirmed: true }) !== false) onClose()
  }

  return (
    <>
      <Modal title="Consultar catálogo" extraWide className="lookup" onClose={onClose} onKeyDown={resultsKeyboard}>
        <div className="found">
          <SearchInput
            label="Buscar no catálogo"
            placeholder="Nome, código, marca ou categoria"
            value={search}
            onChange={setSearch}
            autoFocus
          />
          <div className="menu" ref={list}>
            {!found.data && <Loading />}
            {found.data && !rows.length && (
              <EmptyState icon={PackageSearch} title="Nenhum produto encontrado" text="Procure por outra palavra." />
            )}
            {rows.map((product, index) => (
              <MenuEntry
                key={idOf(product.id)}
                small={[product.sku, product.barcode, product.category].map(textOf).filter(Boolean).join(' • ')}
                amount={shownPrice(product)}
                aria-current={product === selected ? 'step' : undefined}
                onClick={() => pick(index)}
              >
                {textOf(product.name)}
              </MenuEntry>
            ))}
          </div>
          <Pagination
            page={page}
            pages={found.data?.pageCount ?? 1}
            pageSize={pageSize}
            total={found.data?.total ?? 0}
            onPage={to => turn(to)}
          />
        </div>
        {selected && (
          <section className="details" aria-label={textOf(selected.name)}>
            {editing ? (
              <QuickEdit
                key={idOf(selected.id)}
                product={selected}
                onCancel={() => setEditing(false)}
                onSaved={row => {
                  const product = replaceProduct(row)
                  // Builds on the latest known products, so an earlier edit of another product is
                  // kept.
                  setChanged(known => ({ ...known, [idOf(product.id)]: product }))
                  setEditing(false)
                }}
              />
            ) : (
              <ProductFacts product={selected} />
            )}
            {!editing && (
              <div className="actions">
                {mayEdit && <Button onClick={() => setEditing(true)}>Editar produto</Button>}
                {manages && (
                  <Button
                    title="Ver todas as transações, vendas, custos e lucro"
                    onClick={() => showTransactions(true)}
                  >
                    Transações
                  </Button>
                )}
                {isSoldByPiece(selected) && (
                  <input
                    className="input"
                    aria-label="Quantidade"
                    inputMode="decimal"
                    value={quantity}
                    onFocus={event => event.currentTarget.select()}
                    onChange={event => setQuantity(event.target.value.replace(/[^\d.,]/g, ''))}
                    onKeyDown={event => {
                      if (event.key !== 'Enter') return
                      // Whatever is refused is typed anew.
                      event.currentTarget.select()
                      // The dialog's own key handler passes over this field, so Enter adds the
                      // product here instead of picking a row. The text is selected first because
                      // adding may close the dialog.
                      add(selected)
                    }}
                  />
                )}
                <Button look="primary" icon={ShoppingCart} onClick={() => add(selected)}>
                  Adicionar ao carrinho
                </Button>
              </div>
            )}
          </section>
        )}
      </Modal>
      {transactions && selected && (
        <ProductTransactionsDialog product={selected} onClose={() => showTransactions(false)} />
      )}
    </>
  )
}

function ProductFacts({ product }: { product: Fields }) {
  // The subject of the sale may bring a component for further details; without one, nothing is
  // drawn below the facts.
  const { ProductDetails } = useSaleSubject()
  // Facts without a value are dropped. Stock stays even at 0, because its text is never empty; a
  // ready-made fraction label goes before the figure with its unit.
  const facts = [
    ['Código', textOf(product.sku)],
    ['Código de barras', textOf(product.barcode)],
    [
      'Estoque',
      textOf(product.fraction_stock_label) || `${formatQuantity3(stockToSell(product))} ${textOf(product.unit)}`,
    ],
    ['Categoria', textOf(product.category)],
    ['Marca', textOf(product.brand)],
    ['Local', textOf(product.location)],
  ].filter(([, value]) => value)
  return (
    <>
      <div className="picture">
        <Photo key={idOf(product.id)} product={product} />
      </div>
      <h3>{textOf(product.name)}</h3>
      <p className="sum">
        <small>R$</small> <b>{shownPrice(product)}</b>
        {unitSuffix(product)}
      </p>
      <dl className="bill">
        {facts.map(([name, value]) => (
          <Line key={name} name={name}>
            {value}
          </Line>
        ))}
      </dl>
      {ProductDetails && <ProductDetails product={product} />}
    </>
  )
}
