/*
 * Draws two documents in a real browser, joins them, joins the result once more with the first,
 * and walks the page tree of the final file by its own table. This proves that offsets, object
 * numbers and parents still agree after a second renumbering. Without a browser the test is
 * skipped and the hooks have next to nothing to do.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../../desktop/browser/find'
import { withRealPages } from '../../../tests/real-pages'
import { openShop, type Shop } from '../../../tests/shop'
import { inTurns } from '../../frame/turns'
import { joinPdfs } from './join-pdf'
import { openDocument, settled } from './window'

let shop: Shop
let end = () => {}
beforeAll(async () => {
  if (!findBrowser()) return
  shop = await openShop()
  end = await withRealPages(shop)
})
afterAll(async () => {
  end()
  await shop?.close()
})

test.runIf(findBrowser())('documents that were drawn one by one are one file', async () => {
  // The title looks like an object reference on purpose, and the forced break gives each document
  // two pages.
  const page = (label: string) => `<title>1 0 R</title><body>${label}<p style="break-before: page">${label}`
  const files: Uint8Array[] = []
  for (const label of ['Gôndola', 'Balcão']) {
    const window = await openDocument(page(label), { name: 'etiquetas', width: 900, height: 900, wait: settled })
    files.push(await window.pdf({ page: 'A4', margin: 0 }))
    window.destroy()
  }
  const one = await inTurns(joinPdfs(files))
  // Whoever joins it again goes by its own table.
  const twice = Buffer.from(await inTurns(joinPdfs([one, files[0]!]))).toString('latin1')
  const [, size, root] = /trailer\n<<\/Size (\d+)\n\/Root (\d+) 0 R>>/.exec(twice.slice(-200))!
  // An entry's position in the table is its object's number. Read as latin1, one character is one
  // byte, so the offsets serve as string positions.
  const places = [...twice.slice(twice.lastIndexOf('xref\n0')).matchAll(/^(\d{10}) \d{5} [fn] $/gm)]
  expect(places).toHaveLength(Number(size))
  const object = (number: string | number) => {
    const from = Number(places[Number(number)]![1])
    return twice.slice(from, twice.indexOf('endobj', from))
  }
  // A node with kids adds up their pages and a node without any counts as one; on the way each
  // must carry its own number and name its parent.
  const pagesUnder = (number: string, parent: string): number => {
    const text = object(number)
    expect(text).toMatch(new RegExp(`^${number} 0 obj`))
    if (parent) expect(text).toContain(`/Parent ${parent} 0 R`)
    const [, kids] = /\/Kids \[([^\]]*)/.exec(text) ?? []
    return kids ? [...kids.matchAll(/(\d+) 0 R/g)].reduce((sum, [, kid]) => sum + pagesUnder(kid!, number), 0) : 1
  }
  // The first join has 2 + 2 pages, and the second adds 2 more.
  expect(pagesUnder(/\/Pages (\d+)/.exec(object(root!))![1]!, '')).toBe(6)
})
