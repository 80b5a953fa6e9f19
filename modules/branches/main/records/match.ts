import { validBarcode } from '../../../../common/catalog/gtin'
import { documentOf } from '../../../../common/documents'
import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { foldSearchText } from '../../../../common/text'
import { findProductNameConflict } from '../../../../main/catalog/conflicts'
import { hasDocument } from '../../../../main/customers/schema'
import { statement } from '../../../../main/database/statements'
import { Failure } from '../../../../main/frame/failure'
import type { Company } from '../hub/books'
import { activeVariants, isLive, obstaclesOf, rowOf } from './products'
import type { ProductSnapshot } from './snapshot'

export const recordKinds = ['products', 'customers', 'suppliers'] as const
export type RecordKind = (typeof recordKinds)[number]

export type Sides = { from: Company; to: Company }

/** Whoever receives settles this by choosing the record that is meant: it holds no goods back. */
export class NeedsChoice extends Failure {
  constructor(message: string) {
    super('NEEDS_CHOICE', message)
  }
}

const printedCode = (kind: RecordKind | 'variants', record: Fields): string =>
  textOf(kind === 'products' || kind === 'variants' ? record.barcode : record.document).slice(0, 160)

/** Goods without a barcode have one key on all computers. It stays when an older copy of the company numbers them anew. */
const keyOf = (record: Fields): string => textOf(record.cloud_sync_key)

/** By what a record is known again in another company. */
export const codeOf = (kind: RecordKind | 'variants', record: Fields): string =>
  printedCode(kind, record) || keyOf(record)

const isStill = (kind: RecordKind | 'variants', record: Fields, code: string): boolean =>
  code === codeOf(kind, record) || (!code && !printedCode(kind, record))

type Mapped = { target_id: number; source_code: string }

const mapped = ({ from, to }: Sides, kind: string, id: unknown): Mapped | undefined =>
  statement<Mapped>(
    to.db,
    'SELECT target_id, source_code FROM branch_maps514 WHERE source_tenant = ? AND kind = ? AND source_id = ?',
  ).get(from.tenantId, kind, idOf(id))

/** Without a code there is but the number. A record that got its barcode since still has its key. */
const isWhatWasCopied = (kind: RecordKind | 'variants', record: Fields, code: string): boolean =>
  !code || code === codeOf(kind, record) || code === keyOf(record)

/**
 * The record from which this one was once copied: goods that go back find their original, of which `record` is told the
 * number. Something else may have that number by now.
 */
function original(
  { from, to }: Sides,
  kind: RecordKind | 'variants',
  id: unknown,
  record: (id: number) => Fields | undefined,
): Fields | undefined {
  const [source, ...others] = statement<{ source_id: number; source_code: string }>(
    from.db,
    'SELECT source_id, source_code FROM branch_maps514 WHERE source_tenant = ? AND kind = ? AND target_id = ?',
  ).all(to.tenantId, kind, idOf(id))
  // Looked for where there is none, too: a damaged file says so, and not that it lacks the goods.
  const found = record(source && !others.length ? source.source_id : 0)
  return found && isWhatWasCopied(kind, found, source!.source_code) ? found : undefined
}

/**
 * Which record of the other company stands for this one; none when a new one has to be made. `choice` is what somebody has
 * chosen for it, 0 for a new record.
 */
export function matchRecord(sides: Sides, kind: RecordKind, record: Fields, choice?: number): Fields | undefined {
  const { to } = sides
  const live = (id: unknown) => {
    const row = rowOf(to, kind, id)
    return isLive(row) ? row : undefined
  }
  if (choice === 0) return undefined
  if (choice !== undefined) {
    const chosen = live(choice)
    if (!chosen) throw new Error('Cadastro de destino não encontrado.')
    return chosen
  }
  const link = mapped(sides, kind, record.id)
  if (link) {
    const target = live(link.target_id)
    if (!target) throw new NeedsChoice('O cadastro já vinculado foi removido. Escolha outro destino.')
    if (!isStill(kind, record, link.source_code))
      throw new NeedsChoice('O código do cadastro de origem mudou. Confira o vínculo antes de copiar.')
    return target
  }
  const origin = original(sides, kind, record.id, live)
  if (origin) return origin
  return kind === 'products' ? sameBarcode(to, record) : sameDocument(to, kind, record)
}

function sameBarcode({ db }: Company, product: Fields): Fields | undefined {
  const barcode = validBarcode(product.barcode)
  if (!barcode) return undefined
  const [found] = statement<Fields>(
    db,
    "SELECT * FROM products WHERE barcode = ? AND COALESCE(deleted_at, '') = '' ORDER BY active DESC, id",
  ).all(barcode)
  if (found && !isLive(found))
    throw new Error('O código de barras já existe em um produto inativo no destino. Reative ou revise o cadastro.')
  return found
}

function sameDocument({ db }: Company, kind: RecordKind, person: Fields): Fields | undefined {
  const document = documentOf(person.document)
  if (![11, 14].includes(document.length)) return undefined
  const deleted = kind === 'customers' ? "AND COALESCE(deleted_at, '') = ''" : ''
  const found = statement<Fields>(db, `SELECT * FROM ${kind} WHERE ${hasDocument} ${deleted} ORDER BY id`).all({
    document,
  })
  if (found.length > 1)
    throw new Error('Há cadastros duplicados com o mesmo documento no destino. Revise antes de copiar.')
  if (found[0] && !isLive(found[0])) throw new Error('Já existe um cadastro inativo com este documento no destino.')
  return found[0]
}

const folded = (value: unknown, otherwise: string) => foldSearchText(textOf(value) || otherwise)

/** Whether what stands for a product over there is counted and sold like it. */
export function assertCompatible({ to }: Sides, product: ProductSnapshot, target: Fields | undefined): void {
  if (!target) {
    assertNameIsFree(to, product)
    return
  }
  const name = textOf(target.name)
  const obstacle = obstaclesOf(to, [target]).get(idOf(target.id))
  if (obstacle) throw new Error(`${name}: ${obstacle}`)
  const sized = activeVariants(to, target.id).length > 0
  if (product.variants.length ? !sized && numberOf(target.stock) !== 0 : sized)
    throw new Error('As grades de origem e destino são diferentes. Revise o vínculo do produto.')
  const alike =
    folded(product.unit, 'UN') === folded(target.unit, 'UN') &&
    (numberOf(product.package_quantity) || 1) === (numberOf(target.package_quantity) || 1) &&
    folded(product.package_unit, 'UN') === folded(target.package_unit, 'UN')
  if (!alike)
    throw new Error(`Unidade ou embalagem diferente no destino para ${textOf(product.name)}. Revise o vínculo.`)
  const [one, other] = [validBarcode(product.barcode), validBarcode(target.barcode)]
  if (one && other && one !== other) throw new Error('Os códigos de barras identificam produtos diferentes.')
}

/** No two products have one name, or neither of them could be saved again. */
function assertNameIsFree({ db }: Company, { name }: ProductSnapshot): void {
  const namesake = findProductNameConflict(name, 0, db)
  if (namesake) throw new NeedsChoice(`“${namesake.name}” já existe no destino. Escolha o cadastro correspondente.`)
}

/** Size and colour, however they were typed; '' where a variant has none. */
function attributesOf({ attributes_json }: Fields): string {
  const attributes = Object.entries(storedRecord(attributes_json)).sort(([one], [other]) => (one < other ? -1 : 1))
  return attributes.length
    ? JSON.stringify(attributes.map(([name, value]) => [foldSearchText(name), foldSearchText(value)]))
    : ''
}

/** Which size over there is this one. A link that no longer fits counts for nothing: barcode, attributes and name decide. */
export function matchVariant(sides: Sides, target: Fields, variant: Fields): Fields | undefined {
  const sizes = activeVariants(sides.to, target.id)
  const sizeWith = (id: number) => sizes.find(size => idOf(size.id) === id)
  const link = mapped(sides, 'variants', variant.id)
  const linked = link && isStill('variants', variant, link.source_code) ? sizeWith(link.target_id) : undefined
  const known = linked ?? original(sides, 'variants', variant.id, sizeWith)
  if (known) return known
  const barcode = validBarcode(variant.barcode)
  const attributes = attributesOf(variant)
  const alike = sizes.filter(size => {
    const other = validBarcode(size.barcode)
    if (barcode && other) return barcode === other
    const [here, there] = [attributes, attributesOf(size)]
    return here && there ? here === there : foldSearchText(size.name) === foldSearchText(variant.name)
  })
  if (alike.length > 1) throw new Error('Mais de uma variação corresponde no destino. Revise a grade.')
  return alike[0]
}
