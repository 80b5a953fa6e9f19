/*
 * Turns the last 2000 products into goods sold by weight and times how fast the program reads a
 * scale's barcode. Labels are built from the same number that weighGoods stores as scale_code, so
 * label(n) belongs to the nth of these products. weighGoods has to have run before the measuring,
 * which first checks that one label is recognised.
 */
import { checkDigitFits } from '../../common/catalog/gtin'
import type { ScaleLabelProfile } from '../../common/selling/scale-label'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'
import { nameOf, size } from './goods'

const weighed = 2000
/** Behind every number that a product without a code has as its code. */
const pluOf = (n: number) => size.products + 10_000 + n

function label(n: number): string {
  // With n = 7 the weight field is 000107, or 0.107 kg at three decimals. The body has its twelve
  // digits only while pluOf(n) has five.
  const body = `2${pluOf(n)}${String(100 + (n % 3000)).padStart(6, '0')}`
  return [...'0123456789'].map(last => body + last).find(checkDigitFits)!
}

/** The last goods of the list are sold by weight; every tenth of them has taught its label. */
export function weighGoods(db: Db): void {
  const profile: ScaleLabelProfile = {
    ...{ symbology: 'EAN13', length: 13, prefix: '2', prefixLength: 1, productDigits: 5, valueDigits: 6 },
    ...{ valueDecimals: 3, valueType: 'weight', checkDigit: true, sample: label(1), learnedVersion: 3 },
  }
  const first = size.products - weighed
  // The first weighed product, id first + 1, gets pluOf(1). iif takes any remainder but 0 as true,
  // so only ids divisible by ten receive the profile.
  db.prepare(
    `UPDATE products SET product_type = 'weight', unit = 'KG', package_unit = 'KG', scale_label_value_type = 'weight',
       scale_code = CAST(id - ? + ? AS INTEGER), scale_label_profile = iif(id % 10, '', ?) WHERE id > ? AND id <= ?`,
  ).run(first, pluOf(0), JSON.stringify(profile), first, size.products)
}

export async function measureScaleLabels(line: Line): Promise<void> {
  heading('Labels of a scale')
  const read = (barcode: string) => line.invoke('scale:parse-barcode', { barcode })
  const empty = await time(500, () => line.invoke('cash:quick-status'))
  if (!(await read(label(7))).matched)
    throw new Error('This large shop weighs nothing yet: delete data/bench, and it is made anew.')
  note({
    name: 'scale:parse-barcode, a label',
    ms: await time(200, run => read(label(1 + ((run * 7919) % weighed)))),
    floor: empty,
    limit: { ms: 10 },
  })
  note({
    name: 'scale:parse-barcode, a name',
    ms: await time(200, run => read(nameOf(run))),
    floor: empty,
    limit: { ms: 1 },
  })
}
