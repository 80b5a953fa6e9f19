/*
 * Checks how scale labels are read, by calling the shop's own handlers on a shop that is opened
 * before each test and closed after it. The helpers complete a label's body with its check digit,
 * register products by weight and read codes back. Many tests go from doubt to knowledge: a label
 * is guessed or refused first, then a sample label or a setting decides, and the same label is
 * read again. Products, samples and settings stay for the rest of a test, so the order of its
 * steps matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { checkDigitFits } from '../../../common/catalog/gtin'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/** A scale's usual label: a "2", the PLU, the figure, and the check digit. */
const label = (body: string) => [...'0123456789'].map(last => body + last).find(checkDigitFits)!
/**
 * Whatever is in the last argument replaces the defaults, such as the price or the kind of figure.
 */
const weighed = (name: string, scale_code: string, more: object = {}) =>
  shop.invoke('products:save', {
    data: { name, scale_code, price: 29.9, product_type: 'weight', scale_label_value_type: 'weight', ...more },
  })
const read = (barcode: string) => shop.invoke('scale:parse-barcode', { barcode })
const noLabel = { matched: false }

test('a label with a price or a weight is its product, that heavy', async () => {
  await weighed('Queijo', '450', { scale_label_value_type: 'auto' })
  // 2004500029903 splits into 20, 0450, 002990 and the check digit 3. The figure is R$ 29,90,
  // which at 29.90 per kilo buys exactly 1 kg.
  const price = { matched: true, mode: 'price', quantity: 1, embeddedTotal: 29.9, productCode: '0450' }
  expect(await read('2004500029903')).toMatchObject({
    ...price,
    product: { name: 'Queijo' },
    reconstructedPrefix: false,
  })
  // Some scanners lose the beginning.
  for (const lost of ['004500029903', '04500029903'])
    expect(await read(lost)).toMatchObject({ ...price, reconstructedPrefix: true, normalizedBarcode: '2004500029903' })

  await weighed('Presunto', '451')
  // 2, 00451 and 001250 are 1.250 kg; times 29.90 that is 37.375, rounded to 37.38. It is read
  // twice because two equal packages must become two lines with different ids.
  const [one, other] = [await read(label('200451001250')), await read(label('200451001250'))]
  expect(one).toMatchObject({ mode: 'weight', quantity: 1.25, embeddedTotal: 37.38, product: { name: 'Presunto' } })
  expect(one).not.toHaveProperty('lineId', (other as { lineId: string }).lineId)
  // The right check digit is 3.
  await expect(read('2004500029904')).rejects.toThrow('o dígito verificador não confere')
})

test('whose label it is: refused while two products claim it, then as one sample has taught', async () => {
  await weighed('Picanha', '7')
  await weighed('Fraldinha', '70')
  // With six digits of PLU the first label reads 000070 and 01250, which is product 70; with four,
  // the second reads 0007 and 0001250, which is product 7. Both weigh 1.25 kg either way, so the
  // figure can't decide.
  const [of7, of70] = [label('200007001250'), label('200070001250')]
  for (const claimed of [of7, of70]) await expect(read(claimed)).rejects.toThrow('formatos de PLU conflitantes')

  const product = { name: 'Picanha', price: 29.9, scale_code: '7', scale_label_value_type: 'weight' }
  const sample = await shop.invoke('scale:preview-barcode', { barcode: of7, printedWeight: '1,25', product })
  expect(sample).toMatchObject({ matched: true, confirmed: true, mode: 'weight', quantity: 1.25 })
  const { profile } = sample as { profile: object }
  const { id } = shop.db.prepare("SELECT id FROM products WHERE name = 'Picanha'").get() as { id: number }
  // Written straight to the row, the confirmed layout counts for the next label, also for that of
  // Fraldinha, which has no sample of its own.
  shop.db.prepare('UPDATE products SET scale_label_profile = ? WHERE id = ?').run(JSON.stringify(profile), id)

  expect(await read(of7)).toMatchObject({ product: { name: 'Picanha' }, quantity: 1.25 })
  expect(await read(of70)).toMatchObject({ product: { name: 'Fraldinha' }, quantity: 1.25 })
  // A product that has no PLU yet learns it from the same layout.
  const fresh = { name: 'Maminha', price: 29.9 }
  const taught = await shop.invoke('scale:preview-barcode', { barcode: label('200450001250'), product: fresh })
  expect(taught).toMatchObject({ suggestedScaleCode: '00450' })
})

/**
 * The kind is left open, so 001250 may be R$ 12,50 or 1.25 kg, which costs 62.50 at this price.
 */
const auto = { price: 50, scale_label_value_type: 'auto' }

/** Registers a product as its editor does after a sample label was read. */
async function teach(name: string, scale_code: string, barcode: string, printed: object) {
  const product = { name, scale_code, ...auto }
  const sample = await shop.invoke('scale:preview-barcode', { barcode, product, ...printed })
  // A sample that stays in doubt would store an unconfirmed layout and make the later steps of a
  // test meaningless.
  if (!sample.matched || !sample.confirmed) throw new Error(`${name} was not understood.`)
  const { mode, profile } = sample
  return weighed(name, scale_code, {
    ...{ ...auto, scale_label_value_type: mode, scale_label_profile: JSON.stringify(profile) },
  })
}

test('one sample says what all labels of the shop are', async () => {
  await weighed('Acém', '60', auto)
  await weighed('Patinho', '12345', auto)
  await weighed('Kibe', '61', { price: 50, scale_label_value_type: 'price' })
  const acem = label('200060001250')
  // Before the first sample it is guessed, and said so in the settings.
  expect(await read(acem)).toMatchObject({ mode: 'price', embeddedTotal: 12.5 })
  expect(await shop.invoke('scale:label-contents')).toEqual([])

  await teach('Picanha', '450', label('200450001250'), { printedWeight: '1,25' })
  const heavy = { mode: 'weight', quantity: 1.25, embeddedTotal: 62.5 }
  expect(await read(acem)).toMatchObject({ ...heavy, product: { name: 'Acém' } })
  expect(await read(label('212345001250'))).toMatchObject({ ...heavy, product: { name: 'Patinho' } })
  // Kibe's own kind of figure, the price, outweighs what Picanha's sample has taught.
  expect(await read(label('200061001250'))).toMatchObject({ mode: 'price', embeddedTotal: 12.5 })
  expect(await shop.invoke('scale:label-contents')).toEqual(['weight'])

  // "weight" stands there in every shop; what somebody chose decides.
  for (const [scale_value_type, mode] of [
    ['weight', 'weight'],
    ['price', 'price'],
    ['only_weight', 'weight'],
  ]) {
    await shop.invoke('settings:save', { scale_value_type })
    expect(await read(acem)).toMatchObject({ mode })
  }
  // The scale is the same when the product that taught its labels is sold no more.
  shop.db.prepare("UPDATE products SET active = 0, deleted_at = '2026-01-01' WHERE name = 'Picanha'").run()
  // Picanha is deleted by now, yet its stored sample still decides how Acém's label is read.
  expect(await read(acem)).toMatchObject(heavy)
})

test('a label whose PLU is not registered yet is never another product', async () => {
  await weighed('Acém', '60', auto)
  // With five digits the first is PLU 600, with four it is PLU 60 and 0001250. The second, read
  // with four, leaves 5001250, more than a package weighs or costs.
  const [of600, of605, of60] = [label('200600001250'), label('200605001250'), label('200060001250')]
  for (const unknown of [of600, of605]) await expect(read(unknown)).rejects.toThrow('salve uma etiqueta de exemplo')
  await teach('Picanha', '450', label('200450001250'), { printedWeight: '1,25' })
  // Once five digits are taught, the message can name the PLU that is lacking instead of speaking
  // of a conflict.
  await expect(read(of600)).rejects.toThrow(/^PLU 600 não está cadastrado/)
  await expect(read(of605)).rejects.toThrow(/^PLU 605 não está cadastrado/)
  expect(await read(of60)).toMatchObject({ product: { name: 'Acém' }, quantity: 1.25 })

  // A second scale with six digits of the PLU: what both could have printed is asked.
  await teach('Coxa', '123456', label('212345601250'), { printedWeight: '1,25' })
  await weighed('Asa', '605', auto)
  // Six digits give 000605 and 01250. Five would give PLU 60 with 501250, or 501.25 kg, which is
  // not plausible, so Asa is the one reading left.
  expect(await read(label('200060501250'))).toMatchObject({ product: { name: 'Asa' }, quantity: 1.25 })
  await weighed('Sobrecoxa', '600', auto)
  // Now both taught layouts find a product at 1.25 kg: 00060 with 001250, and 000600 with 01250.
  await expect(read(of60)).rejects.toThrow('formatos de PLU conflitantes')
})

test('who says that the shop’s PLUs have four digits needs no sample for them', async () => {
  await weighed('Acém', '60', auto)
  // 2, 0060 and 0006250 make R$ 62,50 for PLU 60, but five digits would make it PLU 600. That
  // doubt is refused until the setting says four.
  const ofFourDigits = label('200600006250')
  await expect(read(ofFourDigits)).rejects.toThrow('salve uma etiqueta de exemplo')
  await shop.invoke('settings:save', { scale_product_digits: 4 })
  expect(await read(ofFourDigits)).toMatchObject({ product: { name: 'Acém' }, embeddedTotal: 62.5 })
})

test('a sample without a PLU teaches nothing that it can’t know', async () => {
  // The PLU may be 00112 before 001250 or 001120 before 01250. The printed 1.25 kg fits both, so
  // it can't tell them apart.
  const sample = { barcode: label('200112001250'), printedWeight: '1,25', product: { name: 'Pão', price: 20 } }
  await expect(shop.invoke('scale:preview-barcode', sample)).rejects.toThrow('Informe o PLU')
  // Such a sample of an older version, which took 112 for 1120, speaks for its own product alone.
  const guessed = { length: 13, prefix: '20', prefixLength: 2, productDigits: 5, valueDigits: 5, learnedVersion: 3 }
  // This layout reads 20, 01120 and 01250, hence PLU 1120. Applied to Bolo's label it would find
  // 1130 instead of 113.
  const scale_label_profile = JSON.stringify({ ...guessed, valueType: 'weight', sample: sample.barcode })
  await weighed('Pão', '1120', { scale_label_profile })
  await weighed('Bolo', '113', auto)
  expect(await read(sample.barcode)).toMatchObject({ product: { name: 'Pão' }, quantity: 1.25 })
  expect(await read(label('200113001250'))).toMatchObject({ product: { name: 'Bolo' }, quantity: 1.25 })
})

test('the labels of a whole shop are right or refused, never another product', async () => {
  for (let plu = 1; plu <= 60; plu++)
    shop.db
      .prepare(
        `INSERT INTO products (name, price, unit, product_type, scale_code, scale_label_value_type, created_at, updated_at)
         VALUES (?, 20, 'KG', 'weight', ?, 'weight', '', '')`,
      )
      .run(`Corte ${plu}`, String(plu))
  const seen = { right: 0, refused: 0 }
  for (let plu = 1; plu <= 60; plu++)
    for (const grams of ['000090', '001250', '012345']) {
      // A refusal is counted, while a label read as another product fails the expectation below.
      const found = await read(label(`2${String(plu).padStart(5, '0')}${grams}`)).catch(() => null)
      if (!found) seen.refused += 1
      else {
        expect(found).toMatchObject({ product: { name: `Corte ${plu}` }, quantity: Number(grams) / 1000 })
        seen.right += 1
      }
    }
  // The 36 refused are PLUs 1 to 6 and their tenfold, 10 to 60: twelve products with three weights
  // each, where a shifted zero turns one into the other. The other 48 products give 144 labels.
  expect(seen).toEqual({ right: 144, refused: 36 })
})

test('two products with one PLU, and a label that says what it is', async () => {
  await weighed('Coxão', '450')
  await weighed('Patinho', '451', { barcode: '97890000000014' })
  // The mark "]C1" is cut off first; 3102 stands for two decimals, so 000875 is 8.75 kg.
  expect(await read(']C1(01)97890000000014(3102)000875')).toMatchObject({
    quantity: 8.75,
    product: { name: 'Patinho' },
  })
  expect(await read('(01)97890000000014(3922)2990')).toMatchObject({ mode: 'price', quantity: 1 })
  shop.db.exec('DROP TRIGGER product_code_scale_code_update_r406; DROP TRIGGER catalog_identity_products_update422')
  // 00450 and 450 are the same PLU, since leading zeros don't count in the comparison.
  shop.db.exec("UPDATE products SET scale_code = '00450' WHERE name = 'Patinho'")
  await expect(read(label('200450001250'))).rejects.toThrow(
    /^PLU 0450 cadastrado .*: Coxão .*, Patinho .*Códigos repetidos/,
  )
})

// These give a plain "no label" instead of an error: too few digits, more than 200 characters, a
// first digit other than 2, or a PLU that no product has while no layout is taught.
test.each([
  ['a name', 'Pão francês'],
  ['nothing', ''],
  ['a code of a megabyte', '2'.repeat(1e6)],
  ['a manufacturer’s code', '7890000000017'],
  ['a PLU that nobody has', label('209990001250')],
])('no label: %s', async (_, code) => {
  await weighed('Queijo', '450')
  expect(await read(code)).toEqual(noLabel)
})

test('a code of its own is never read as a label', async () => {
  await weighed('Queijo', '450')
  // The same digits would be a label of Queijo with 1.25 kg, but a registered barcode goes first.
  // The SKU is found in capitals too.
  const data = { name: 'Camiseta', price: 39.9, barcode: label('200450001250'), sku: 'Azul-P' }
  await shop.invoke('products:save', { data })
  for (const code of [data.barcode, 'AZUL-P']) expect(await read(code)).toEqual({ ...noLabel, registeredProduct: true })
})

test('a label of the fixed layout is read with grams, whatever was stored for them', async () => {
  await weighed('Queijo', '450')
  await shop.invoke('settings:save', { scale_prefix: '9', scale_barcode_length: 11, scale_decimals: 0 })
  // 9, 00450 and 01250 are read with three decimals as 1.25 kg, although the settings store none.
  expect(await read('90045001250')).toMatchObject({ quantity: 1.25, profile: { symbology: 'FIXED' } })
})

test('a sample label is confirmed by what is printed on it', async () => {
  const product = { name: 'Queijo', price: 29.9, scale_code: '450', scale_label_value_type: 'auto' }
  const preview = (printed: object, other: object = {}) =>
    shop.invoke('scale:preview-barcode', { barcode: '2004500029903', product: { ...product, ...other }, ...printed })
  // 002990 could be 2.99 kg or R$ 29,90. A preferred kind picks which one is shown but confirms
  // nothing; the printed total does.
  const open = await preview({ preferredType: 'weight' })
  expect(open).toMatchObject({ mode: 'weight', requiresConfirmation: true, alternatives: [{}, {}] })
  expect(await preview({ printedTotal: '29,90' })).toMatchObject({ mode: 'price', confirmed: true })
  // The input is 1000.5 kg in Brazilian notation, which neither reading of this label comes to.
  await expect(preview({ printedWeight: '1.000,5' })).rejects.toThrow(/^Nenhum formato confere/)
  await expect(preview({ printedWeight: '0' })).rejects.toThrow('positivo')
  // Without a price it would pass for a weight, and every later label with it.
  await expect(preview({}, { price: 0 })).rejects.toThrow('Informe o preço por kg')
  expect(await preview({}, { scale_code: '9' })).toMatchObject({ matched: false })
})
