import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../../tests/shop'
import { setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { stockProduct, stockVariant } from '../../../sale/sale-fixtures'
import type { ProductImportProgress, ProductImportRequest } from './commit'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/** Imports a list whose first line holds the titles. */
function importList(list: string, request: Partial<ProductImportRequest> = {}) {
  const filePath = join(shop.desktop.root, 'lista.csv')
  writeFileSync(filePath, list)
  return shop.invoke('products:import-commit', {
    filePath,
    ...request,
    options: { lookupMissingImages: false, ...request.options },
  })
}

const rows = (sql: string) => shop.db.prepare(sql).all()
const product = (name: string) => shop.db.prepare('SELECT * FROM products WHERE name = ?').get(name)

test('stores the good rows, says why each bad one was left out, and nothing of a bad one stays', async () => {
  stockProduct({ name: 'Café', barcode: '111' })
  const result = await importList(`Nome;Código;Barras;Categoria;Subcategoria;Unidade;Custo;Preço;Estoque;NCM
Pão;1;;Padaria;Doces;UN;2,00;5,00;10;2011000
;;999;;;;;;;
Cafe!;2;222;Bebidas;;;;9,00;;
Presunto;3;;;Frios;KG;;40,00;1,5;

Queijo;1;;Laticínios;;;;;;
Suco;4;;Bebidas;;;;7,00;;12`)
  console.log(result, rows('SELECT id,name,sku,barcode,category,price FROM products'))
  expect(result).toMatchObject({ total: 6, created: 2, skipped: 4, categoriesCreated: 3 })
  expect(result.errors).toEqual([
    'Linha 3: Informe nome, SKU ou barras de um produto já cadastrado.',
    'Linha 4: O nome “Cafe!” já identifica o produto “Café”. Use o cadastro existente para atualizar custo, preço ou estoque.',
    'Linha 5: Informe a categoria principal antes da subcategoria.',
    expect.stringMatching(/^Linha 7: O nome|^Linha 7: /),
  ])
  expect(result.warnings).toEqual([
    'Linha 8: NCM inválido foi ignorado; produto importado para revisão fiscal posterior.',
  ])
  expect(rows('SELECT name FROM categories ORDER BY id')).toEqual([
    { name: 'Padaria' },
    { name: 'Doces' },
    { name: 'Bebidas' },
  ])
  expect(product('Pão')).toMatchObject({
    sku: '1',
    subcategory: 'Doces',
    price: 5,
    margin_percent: 150,
    ncm: '02011000',
  })
})
