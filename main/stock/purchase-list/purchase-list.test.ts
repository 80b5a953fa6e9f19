/*
 * Drives the purchase list through the same channels the screens use, against a shop opened anew
 * for each test. Fixtures and direct SQL set the stock up, a channel makes the change, and the
 * returned list or the tables are compared. Most figures follow from one pattern: an article with
 * the default limits is recommended once its stock is 3 or less, and filled up to 6. The tests
 * therefore cover recommending, planning, receiving, messages, printing, refusals and rights
 * together with the stock they act on.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { productById } from '../../catalog/product-rows'
import { suppliers } from '../../database/schema/stock'
import { insertRow } from '../../database/write-row'
import { setSetting } from '../../frame/settings'
import { putIntoKit, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { followStockInPieces } from './automatic'
import { purchaseListHtml } from './paper'
import type { PurchaseListData } from './types'

let shop: Shop
beforeEach(async () => {
  // Half past eleven at night in Brazil is already the 17th in UTC, so a date taken from the wrong
  // clock shows up.
  shop = await openShop({ login: ritaPin, at: '2026-03-16T23:30:00-03:00' })
})
afterEach(() => shop.close())

const list = () => shop.invoke('purchase-list:get')
const planned = ({ rows }: PurchaseListData) => rows.map(row => [row.name, row.suggested_quantity, row.source])
/**
 * Writes past the program, as a sale elsewhere would look to the list: it has to notice by itself.
 */
const stocked = (id: number, stock: number) =>
  shop.db.prepare('UPDATE products SET stock = ? WHERE id = ?').run(stock, id)
const supplier = (name: string, phone = '') =>
  insertRow(shop.db, suppliers, { name, phone, created_at: '', updated_at: '' })
/**
 * The item listed first; a test calling this needs at least one on the list.
 */
const only = async () => (await list()).rows[0]!.list_id

test('what has run low is on the list with as much as it needs, until somebody plans otherwise', async () => {
  const rice = stockProduct({ name: 'Arroz', stock: 1 })
  // The service, the product made by recipe and the kit all have a stock of 0 and still must not
  // be recommended.
  stockProduct({ name: 'Frete', stock: 0, product_type: 'service' })
  stockProduct({ name: 'Cesta', stock: 0, recipe_enabled: 1 })
  putIntoKit(stockProduct({ name: 'Kit', stock: 0 }), rice)
  const needs = async (stock: number) => {
    stocked(rice, stock)
    return planned(await list())
  }
  // Each quantity fills the stock up to 6: 1 needs 5, 2 needs 4 and 3 needs 3. At 4 the item
  // leaves the list, and at 3 it returns.
  expect([await needs(1), await needs(2), await needs(4), await needs(3)]).toEqual([
    [['Arroz', 5, 'automatic']],
    [['Arroz', 4, 'automatic']],
    [],
    [['Arroz', 3, 'automatic']],
  ])
  // SQLite counts every row the connection has changed, so an equal count proves that reading an
  // unchanged list writes nothing.
  const changes = () => shop.db.prepare('SELECT total_changes()').pluck().get()
  const before = changes()
  await list()
  expect(changes()).toBe(before)

  await shop.invoke('purchase-list:update', { listId: await only(), quantity: 8 })
  // A stock of 50 would remove a plain recommendation; the changed one stays with its 8.
  expect(await needs(50)).toEqual([['Arroz', 8, 'automatic_custom']])
  stocked(rice, 2)
  // Recalculating forgets the 8 and starts from the stock again: 6 less 2 is 4.
  expect(planned(await shop.invoke('purchase-list:recalculate'))).toEqual([['Arroz', 4, 'automatic']])
})

test('capitals and accents change nothing in the order of the names', async () => {
  for (const name of ['Arroz 10 kg', 'ARROZ 5 kg', 'Amaciante', 'Açúcar']) stockProduct({ name, stock: 1 })
  // The accent does not push "Açúcar" to the end, and 5 kg comes before 10 kg because numbers are
  // compared by value, not digit by digit.
  expect((await list()).rows.map(({ name }) => name)).toEqual(['Açúcar', 'Amaciante', 'ARROZ 5 kg', 'Arroz 10 kg'])
})

test('whoever has looked at the categories finds the list as it was', async () => {
  stockProduct({ name: 'Arroz', stock: 1 })
  await list()
  await shop.invoke('db:page', { table: 'categories', page: 1, pageSize: 20 })
  expect(planned(await list())).toEqual([['Arroz', 5, 'automatic']])
})

test('a recommendation knows what the product costs by now, and who brings it', async () => {
  const rice = stockProduct({ name: 'Arroz', stock: 1, cost: 20, supplier_id: supplier('Atacadão') })
  await list()
  // Both change after the item was listed, so the list must pick them up on the next reading.
  const [cost, supplier_id] = [24, supplier('Cerealista')]
  shop.db.prepare('UPDATE products SET cost = ?, supplier_id = ? WHERE id = ?').run(cost, supplier_id, rice)
  expect((await list()).rows).toMatchObject([{ unit_cost: cost, supplier_id }])
  await shop.invoke('purchase-list:receive-bulk', { listIds: [await only()] })
  // Receiving without figures takes all 5 pending, and the cost and supplier of the product stay
  // as they were.
  expect(productById(rice)).toMatchObject({ stock: 6, cost, supplier_id })
})

test('what was taken off stays away until the list is recalculated or somebody adds it', async () => {
  const rice = stockProduct({ name: 'Arroz', stock: 1 })
  stockProduct({ name: 'Sal', stock: 1 })
  // Both items are dismissed although nobody has read the list yet: removing all follows the stock
  // first.
  expect((await shop.invoke('purchase-list:remove-bulk', { all: true })).rows).toEqual([])
  expect((await list()).rows).toEqual([])
  const added = await shop.invoke('purchase-list:add', { productId: rice, quantity: '2' })
  // Only the rice returns; the salt remains dismissed.
  expect(planned(added)).toEqual([['Arroz', 2, 'manual']])
  // The salt is recommended again, while the rice keeps the planned 2 even though its stock would
  // call for 5.
  expect(planned(await shop.invoke('purchase-list:recalculate'))).toEqual([
    ['Arroz', 2, 'manual'],
    ['Sal', 5, 'automatic'],
  ])
})

test('half arrives and the rest stays; the same arrival sent again is received once', async () => {
  const rice = stockProduct({ name: 'Arroz', stock: 1, cost: 4 })
  const listId = await only()
  // The request id marks the arrival, so sending the same object twice stands for a repeated click
  // or a retry. A cost of 0 leaves the known cost of 4 in force.
  const arrival = { listId, quantity: 3, unitCost: 0, requestId: 'chegada-00001' }
  const receipt = await shop.invoke('purchase-list:receive', arrival)
  // Of 5 planned 3 arrive: the stock goes from 1 to 4, 2 remain pending, and at 4 each they come
  // to 8.
  expect(receipt).toMatchObject({
    deduplicated: false,
    // Late in the evening it is tomorrow by another clock.
    batch: { previousStock: 1, newStock: 4, unit: 'UN', variantId: null, cost: 4, purchase_date: '2026-03-16' },
    data: { rows: [{ list_id: listId, stock: 4, received_quantity: 3, pending_quantity: 2, estimated_cost: 8 }] },
  })
  expect(await shop.invoke('purchase-list:receive', arrival)).toMatchObject({ deduplicated: true, count: 1 })
  // Without the request id this is a new arrival, and 3 is more than the 2 still pending.
  await expect(shop.invoke('purchase-list:receive', { listId, quantity: 3 })).rejects.toThrow('supera o saldo pendente')
  // A plan equal to what has arrived would leave nothing to buy, so 3 is refused.
  await expect(shop.invoke('purchase-list:update', { listId, quantity: 3 })).rejects.toThrow(
    'maior que a quantidade já',
  )

  // Without a quantity the whole remainder of 2 is received, which closes the item.
  expect(await shop.invoke('purchase-list:receive', { listId, unitCost: 5 })).toMatchObject({ data: { rows: [] } })
  await expect(shop.invoke('purchase-list:receive', { listId, quantity: 1 })).rejects.toThrow('já foi recebido')
  // 1 and 3 and 2 make 6; had the repeated arrival counted, it would be 9.
  expect(productById(rice)).toMatchObject({ stock: 6, cost: 5, cloud_stock_force: 0 })
  // One adjustment for each real arrival, and none for the repeated or refused ones.
  expect(shop.db.prepare('SELECT quantity, sync_eligible, synced_at FROM stock_adjustments').raw().all()).toEqual([
    [3, 1, null],
    [2, 1, null],
  ])
})

test('a size is planned and received for itself, and several items together or not at all', async () => {
  const shirt = stockProduct({ name: 'Camisa', stock: 12, cost: 20 })
  // Small has 1 and medium 11, which together make the 12 of the shirt. Their cost of 0 lets the
  // shirt's 20 apply.
  const [small, medium] = ['P', 'M'].map((name, at) =>
    stockVariant({ product_id: shirt, name, stock: at ? 11 : 1, cost: 0 }),
  )
  const rice = stockProduct({ name: 'Arroz', stock: 1 })
  const { rows } = await list()
  // Medium has enough, so only the small shirt is listed, beside the rice.
  expect(rows).toMatchObject([
    { name: 'Arroz', requires_variant: false },
    { name: 'Camisa • P', stock: 1, suggested_quantity: 5, unit_cost: 20, variant_id: small },
  ])
  // As another register may have written it: the shirt, and nobody knows in which size.
  shop.db.exec(`INSERT INTO purchase_list_items (product_id, requested_quantity, source, created_at, updated_at)
    VALUES (${shirt}, 4, 'remote', '', '')`)
  const remote = (await list()).rows.find(row => row.requires_variant)!
  // Sizes come in the order of their names, not in the order they were created.
  expect(remote.variants.map(({ name }) => name)).toEqual(['M', 'P'])
  // The item without a size goes last, so the rice is dealt with before the refusal.
  const listIds = [...rows, remote].map(({ list_id }) => list_id)
  await expect(shop.invoke('purchase-list:receive-bulk', { listIds })).rejects.toThrow('Escolha o tamanho/cor')
  // The error has undone the rice as well.
  expect(productById(rice)!.stock).toBe(1)

  const arrival = { listId: remote.list_id, variantId: medium!, unitCost: 25 }
  // The 4 shirts go to the medium size chosen on arrival: 11 becomes 15.
  expect((await shop.invoke('purchase-list:receive', arrival)).batch).toMatchObject({ previousStock: 11, newStock: 15 })
  // The shirt just received is among the ids but no longer open, so only two items are counted.
  expect(await shop.invoke('purchase-list:receive-bulk', { listIds })).toMatchObject({ count: 2, data: { rows: [] } })
  // The shirt had 12, then 4 medium and 5 small ones arrived: 21. The rice went from 1 to 6.
  expect([productById(rice)!.stock, productById(shirt)!.stock]).toEqual([6, 21])
  // Receiving the same items again is no error; it simply does nothing.
  expect(await shop.invoke('purchase-list:receive-bulk', { listIds })).toMatchObject({ count: 0 })
})

test('what the shop has given up leaves the list, and so do the sizes of what now shares one stock', async () => {
  const [rice, salt, wine, shirt] = ['Arroz', 'Sal', 'Vinho', 'Camisa'].map(name => stockProduct({ name }))
  const [glass, medium] = [wine!, shirt!].map(product_id => stockVariant({ product_id, name: 'M' }))
  // At this moment all four can be bought, the glass of wine included, since the wine does not
  // share its stock yet.
  for (const [productId, variantId] of [[rice], [salt], [wine, glass], [shirt, medium]])
    await shop.invoke('purchase-list:add', { productId: productId!, variantId, quantity: 1 })
  // Four ways to leave the list: product inactive, turned into a service, stock shared by its
  // portions, and size inactive.
  shop.db.exec(`UPDATE products SET active = 0 WHERE id = ${rice};
    UPDATE products SET product_type = 'service' WHERE id = ${salt};
    UPDATE products SET fraction_sale_enabled = 1 WHERE id = ${wine};
    UPDATE product_variants SET active = 0 WHERE id = ${medium}`)
  expect((await list()).rows).toEqual([])
})

test('each supplier is written to with his part, and the shop with what was chosen', async () => {
  // The second supplier has no phone.
  const [ana, bia] = [supplier('Ana', '11 98765-0001'), supplier('Bia')]
  stockProduct({ name: 'Arroz', stock: 0, supplier_id: ana })
  const salt = stockProduct({ name: 'Sal', stock: 0, supplier_id: bia })
  stockProduct({ name: 'Queijo', stock: 0.5, unit: 'kg', min_stock: 1.25 })
  const { rows, groups, totalsByUnit } = await list()
  // The group without a supplier comes first because its empty name sorts before the others.
  expect(groups.map(group => [group.supplier_id, group.supplier_name, group.items.length])).toEqual([
    [null, 'Sem fornecedor definido', 1],
    [ana, 'Ana', 1],
    [bia, 'Bia', 1],
  ])
  // Rice and salt need 6 each and make 12 UN; the cheese counts under KG although its unit was
  // typed in small letters.
  expect(totalsByUnit).toEqual({ KG: 2, UN: 12 })
  // An item without a supplier of its own is bought where its product comes from.
  const saltItem = rows.find(({ id }) => id === salt)!.list_id
  // For a single item an empty supplier clears the field, so the item follows its product from
  // here on.
  await shop.invoke('purchase-list:update', { listId: saltItem, supplierId: '' })
  shop.db.prepare('UPDATE products SET supplier_id = ? WHERE id = ?').run(ana, salt)
  // Leaves 4 of the 6 pending, which is the amount both messages must name.
  await shop.invoke('purchase-list:receive', { listId: saltItem, quantity: 2 })

  // Takes the text out of the last link that was opened.
  const opened = () => decodeURIComponent(shop.desktop.opened.at(-1)!.split('?text=')[1]!)
  await shop.invoke('purchase-list:whatsapp', { supplierId: ana })
  expect(opened()).toBe(
    'Olá! Segue a lista de reposição — Mercearia da Rita:\n\n• Arroz: 6 UN\n• Sal: 4 UN\n\nGerado pelo QuorvoOnline.',
  )
  // An empty supplier means the group without one, where the cheese is, and that group has no
  // phone.
  await expect(shop.invoke('purchase-list:whatsapp', { supplierId: '' })).rejects.toThrow('Cadastre o telefone')
  // The salt was the only item of this supplier and is now bought from the other.
  await expect(shop.invoke('purchase-list:whatsapp', { supplierId: bia })).rejects.toThrow('sem itens na lista')

  // Every id is sent twice, yet each item may appear only once in the message.
  const listIds = rows.flatMap(({ list_id }) => [list_id, list_id])
  await shop.invoke('purchase-list:whatsapp-admin', { listIds })
  // Sorted by name alone, without groups, and with "kg" as the product has it.
  expect(opened()).toBe(
    'Lista de compras — Mercearia da Rita\n\n• Arroz: 6 UN\n• Queijo: 2 kg\n• Sal: 4 UN\n\nGerado automaticamente pelo estoque mínimo no QuorvoOnline.',
  )
  await expect(shop.invoke('purchase-list:whatsapp-admin', { listIds: [] })).rejects.toThrow('Selecione itens abertos')
})

test('the printed list says what is still to be bought, from whom, and what it will cost', async () => {
  // Angle brackets and the ampersand would break the page if they were printed unescaped.
  stockProduct({ name: 'Arroz <5 kg>', stock: 1, cost: 4, supplier_id: supplier('Ana & Filhos') })
  stockProduct({ name: 'Sal', stock: 1 })
  // The salt comes first because it has no supplier.
  const [salt, rice] = (await list()).rows.map(({ list_id }) => list_id)
  await shop.invoke('purchase-list:receive', { listId: rice!, quantity: 2 })
  // Reduces the page to its text after the title: tags become blanks and blanks are joined.
  // Escaped characters stay escaped, so they can be checked.
  const paper = (ids?: number[]) => {
    const html = purchaseListHtml(ids)
    return html
      .slice(html.indexOf('</h1>'))
      .replace(/<[^>]+>/g, ' ')
      .replace(/\s+/g, ' ')
  }
  // After 2 have arrived the stock is 3 and 3 of 5 are still to buy, at 4 each R$ 12,00.
  expect(paper([rice!])).toContain(
    '16/03/2026, 23:30:00 1 produto(s) • custo estimado R$ 12,00 Ana &amp; Filhos Arroz &lt;5 kg&gt; Atual 3 UN • mínimo 0 Comprar 3 UN',
  )
  expect(paper()).toMatch(/2 produto\(s\).*Sem fornecedor definido Sal/)
  await shop.invoke('purchase-list:remove', { listId: salt! })
  // An id that has left the list selects nothing; it does not fall back to the whole list.
  expect(paper([salt!])).toContain('Nenhuma reposição selecionada')
})

test('bad figures are refused in a sentence, and of many changes all or none are made', async () => {
  const [rice, salt] = ['Arroz', 'Sal'].map(name => stockProduct({ name, stock: 1 }))
  const before = planned(await list())
  const [first, second] = (await list()).rows.map(({ list_id }) => list_id)
  // The cast allows payloads the types would forbid, such as an unknown id beside a text for a
  // quantity.
  const invoke = shop.invoke as (channel: string, payload: object) => Promise<unknown>
  // Each entry names the channel, what is sent and a part of the expected sentence. In the bulk
  // cases a valid item stands before the unknown one, so something could have been written before
  // the error.
  const refusals: [channel: string, payload: object, refusal: string][] = [
    ['add', { productId: rice, quantity: '2,5' }, 'Informe uma quantidade inteira para Arroz (UN).'],
    ['add', { productId: rice, quantity: -2 }, 'Informe uma quantidade maior que zero.'],
    ['add', { productId: rice, quantity: 'dois' }, 'Informe uma quantidade maior que zero.'],
    ['add', { productId: rice, quantity: '1e9' }, 'Confira os valores'],
    ['add', { productId: rice, quantity: 1, note: 'x'.repeat(1_000_000) }, 'podem ter até 500 caracteres'],
    ['add', { productId: rice, quantity: 1, variantId: 99 }, 'A variação não pertence a este produto'],
    ['add', { productId: rice, quantity: 1, supplierId: 99 }, 'Fornecedor não encontrado.'],
    ['add', { productId: 99, quantity: 1 }, 'Produto não encontrado, inativo ou de serviço.'],
    ['update', { listId: 99, quantity: 1 }, 'Este item já foi recebido ou retirado. Atualize a lista.'],
    ['update', { listId: 99, status: 'cancelled' }, 'Este item já foi recebido ou retirado. Atualize a lista.'],
    ['update', { listId: first, unitCost: '-1' }, 'Informe um custo válido, maior ou igual a zero.'],
    ['update-bulk', { listIds: [first, 99], quantity: 9 }, 'Este item já foi recebido ou retirado.'],
    ['update-bulk', { listIds: [first], quantity: '' }, 'Informe ao menos uma alteração.'],
    ['receive', { listId: 99 }, 'Item da lista não encontrado.'],
    ['receive', { listId: first, quantity: 1, requestId: 'curto' }, 'Identificador da entrada inválido.'],
    ['receive-bulk', { listIds: [first, 99] }, 'Item não encontrado. Atualize a lista.'],
    ['remove', { listIds: ['x'] }, 'Selecione ao menos um item.'],
  ]
  for (const [channel, payload, refusal] of refusals)
    await expect(invoke(`purchase-list:${channel}`, payload), refusal).rejects.toThrow(refusal)
  // Compared once after all refusals: a single leftover of any of them would show here.
  expect(planned(await list())).toEqual(before)

  // Figures arrive as text with a decimal comma, and "none" is a real change although it clears
  // the supplier.
  const { rows } = await shop.invoke('purchase-list:update-bulk', {
    listIds: [first!, second!],
    quantity: '7',
    unitCost: '1,50',
    supplierId: 'none',
  })
  expect(rows.map(row => [row.id, row.suggested_quantity, row.unit_cost])).toEqual([
    [rice, 7, 1.5],
    [salt, 7, 1.5],
  ])
})

test('everybody may look, and the owner changes the list at the computer that keeps the stock', async () => {
  const productId = stockProduct({ stock: 1 })
  const add = () => shop.invoke('purchase-list:add', { productId, quantity: 1 })
  shop.login(julianaPin)
  // The second login may read, and reading still brings the low product onto the list.
  expect((await list()).totalItems).toBe(1)
  await expect(add()).rejects.toThrow(
    'Somente o proprietário ou um administrador pode alterar a lista de compras e a entrada de estoque.',
  )
  shop.login(ritaPin)
  // From here on the refusal depends on the computer and no longer on the person, who is the owner
  // again.
  setSetting('device_role', 'terminal')
  await expect(add()).rejects.toThrow('A lista de compras e a entrada de estoque são gerenciados pelo computador Host')
  await expect(shop.invoke('purchase-list:recalculate')).rejects.toThrow('O recálculo da lista de compras são')
})

test('followed a piece at a time, the list keeps what somebody does between two pieces', async () => {
  const rice = stockProduct({ name: 'Arroz', stock: 1 })
  await list()
  // With 0 in stock the recommendation for the rice would rise to 6, so following has something to
  // change on it.
  stocked(rice, 0)
  stockProduct({ name: 'Sal', stock: 1 })
  const pieces = followStockInPieces()
  pieces.next()
  // Two steps are taken and the rest is left waiting, which leaves a gap for the change below.
  pieces.next()
  await shop.invoke('purchase-list:update', { listId: await only(), quantity: 8 })
  expect([...pieces].length).toBeLessThan(3)
  // The planned 8 survives the remaining pieces, and the salt that ran low meanwhile is added.
  expect(planned(await list())).toEqual([
    ['Arroz', 8, 'automatic_custom'],
    ['Sal', 5, 'automatic'],
  ])
  // Counts the whole table, not only what is listed: neither product was entered twice.
  expect(shop.db.prepare('SELECT COUNT(*) FROM purchase_list_items').pluck().get()).toBe(2)
})
