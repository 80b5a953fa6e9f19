import type { Db } from '../../database/connection'
import { define } from '../../database/schema/define'

const live = "COALESCE(deleted_at, '') = ''"
const identity = (value: string) => `pdv_product_code_key(${value}, 'sku')`

type Rule = { field: string; label: string }

/** The order in which codes are checked and reported. */
export const codeFields = [
  { field: 'scale_code', label: 'PLU da balança' },
  { field: 'sku', label: 'Código interno / SKU' },
  { field: 'barcode', label: 'Código de barras' },
] as const satisfies Rule[]

/**
 * Keeps every code of the catalog with one owner, whoever writes: the form, an import, another computer's changes. The
 * program checks first and explains; what stands here is the last guard.
 */
export function installCodeGuards(db: Db): void {
  db.transaction(() => {
    installPortionCodes(db)
    for (const index of indexes()) db.exec(index)
    define(db, 'VIEW', 'pdv_catalog_codes422', `AS ${codes()}`)
    for (const rule of codeFields) fieldGuards(db, rule)
    identityGuards(db, 'products', 'product', ownProductCodes)
    identityGuards(db, 'product_variants', 'variant', [identity('NEW.sku'), identity('NEW.barcode')])
  })()
}

/**
 * A search uses an index only when both say the same, so each condition below stands word by word in the view too. Few
 * products have most of these codes: an empty one takes no place in its index and costs no write anything.
 */
function indexes(): string[] {
  const index = (name: string, on: string, where: string) =>
    `CREATE INDEX IF NOT EXISTS ${name} ON ${on} WHERE ${where}`
  return [
    ...codeFields.map(({ field }) =>
      index(
        `product_code_${field}_lookup_r407`,
        `products (pdv_product_code_key(${field}, '${field}'))`,
        `${live} AND ${field} <> ''`,
      ),
    ),
    // The SKU and the scale code are numbers to people, so the indexes above hold their identity already.
    ...['barcode', 'sale_unit_barcode', 'sale_package_barcode'].map(field =>
      index(`identity_products_${field}422`, `products (${identity(field)})`, `${live} AND ${field} <> ''`),
    ),
    ...['sku', 'barcode'].map(field =>
      index(`identity_product_variants_${field}422`, `product_variants (${identity(field)})`, `${field} <> ''`),
    ),
    index('identity_automatic422', "products (id || '')", `${live} AND TRIM(COALESCE(sku, '')) = ''`),
    index('catalog_product_name_key', 'products (pdv_product_name_key(name))', live),
  ]
}

const portionList = (column: string) => `json_each(CASE WHEN json_valid(${column}) THEN ${column} ELSE '[]' END)`

/** The codes within a list of portions. An entry that is no record has none; asking it for one would be an error. */
const portionCodes = (column: string) =>
  ['barcode', 'code']
    .map(
      field =>
        `SELECT CASE o.type WHEN 'object' THEN o.value ->> '$.${field}' END AS code FROM ${portionList(column)} o`,
    )
    .join(' UNION ')

const withPortions = (row: string) => `${row}.fraction_options_json NOT IN ('', '[]')`

/** Portions stand in a list within their product, where no index reaches; their codes are kept apart as well. */
function installPortionCodes(db: Db): void {
  const known = db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'catalog_portion_codes'").get()
  const add = (row: string) => `INSERT INTO catalog_portion_codes (product_id, code, barcode_key)
    SELECT ${row}.id, ${identity('code')}, pdv_barcode_key(code) FROM (${portionCodes(`${row}.fraction_options_json`)})
    WHERE COALESCE(code, '') <> '';`
  const remove = 'DELETE FROM catalog_portion_codes WHERE product_id = OLD.id;'
  db.exec(`
    CREATE TABLE IF NOT EXISTS catalog_portion_codes (product_id INTEGER NOT NULL, code, barcode_key);
    CREATE INDEX IF NOT EXISTS catalog_portion_product ON catalog_portion_codes (product_id);
    CREATE INDEX IF NOT EXISTS catalog_portion_code ON catalog_portion_codes (code || '');
    CREATE INDEX IF NOT EXISTS catalog_portion_barcode ON catalog_portion_codes (barcode_key);`)
  define(
    db,
    'TRIGGER',
    'catalog_portion_insert',
    `AFTER INSERT ON products WHEN ${withPortions('NEW')} BEGIN ${add('NEW')} END`,
  )
  define(
    db,
    'TRIGGER',
    'catalog_portion_delete',
    `AFTER DELETE ON products WHEN ${withPortions('OLD')} BEGIN ${remove} END`,
  )
  define(
    db,
    'TRIGGER',
    'catalog_portion_update',
    `AFTER UPDATE OF fraction_options_json ON products
     WHEN OLD.fraction_options_json IS NOT NEW.fraction_options_json BEGIN ${remove} ${add('NEW')} END`,
  )
  if (known) return
  const products = db.prepare<[], { id: number }>(`SELECT id FROM products WHERE ${withPortions('products')}`).all()
  for (const { id } of products)
    db.prepare(
      `INSERT INTO catalog_portion_codes (product_id, code, barcode_key)
       SELECT @id, ${identity('code')}, pdv_barcode_key(code)
       FROM (${portionCodes('(SELECT fraction_options_json FROM products WHERE id = @id)')}) WHERE COALESCE(code, '') <> ''`,
    ).run({ id })
}

/**
 * Every code under which something is sold, and whose it is. Inactive products keep theirs; deleted ones do not. The
 * codes are all expressions without a type of their own: only then does a search go through to the indexes.
 */
function codes(): string {
  const ofProduct = (code: string, condition: string) =>
    `SELECT 'product' AS kind, id AS owner_id, id AS product_id, name, ${code} AS code FROM products WHERE ${live} AND ${condition}`
  const inFractions = 'fraction_sale_enabled = 1'
  const ofVariant = (field: string) =>
    `SELECT 'variant', v.id, v.product_id, v.name, ${identity(`v.${field}`)}
     FROM product_variants v JOIN products p ON p.id = v.product_id
     WHERE COALESCE(p.deleted_at, '') = '' AND v.${field} <> ''`
  return [
    ...['sku', 'barcode'].map(field => ofProduct(identity(field), `${field} <> ''`)),
    ofProduct("pdv_product_code_key(scale_code, 'scale_code')", "scale_code <> ''"),
    // A product without a code of its own is known by its number.
    ofProduct("id || ''", "TRIM(COALESCE(sku, '')) = ''"),
    ...['sale_unit_barcode', 'sale_package_barcode'].map(field =>
      ofProduct(identity(field), `${field} <> '' AND ${inFractions}`),
    ),
    `SELECT 'product', p.id, p.id, p.name, c.code || ''
     FROM catalog_portion_codes c JOIN products p ON p.id = c.product_id
     WHERE COALESCE(p.deleted_at, '') = '' AND p.fraction_sale_enabled = 1`,
    ...['sku', 'barcode'].map(ofVariant),
  ].join('\nUNION ALL\n')
}

/** The same field of two live products. What was double before stays, so that its stock and price can still change. */
function fieldGuards(db: Db, { field, label }: Rule): void {
  const key = (row: string) => `pdv_product_code_key(${row}${field}, '${field}')`
  const taken = `COALESCE(NEW.deleted_at, '') = '' AND EXISTS (SELECT 1 FROM products
    WHERE ${key('')} = NULLIF(${key('NEW.')}, '') AND ${live} AND ${field} <> '' AND id IS NOT NEW.id)`
  const refuse = `BEGIN SELECT RAISE(ABORT, '${label} repetido. Consulte Códigos repetidos em Produtos.'); END`
  const returns = `${key('NEW.')} IS NOT ${key('OLD.')} OR COALESCE(OLD.deleted_at, '') <> ''
    OR (OLD.active <> 1 AND NEW.active = 1)`
  define(db, 'TRIGGER', `product_code_${field}_insert_r406`, `BEFORE INSERT ON products WHEN ${taken} ${refuse}`)
  define(
    db,
    'TRIGGER',
    `product_code_${field}_update_r406`,
    `BEFORE UPDATE OF ${field}, deleted_at, active ON products WHEN (${returns}) AND ${taken} ${refuse}`,
  )
}

const ownProductCodes = [
  ...['sku', 'barcode', 'scale_code'].map(field => identity(`NEW.${field}`)),
  "CASE TRIM(COALESCE(NEW.sku, '')) WHEN '' THEN NEW.id || '' ELSE '' END",
  ...['sale_unit_barcode', 'sale_package_barcode'].map(
    field => `CASE NEW.fraction_sale_enabled WHEN 1 THEN ${identity(`NEW.${field}`)} ELSE '' END`,
  ),
]

const repeated = 'Código repetido entre produtos ou variações. Use outro código interno, barras ou PLU.'

/** The columns of a product that decide which codes it has. */
export const codeColumns = [
  'sku',
  'barcode',
  'scale_code',
  'sale_unit_barcode',
  'sale_package_barcode',
  'fraction_sale_enabled',
  'fraction_options_json',
  'deleted_at',
]

const watched = {
  products: codeColumns,
  product_variants: ['sku', 'barcode', 'product_id'],
}

/** Any code of one owner and any code of another one, a product and its own variants included. */
function identityGuards(db: Db, table: keyof typeof watched, kind: string, own: string[]): void {
  const others = `FROM pdv_catalog_codes422 c WHERE NOT (c.kind = '${kind}' AND c.owner_id = NEW.id)`
  const deletedAt =
    table === 'products' ? 'NEW.deleted_at' : '(SELECT deleted_at FROM products WHERE id = NEW.product_id)'
  const collides = [`EXISTS (SELECT 1 ${others} AND c.code IN (${own.map(code => `NULLIF(${code}, '')`).join(', ')}))`]
  if (table === 'products')
    // Read from the record itself: its entries in the table of portion codes may only follow.
    collides.push(`(NEW.fraction_sale_enabled = 1 AND ${withPortions('NEW')} AND EXISTS (SELECT 1 ${others}
      AND c.code IN (SELECT NULLIF(${identity('code')}, '') FROM (${portionCodes('NEW.fraction_options_json')}))))`)
  const fields = watched[table]
  const changed = fields.map(field => `COALESCE(NEW.${field}, '') <> COALESCE(OLD.${field}, '')`).join(' OR ')
  const refuse = `BEGIN SELECT RAISE(ABORT, '${repeated}'); END`
  const when = `COALESCE(${deletedAt}, '') = '' AND (${collides.join(' OR ')})`
  define(db, 'TRIGGER', `catalog_identity_${table}_insert422`, `AFTER INSERT ON ${table} WHEN ${when} ${refuse}`)
  define(
    db,
    'TRIGGER',
    `catalog_identity_${table}_update422`,
    `AFTER UPDATE OF ${fields.join(', ')} ON ${table} WHEN (${changed}) AND ${when} ${refuse}`,
  )
}
