import { validBarcode } from '../../../../common/catalog/gtin'
import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { ensureProductCategory, ensureProductSubcategory } from '../../../../main/catalog/categories'
import { prepareAutomaticCode } from '../../../../main/catalog/codes/automatic'
import { type CodeOwner, codeIdentity, ownersOf } from '../../../../main/catalog/codes/identity'
import { addSize } from '../../../../main/catalog/price-and-stock/sizes'
import { deviceRoleState } from '../../../../main/computer/role'
import { type CustomerRow, saveCustomer } from '../../../../main/customers/save'
import { products, productVariants } from '../../../../main/database/schema/catalog'
import { customers } from '../../../../main/database/schema/customers'
import { supplierProducts, suppliers } from '../../../../main/database/schema/stock'
import type { Table } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { failureCode } from '../../../../main/frame/failure'
import { state } from '../../../../main/frame/state'
import { assertCompatible, codeOf, matchRecord, matchVariant, type RecordKind, type Sides } from './match'
import { importPhoto } from './photos'
import { rowOf } from './products'
import { copiedFields, type ProductSnapshot } from './snapshot'

export type Copied = { id: number; name: string; created: boolean }

/*
 * A copy changes nothing that is there: no price, no stock, no name. It makes what is missing and remembers which record
 * stands for which. All of it runs inside the caller's transaction, in the company that is open.
 */

const fieldsFrom = (record: Fields, names: readonly string[], { columns }: Table): Record<string, unknown> =>
  Object.fromEntries(names.filter(name => name in columns && record[name] != null).map(name => [name, record[name]]))

function remember({ from }: Sides, kind: RecordKind | 'variants', record: Fields, target: number): void {
  statement(
    state.db,
    `INSERT OR REPLACE INTO branch_maps514 (source_tenant, kind, source_id, target_id, source_code)
     VALUES (?, ?, ?, ?, ?)`,
  ).run(from.tenantId, kind, idOf(record.id), target, codeOf(kind, record))
}

export function copyPerson(sides: Sides, kind: 'customers' | 'suppliers', person: Fields): Copied {
  const known = matchRecord(sides, kind, person)
  const name = textOf(known?.name ?? person.name).slice(0, 500)
  if (!name) throw new Error('Cadastro sem nome.')
  const id = known ? idOf(known.id) : kind === 'customers' ? newCustomer(person, name) : newSupplier(person, name)
  remember(sides, kind, person, id)
  return { id, name, created: !known }
}

const newCustomer = (person: Fields, name: string): number =>
  saveCustomer(
    { ...(fieldsFrom(person, copiedFields.people, customers) as Partial<CustomerRow>), name, active: 1 },
    undefined,
    { asTold: true },
  )

function newSupplier(person: Fields, name: string): number {
  const stamp = now()
  return insertRow(state.db, suppliers, {
    ...fieldsFrom(person, copiedFields.people, suppliers),
    name,
    active: 1,
    created_at: stamp,
    updated_at: stamp,
  })
}

/** Who has a manufacturer's barcode here, under whatever name. Inactive goods keep theirs. */
const holdersOf = ({ barcode }: Fields): CodeOwner[] => ownersOf(codeIdentity(validBarcode(barcode)))

/** A till gets its goods from the Host: what is made here no other computer would ever know. */
function assertMadeHere(name: unknown): void {
  if (deviceRoleState().role === 'terminal')
    throw new Error(`${textOf(name)} ainda não existe nesta loja. Cadastre no computador Host e receba em seguida.`)
}

/** Before a product of the other company is made anew, and before somebody is told that it will be. */
export function assertCodesAreFree(product: ProductSnapshot): void {
  assertMadeHere(product.name)
  if (holdersOf(product).length)
    throw new Error('Código de barras já utilizado no destino. Escolha o cadastro correspondente.')
  for (const variant of product.variants) assertSizeCodeIsFree(0, variant)
}

/** A size that this product had and dropped stands in nobody's way: the new one is the same again. */
export function assertSizeCodeIsFree(productId: number, variant: Fields): void {
  assertMadeHere(variant.name)
  if (holdersOf(variant).some(({ kind, product_id }) => kind !== 'variant' || product_id !== productId))
    throw new Error('O código da variação já está em outro cadastro do destino.')
}

type Wanted = {
  /** What somebody has chosen for this product; 0 for a new one. */
  choice?: number | undefined
  /** The sizes that have come; without them all. A new product always gets all. */
  sizes?: ReadonlySet<number>
}

export function copyProduct(sides: Sides, product: ProductSnapshot, { choice, sizes }: Wanted = {}): Copied {
  const known = matchRecord(sides, 'products', product, choice)
  assertCompatible(sides, product, known)
  const id = known ? idOf(known.id) : newProduct(sides, product)
  remember(sides, 'products', product, id)
  for (const variant of product.variants)
    if (!known || !sizes || sizes.has(idOf(variant.id))) copyVariant(sides, { id }, variant)
  return { id, name: textOf(known?.name ?? product.name), created: !known }
}

function newProduct(sides: Sides, product: ProductSnapshot): number {
  const stamp = now()
  const name = textOf(product.name).slice(0, 500)
  if (!name) throw new Error('Cadastro sem nome.')
  assertCodesAreFree(product)
  const supplier = supplierOf(sides, product)
  const category = ensureProductCategory(state.db, product.category, stamp, state.currentOperator?.id ?? null)
  const row = prepareAutomaticCode({
    ...fieldsFrom(product, copiedFields.products, products),
    name,
    barcode: validBarcode(product.barcode) || null,
    sku: '',
    stock: 0,
    category,
    subcategory: ensureProductSubcategory(category, product.subcategory, stamp),
    image_path: importPhoto(product.image_path),
    supplier_id: supplier,
    cloud_stock_force: 1,
    active: 1,
    created_at: stamp,
    updated_at: stamp,
  })
  const id = insertRow(state.db, products, row)
  if (supplier)
    insertRow(state.db, supplierProducts, {
      supplier_id: supplier,
      product_id: id,
      unit_cost: numberOf(product.cost),
      active: 1,
      created_at: stamp,
      updated_at: stamp,
    })
  return id
}

/** Goods are worth more than their supplier's record: where that one can't be copied they come without him. */
function supplierOf(sides: Sides, { supplier }: ProductSnapshot): number | null {
  if (!supplier) return null
  try {
    return state.db.transaction(() => copyPerson(sides, 'suppliers', supplier).id)()
  } catch (error) {
    // A full disk is no refusal, and may have ended the whole transaction.
    if (failureCode(error).startsWith('SQLITE_')) throw error
    return null
  }
}

/** The size over here that stands for one over there. */
export function copyVariant(sides: Sides, target: Fields, variant: Fields): Fields {
  const known = matchVariant(sides, target, variant)
  const id = known ? idOf(known.id) : newVariant(target, variant)
  remember(sides, 'variants', variant, id)
  return known ?? rowOf(sides.to, 'product_variants', id)!
}

function newVariant(target: Fields, variant: Fields): number {
  const productId = idOf(target.id)
  const barcode = validBarcode(variant.barcode)
  assertSizeCodeIsFree(productId, variant)
  statement(
    state.db,
    'UPDATE product_variants SET barcode = NULL WHERE product_id = ? AND barcode = ? AND active <> 1',
  ).run(productId, barcode)
  return addSize(
    {
      ...fieldsFrom(variant, copiedFields.variants, productVariants),
      name: textOf(variant.name),
      product_id: productId,
      barcode: barcode || null,
      sku: '',
      stock: 0,
      active: 1,
      image_path: importPhoto(variant.image_path),
    },
    now(),
  )
}
