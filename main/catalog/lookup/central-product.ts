import { validBarcode } from '../../../common/catalog/gtin'
import { textOf } from '../../../common/fields'
import type { CloudRecord } from '../../server/request'

/** What the companies' shared product base knows about a barcode. */
export type CentralProduct = {
  barcode: string
  name: string
  brand: string
  category: string
  quantity: string
  attribution: string
  ncm: string
  cest: string
  source: 'Quorvo'
  centralRevision: number
  image_path: string
}

const sameWidth = (code: string) => code.padStart(14, '0')

/** The cloud's record in our own words; null when it is about another product or has no name. */
export function mapCentralProduct(row: CloudRecord, code: string): CentralProduct | null {
  const field = (name: string, most: number) =>
    textOf(row[name])
      .replace(/[\u0000-\u001f]/g, ' ')
      .trim()
      .slice(0, most)
  const digits = (name: string, count: number) => {
    const text = textOf(row[name])
    return text.length === count && /^\d+$/.test(text) ? text : ''
  }
  const found = validBarcode(row.barcode)
  const name = field('name', 350)
  if (!found || sameWidth(found) !== sameWidth(code) || !name) return null
  return {
    barcode: code,
    name,
    brand: field('brand', 150),
    category: field('category', 100),
    quantity: field('quantity', 80),
    attribution: field('attribution', 1200),
    ncm: digits('ncm', 8),
    cest: digits('cest', 7),
    source: 'Quorvo',
    centralRevision: Number(row.revision) || 0,
    image_path: '',
  }
}
