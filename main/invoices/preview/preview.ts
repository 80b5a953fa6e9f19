import { textOf } from '../../../common/fields'
import type { IncomingInvoice, IncomingInvoiceItem } from '../../../common/purchasing/invoice'
import type {
  Canceled,
  InvoiceReviewPayload,
  ProductPackaging,
  ReviewedInvoiceItem,
} from '../../../common/purchasing/review'
import { type ProductRow, variantsOf } from '../../catalog/product-rows'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import type { SupplierRow } from '../../stock/suppliers/types'
import { liveProduct } from '../entry/destination'
import { EarlierLines } from '../entry/earlier-lines'
import { earlierEntry } from '../matching/earlier'
import { findIncomingInvoiceProduct, type IncomingProductMatch } from '../matching/product'
import { CatalogNames, type IncomingProductSuggestion, productInside } from '../matching/suggestions'
import { findIncomingInvoiceSupplier, usableSupplier } from '../matching/supplier'
import { invoiceFileText, invoiceIn, linesAgree } from '../reading/read'
import { enteredDecisions, enteredInvoice } from './entered'

export async function chooseIncomingPurchaseInvoice(): Promise<InvoiceReviewPayload | Canceled> {
  const context = tenantRequestContext()
  const [filePath] = await state.desktop.chooseFiles({
    title: 'Selecionar XML da nota de entrada',
    filters: [{ name: 'XML da NF-e', extensions: ['xml'] }],
  })
  if (!filePath) return { canceled: true }
  assertTenantRequestContext(context)
  return previewIncomingPurchaseInvoiceFile(filePath)
}

/** What a supplier's file would bring, for somebody to decide about. Nothing is stored. */
export async function previewIncomingPurchaseInvoiceFile(filePath: string): Promise<InvoiceReviewPayload> {
  const context = tenantRequestContext()
  const { xml, fileName } = invoiceFileText(filePath, 'Selecione um arquivo XML válido da NF-e.')
  const invoice = await inTurns(invoiceIn(xml, fileName))
  assertTenantRequestContext(context)
  return previewInvoice(filePath, invoice)
}

/** The same for an invoice that has just been read from its file. */
export const previewInvoice = (filePath: string, invoice: IncomingInvoice): Promise<InvoiceReviewPayload> =>
  inTurns(ofOneCompany(review(filePath, invoice)))

function* review(filePath: string, invoice: IncomingInvoice): Generator<unknown, InvoiceReviewPayload> {
  if (!linesAgree(invoice))
    throw new Error(
      `A NF-e possui ${invoice.sourceItemCount} linha(s), mas a conferência integral não fechou. Nenhum item foi importado.`,
    )
  const duplicate = earlierEntry(invoice.accessKey)
  const entered = enteredInvoice(duplicate)
  const supplier = usableSupplier(entered?.supplierId) ?? findIncomingInvoiceSupplier(invoice)
  const items = yield* matchedItems(invoice, supplier, new EarlierLines(duplicate && invoice))
  return {
    ok: true,
    canceled: false,
    filePath,
    fileName: invoice.fileName,
    invoice: { ...invoice, items },
    matchedSupplier: supplier,
    duplicate,
    entered,
  }
}

/** Work that reads a company's data between turns ends when another company is opened. */
function* ofOneCompany<Result>(work: Generator<unknown, Result>): Generator<unknown, Result> {
  const context = tenantRequestContext()
  for (;;) {
    const step = work.next()
    if (step.done) return step.value
    yield
    assertTenantRequestContext(context)
  }
}

function* matchedItems(
  { items }: IncomingInvoice,
  supplier: SupplierRow | null,
  earlier: EarlierLines,
): Generator<unknown, ReviewedInvoiceItem[]> {
  // The catalog is read once, and only for an invoice that brings something unknown.
  let names: CatalogNames | null = null
  const reviewed: ReviewedInvoiceItem[] = []
  for (const item of items) {
    const match = asBefore(findIncomingInvoiceProduct(item, supplier), item, earlier)
    const known = match.product ? null : productInside(item)
    if (!match.product && !known) names ??= yield* CatalogNames.read()
    const entered = earlier.entered(item.itemNumber)
    const line = reviewedLine(item, match, match.product ? null : (known ?? names!.suggest(item)))
    reviewed.push({ ...line, entered: entered && enteredDecisions(entered) })
    yield
  }
  return reviewed
}

/** Goods go where they went the last time, unless their barcode has found its owner since. */
function asBefore(
  match: IncomingProductMatch,
  { itemNumber }: IncomingInvoiceItem,
  earlier: EarlierLines,
): IncomingProductMatch {
  const before = earlier.entered(itemNumber) ?? earlier.find({ itemNumber, ...match })
  const product = liveProduct(before?.product_id)
  if (!product) return match
  // One barcode may stand for all sizes of its product: then it doesn't say which one came.
  if (match.identityMatched && (match.variant || match.product?.id !== product.id)) return match
  const sizes = before!.variant_id ? variantsOf(product.id) : []
  return {
    ...match,
    product,
    variant: sizes.find(({ id, active }) => id === before!.variant_id && active === 1) ?? null,
  }
}

function reviewedLine(
  item: IncomingInvoiceItem,
  { product, variant, matchType }: IncomingProductMatch,
  suggestion: IncomingProductSuggestion | null,
): ReviewedInvoiceItem {
  const category = textOf(product?.category) || (suggestion?.category ?? '')
  return {
    ...item,
    matchedProductId: product?.id ?? null,
    matchedProductName: product?.name ?? '',
    matchedProductActive: product?.active !== 0,
    matchedProductCategory: category,
    matchedProductStock: product?.stock ?? 0,
    matchedProductUnit: textOf(product?.unit),
    matchedVariantId: variant?.id ?? null,
    matchedVariantName: variant?.name ?? '',
    matchedVariantStock: variant?.stock ?? null,
    matchType,
    suggestedProductId: suggestion?.product?.id ?? null,
    suggestedProductName: suggestion?.product?.name ?? '',
    suggestedProductCategory: category,
    suggestionConfidence: suggestion?.confidence ?? 1,
    suggestionReason: suggestion?.reason ?? 'exact',
    matchedProductPackaging: product && packagingOf(product),
  }
}

const packagingOf = (product: ProductRow): ProductPackaging => ({
  unit: product.unit,
  price: product.price,
  package_unit: product.package_unit,
  package_quantity: product.package_quantity,
  fraction_sale_enabled: product.fraction_sale_enabled,
  fraction_options_json: product.fraction_options_json,
  sale_package_unit: product.sale_package_unit,
  sale_unit_price: product.sale_unit_price,
  sale_package_price: product.sale_package_price,
  sale_package_barcode: product.sale_package_barcode,
})
