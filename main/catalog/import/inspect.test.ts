import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { localProductImagePath } from '../../frame/images/store'
import { stockProduct } from '../../sale/sale-fixtures'
import { autoDetectProductImportMapping } from './mapping'
import { normalizeImportedFiscalDigits, normalizeImportedOrigin, normalizeImportedUnit } from './values'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

test.each([
  [['Código de Barras', 'EAN', 'Descrição'], { barcode: 0, name: 2 }],
  [['Cod. Barras EAN', 'Produto'], { barcode: 0, name: 1 }],
  [['Item', 'Descrição', 'Valor'], { name: 1, price: 2, fiscal_item_type: '' }],
  [['Item', 'Valor'], { name: 0, price: 1 }],
  [['Preço', 'Preço', 'Nome'], { price: 0, cost: '', name: 2 }],
  [['Produto', 'Vl. Custo', 'Vl. Venda'], { name: 0, cost: 1, price: 2 }],
  [['Produto', 'Vlr Venda'], { price: 1 }],
  [['Nome', 'Quantidade', 'Un. Medida', 'Estoque mínimo'], { name: 0, stock: 1, unit: 2, min_stock: 3 }],
])('relates the titles %j to fields', (titles, expected) => {
  const mapping = autoDetectProductImportMapping(titles.map((label, index) => ({ index, label })))
  expect(mapping).toMatchObject(expected)
})

test('reads units, origins and fiscal codes as people write them', () => {
  expect(['Quilos', 'pct', 'Unid.', 'Peças'].map(normalizeImportedUnit)).toEqual(['KG', 'PAC', 'UN', 'PC'])
  const origins = ['Estrangeira - adquirida no mercado interno', 'Importação direta', 'Nacional', '5.0', '?']
  expect(origins.map(text => normalizeImportedOrigin(text, '3'))).toEqual(['2', '1', '0', '5', '3'])
  expect(['2011000', '22030000.0', '123'].map(text => normalizeImportedFiscalDigits(text, 8))).toEqual([
    '02011000',
    '22030000',
    '',
  ])
})

test('shows what an import would do, with the rows as the sheet numbers them', async () => {
  stockProduct({ name: 'Pão', barcode: '789', image_path: 'https://fotos/pao.jpg' })
  const path = join(shop.desktop.root, 'lista.csv')
  writeFileSync(join(shop.desktop.root, 'cafe.jpg'), 'x')
  writeFileSync(path, 'Loja da Rita\n\nNome;Barras;Foto;\nPão;789;sumiu.jpg\n;;\nCafé;12;cafe.jpg;x')
  expect(await shop.invoke('products:import-open')).toEqual({ canceled: true })
  shop.desktop.answers.push([path])
  expect(await shop.invoke('products:import-open')).toMatchObject({ fileName: 'lista.csv', headerRow: 3, totalRows: 2 })
  const found = await shop.invoke('products:import-inspect', { filePath: path, sheetName: 'Outra', headerRow: 3 })
  expect(found).toMatchObject({ sheetName: 'Planilha', totalRows: 2, mapping: { name: 0, barcode: 1, image_path: 2 } })
  expect(found.headers[3]).toMatchObject({ label: 'Coluna 4' })
  expect(found.sampleRows).toEqual([
    ['Pão', '789', 'sumiu.jpg', ''],
    ['Café', '12', 'cafe.jpg', 'x'],
  ])
  expect(found.importRows).toEqual([
    { spreadsheetRow: 4, image_path: 'https://fotos/pao.jpg', cells: ['Pão', '789'] },
    {
      spreadsheetRow: 6,
      image_path: join(shop.desktop.root, 'cafe.jpg'),
      cells: ['Café', '12'],
    },
  ])
})

test('below the shop’s name the titles are found, and totals and headings are no goods until somebody says so', async () => {
  const filePath = join(shop.desktop.root, 'lista.csv')
  const lines = ['MERCADINHO DA ANA - LISTA DE PRODUTOS', 'Rua das Flores, 12', '', 'Código;Descrição;Preço;Qtde']
  const goods = [
    '1;Café;10,00;5',
    ';BEBIDAS;;',
    '2;Guaraná;ver;7',
    ';Pão;0,50;100',
    ';Pão;0,60;90',
    'TOTAL;;;5210',
    ';Total geral;11,10;5210',
  ]
  writeFileSync(filePath, [...lines, ...goods].join('\n'))
  const { headerRow, mapping, bareRows } = await shop.invoke('products:import-inspect', { filePath })
  expect({ headerRow, mapping, bareRows }).toMatchObject({ headerRow: 4, mapping: { name: 1 }, bareRows: [6, 10, 11] })
  const selection = { mode: 'all' as const, excludedRows: bareRows }
  expect(await shop.invoke('products:import-commit', { filePath, selection })).toMatchObject({
    created: 3,
    priceless: ['Linha 7: “Guaraná” ficou sem preço.'],
    merged: ['Linha 9: “Pão” já estava na linha 8; valem os dados desta.'],
  })
})

test('the page sees the pictures beside the sheet until the import is closed, however late a check ends', async () => {
  const picture = join(shop.desktop.root, 'cafe.jpg')
  const filePath = join(shop.desktop.root, 'lista.csv')
  writeFileSync(picture, 'x')
  writeFileSync(filePath, 'Nome;Foto\nCafé;cafe.jpg')
  await shop.invoke('products:import-inspect', { filePath })
  expect(localProductImagePath(picture).absolute).toBe(picture)
  const late = shop.invoke('products:import-inspect', { filePath })
  await shop.invoke('products:import-close')
  await late
  expect(() => localProductImagePath(picture)).toThrow('fora das pastas permitidas')
})
