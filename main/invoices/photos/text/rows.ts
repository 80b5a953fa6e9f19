/*
 * Picks the goods out of the lines of one page. A known unit followed by three figures marks a
 * row, and the words before it are then split into code, name, NCM and CFOP. A row that lacks a
 * name or a usable figure is left out.
 */
import { toCents } from '../../../../common/money'
import type { InvoicePhotoItem } from '../../../../common/purchasing/form'
import { foldSearchText } from '../../../../common/text'
import { printedNumber } from './lines'

/**
 * Compared in capitals. A row whose unit is not listed here is not recognised as goods.
 */
const units = new Set('UN UND UNID PC PÇ PCT PT CX FD KG G LT L ML M MT PAR DZ'.split(' '))
const header = /descricao|quantidade|vl\.? unit|v\. unit/

/** The goods on one page: each line ends in its unit, its quantity, its cost and its total. */
export function readRows(lines: readonly string[], page: number): InvoicePhotoItem[] {
  const items: InvoicePhotoItem[] = []
  // A long name goes on in the next line, where the figures are.
  let begun = ''
  for (const line of lines) {
    const row = rowIn(line) ?? (begun ? rowIn(`${begun} ${line}`) : null)
    // One line at most is kept waiting, and just if it begins with a code and a name. The next
    // line either completes it or takes its place.
    begun = !row && /^\d{1,14} \p{Script=Latin}/u.test(line) && line.length < 220 ? line : ''
    const item = row && itemOf(row)
    if (item) items.push({ ...item, page, sourceLine: line })
  }
  return items
}

type Row = { words: string[]; unit: string; figures: string[] }

const isFigure = (word: string | undefined): boolean => word !== undefined && /^[\d.,]+$/.test(word)

function rowIn(line: string): Row | null {
  const words = line.split(' ')
  // A name must stand before the unit, so the first word is no candidate. In "ARROZ TIPO 1
  // 19059090 102 5102 UN 2 15,90 31,80 0,00" the three figures after UN are taken and the 0,00 is
  // ignored.
  const at = words.findIndex(
    (word, at) => at > 0 && units.has(word.toUpperCase()) && [1, 2, 3].every(next => isFigure(words[at + next])),
  )
  if (at < 0) return null
  return { words: words.slice(0, at), unit: words[at]!.toUpperCase(), figures: words.slice(at + 1, at + 4) }
}

function itemOf({ words, unit, figures }: Row): Omit<InvoicePhotoItem, 'page' | 'sourceLine'> | null {
  if (header.test(foldSearchText(words.join(' ')))) return null
  let name = words
  let [ncm, cfop] = ['', '']
  // Matches an ending such as "19059090 102 5102". It is cut off if at least one word remains as
  // the name.
  const tail = /^(\d{8}) \d{2,4} (\d{4})$/.exec(name.slice(-3).join(' '))
  if (tail && name.length > 3) {
    ;[, ncm = '', cfop = ''] = tail
    name = name.slice(0, -3)
  }
  const [first = ''] = name
  // "001" is a code, as it has a digit and a name follows; "ARROZ" has no digit and stays in the
  // name.
  const productCode = name.length > 1 && /^(?=.*\d)[\w.-]{1,20}$/.test(first) ? first : ''
  const description = (productCode ? name.slice(1) : name).join(' ')
  const [quantity = null, unitCost = null, total = null] = figures.map(printedNumber)
  // A quantity of 0 drops the row, as does a figure like "1.2.3" that is no number; a cost or
  // total of 0 is kept.
  if (!description || !quantity || quantity < 0 || unitCost === null || unitCost < 0 || total === null) return null
  return {
    description,
    productCode,
    barcode: /^\d{8,14}$/.test(productCode) ? productCode : '',
    unit,
    quantity,
    unitCost,
    total,
    ncm,
    cfop,
    needsReview: Math.abs(toCents(quantity * unitCost) - toCents(total)) > 2,
    updateStock: false,
    productId: null,
    productSearch: '',
    matchedProductUnit: '',
  }
}
