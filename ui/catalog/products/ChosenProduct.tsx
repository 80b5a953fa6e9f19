/*
 * Draws one product with its figures, warnings, variants and keys. It keeps no state: all it shows
 * is worked out from the product at each render. A pressed key is looked up by its id and leads
 * either to a callback of the caller or to ProductActions, which gets a list holding this one
 * product's id.
 */
import { Archive, ArchiveRestore, Copy, Layers, Pencil, ReceiptText, Trash2 } from 'lucide-react'
import { isSet, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatQuantity3 } from '../../shell/words/formats'
import { categoryOf, codeOf, type ProductFigure, productFigures } from './figures'
import { ProductPhoto } from './ProductPhoto'
import { RecipeComponentStockBadge } from './RecipeComponentStockBadge'
import type { ProductActions } from './tools/use-product-actions'
import type { ListedProduct, Supplier } from './use-product-list'

/** The product that was pressed in the list, with all that is known of it and what one can do with it alone. */
export function ChosenProduct({
  product,
  suppliers,
  actions,
  showsTransactions,
  onEdit,
  onOpenInvoice,
  onBatches,
  onTransactions,
}: {
  product: ListedProduct
  /**
   * Needed just for the supplier's name, when the product does not carry it itself.
   */
  suppliers: readonly Supplier[]
  actions: ProductActions
  showsTransactions: boolean
  /**
   * Also called with the ids of other products, when one that shares a code with this one is
   * pressed in the warning.
   */
  onEdit(id: number): void
  /**
   * Gets the invoice of the first link. The button calls that the most recent entry, so the links
   * have to arrive newest first.
   */
  onOpenInvoice(id: number): void
  onBatches(product: ListedProduct): void
  onTransactions(product: ListedProduct): void
}) {
  const figures = productFigures(product)
  // The name on the product goes first, then the one found by supplier_id; when both fail it stays
  // undefined and is dropped from the line below.
  const supplier = textOf(product.supplier_name) || suppliers.find(({ id }) => id === product.supplier_id)?.name
  // Empty parts go before the joining, so a location alone stands without a dot, and with neither
  // part the text is empty and its paragraph is left out.
  const place = [supplier, textOf(product.location)].filter(Boolean).join(' • ')
  // Just 0 counts as archived; any other value gets the key that deactivates.
  const archived = product.active === 0
  // Any running action locks status, duplicate and delete, whichever of them started it. Editing,
  // batches and transactions stay open.
  const busy = !!actions.running
  // The names here must match the ids in keys below. The compiler does not check that, as the
  // record takes any string, and an id without an entry does nothing when pressed.
  const press: Record<string, () => void> = {
    edit: () => onEdit(product.id),
    batches: () => onBatches(product),
    transactions: () => onTransactions(product),
    status: () => actions.changeStatus(archived ? 'activate' : 'deactivate', [product.id]),
    duplicate: () => actions.duplicate([product.id]),
    delete: () => actions.askDeletion([product.id]),
  }
  // Both faces of the status key share one id, so press decides by archived what it does. The
  // transactions key is spread in from a list of one or none, which keeps its place between
  // batches and status.
  const keys = [
    { id: 'edit', label: 'Editar', icon: Pencil },
    { id: 'batches', label: 'Lotes', icon: Layers },
    ...(showsTransactions ? [{ id: 'transactions', label: 'Transações', icon: ReceiptText }] : []),
    archived
      ? { id: 'status', label: 'Ativar', icon: ArchiveRestore, disabled: busy }
      : { id: 'status', label: 'Desativar', icon: Archive, disabled: busy },
    { id: 'duplicate', label: 'Duplicar', icon: Copy, disabled: busy },
    { id: 'delete', label: 'Excluir', icon: Trash2, disabled: busy },
  ]
  // Inactive variants are not listed, and with none left the whole list is omitted. A variant
  // whose price is 0 or empty shows the product's price instead.
  const variants = product.variants.filter(({ active }) => active === 1)
  return (
    <section className="aside" aria-label="Produto escolhido">
      <div className="portrait">
        <ProductPhoto product={product} alt={product.name} />
        <Head
          above={`Cód. ${codeOf(product)}${product.barcode ? ` • Barras ${product.barcode}` : ''}`}
          title={product.name}
          below={categoryOf(product)}
        />
      </div>
      {place && <p className="quiet">{place}</p>}
      {textOf(product.scale_code) && <p className="quiet">PLU da balança: {product.scale_code}</p>}
      <Badges product={product} />
      {product.code_conflicts?.map(conflict => (
        <Notice key={`${conflict.field} ${conflict.code}`} type="warning">
          {conflict.label} repetido: {conflict.code}. Também em:{' '}
          {conflict.products.map(other => (
            <Button key={other.id} look="ghost" onClick={() => onEdit(other.id)}>
              {other.name} • cód. {codeOf(other)}
              {other.active === 0 && ' (inativo)'}
            </Button>
          ))}
        </Notice>
      ))}
      {product.stock_shortage_label ? (
        <Notice type="warning">Vendido além do saldo: {textOf(product.stock_shortage_label)}</Notice>
      ) : null}
      <dl className="bill">
        {Object.values(figures).map(({ name, value, note, bad }: ProductFigure) => (
          <Line key={name} name={name} hint={note}>
            <span className={bad ? 'loss' : undefined}>{value}</span>
          </Line>
        ))}
      </dl>
      {isSet(product.recipe_enabled) && <RecipeComponentStockBadge product={product} />}
      {variants.length > 0 && (
        <dl className="bill" aria-label="Variações">
          {variants.map(variant => (
            <Line key={variant.id} name={variant.name} hint={moneyText(variant.price || product.price)}>
              {formatQuantity3(variant.stock)}
            </Line>
          ))}
        </dl>
      )}
      {product.purchase_invoice_links?.[0] && (
        <Button
          look="ghost"
          title={`Abrir a entrada mais recente • ${product.purchase_invoice_links[0].importCode}`}
          onClick={() => onOpenInvoice(product.purchase_invoice_links![0]!.invoiceId)}
        >
          {product.purchase_invoice_links.length} entrada(s)
        </Button>
      )}
      <Keys label="Este produto" keys={keys} onPress={id => press[id]?.()} />
    </section>
  )
}

/**
 * Sums up the product's standing in a few words, in a fixed order.
 */
function Badges({ product }: { product: ListedProduct }) {
  // Each condition must give a real boolean, because the filter drops exactly false. A bare count
  // of 0 would pass it and be drawn as a tag.
  const badges = [
    isSet(product.recipe_enabled) && 'Combo',
    product.variant_count > 0 && `Grade • ${product.variant_count}`,
    product.active === 0 && 'Arquivado',
    product.favorite === 1 && 'Favorito',
    product.storefront_published === 1 && 'No catálogo',
  ].filter(badge => badge !== false)
  // Spares the page an empty paragraph.
  if (!badges.length) return null
  return (
    <p className="tags">
      {badges.map(badge => (
        <Tag key={badge}>{badge}</Tag>
      ))}
    </p>
  )
}
