/*
 * Turns the loaded products into table lines and reports what is done to them. Rows and loading
 * state come from `list`, the marks and the chosen line from the parent, so the table itself
 * remembers neither. Opening a line, pressing the product's name and reading a code each lead to a
 * different callback. The four figure columns share one builder, which takes its values from
 * `productFigures`.
 */
import { type ReactNode, useMemo } from 'react'
import { isSet } from '../../../common/fields'
import { sellsByPackage } from '../../../common/pricing/package'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { useScans } from '../../shell/scanner/use-scans'
import { categoryOf, codeOf, type ProductFigure, productFigures } from './figures'
import { ProductPhoto } from './ProductPhoto'
import type { ListedProduct, ProductList } from './use-product-list'

/**
 * The comparison with 0 yields false rather than 0 for a product without variants, which is what
 * the filter removes. An archived product with 3 variants gives 'Arquivado' and 'Grade • 3'.
 */
const kindsOf = (product: ListedProduct): string[] =>
  [
    product.active === 0 && 'Arquivado',
    isSet(product.recipe_enabled) && 'Combo',
    product.variant_count > 0 && `Grade • ${product.variant_count}`,
  ].filter(kind => kind !== false)

/**
 * `before` is struck through ahead of the value, and `bad` colours the value alone. With `alone`
 * set, the note is left out even if there is one.
 */
const figure = ({ value, note, bad, before }: ProductFigure, alone = false) => (
  <span className="two">
    <span className={bad ? 'loss' : undefined}>
      {before && <s className="quiet">{before}</s>} {value}
    </span>
    {note && !alone && <small className="quiet">{note}</small>}
  </span>
)

/** A line for each product, its figures at the right. */
export function ProductTable({
  list,
  selected,
  onSelect,
  chosen,
  onChoose,
  onEdit,
  onCode,
  children,
}: {
  list: ProductList
  selected: ReadonlySet<number>
  /**
   * Receives the complete new selection, not the difference; the parent puts it in place of the
   * old one.
   */
  onSelect(selected: Set<number>): void
  /** The product in the column beside the list. */
  chosen: number
  /**
   * Shows the product in the side column, whereas `onEdit` is tied to the button on its name.
   */
  onChoose(product: ListedProduct): void
  onEdit(id: number): void
  /** Somebody who went from the search to a line reads the next code there. */
  onCode(code: string): void
  /** How a catalog without products begins. */
  children: ReactNode
}) {
  // The columns are rebuilt when `onEdit` changes, so the parent should pass a stable function; a
  // new one at each render would make the memo useless.
  const columns = useMemo((): Column<ListedProduct>[] => {
    const number = (key: 'price' | 'cost' | 'margin' | 'stock', label: string): Column<ListedProduct> => ({
      key,
      label,
      number: true,
      like: '00,00',
      // The key names both the column and the figure to read. The note under the cost is kept just
      // for products sold by the package.
      cell: product => figure(productFigures(product)[key], key === 'cost' && !sellsByPackage(product)),
    })
    return [
      {
        key: 'name',
        label: 'Produto',
        like: 'Um produto com o seu nome',
        // The conflict tag uses a full condition, because `length && ...` would print a 0 for an
        // empty list.
        cell: product => (
          <span className="product-name">
            <ProductPhoto product={product} />
            <span className="two">
              <button type="button" title={product.name} onClick={() => onEdit(product.id)}>
                {product.name}
              </button>
              <small className="quiet">
                {[`Cód. ${codeOf(product)}`, ...kindsOf(product), categoryOf(product)].join(' • ')}
              </small>
            </span>
            {product.code_conflicts?.length ? <Tag type="warning">Código repetido</Tag> : null}
          </span>
        ),
      },
      number('price', 'Preço de venda'),
      number('cost', 'Custo'),
      number('margin', 'Margem / lucro'),
      number('stock', 'Estoque'),
    ]
  }, [onEdit])

  // The result is the ref of the element around the table, which ties code reading to the lines
  // and leaves the search field, outside it, alone.
  const scans = useScans(onCode)
  return (
    <div ref={scans} className="rows products" aria-busy={list.loading || undefined}>
      <Table
        columns={columns}
        rows={list.rows}
        rowKey={product => product.id}
        rowName={product => product.name}
        allName="Selecionar esta página"
        current={chosen}
        onOpen={onChoose}
        selected={selected}
        onSelect={keys => onSelect(keys as Set<number>)}
        empty={
          <EmptyState title="Nenhum produto encontrado" text="Ajuste os filtros ou cadastre um novo produto.">
            {!list.query.search && !list.query.category && children}
          </EmptyState>
        }
      />
    </div>
  )
}
