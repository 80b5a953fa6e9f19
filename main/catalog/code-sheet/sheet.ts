/*
 * Builds the printable HTML page with one card per active product, grouped under category
 * headings. The products come from one query sorted by category and name, and are turned into
 * cards in groups of 16 with a pause after each group. Stored photos are embedded in the page, so
 * it needs no local image files when it is shown or printed. Text from the database is escaped
 * where it enters the HTML.
 */
import { setImmediate as breathe } from 'node:timers/promises'
import { idOf, numberOf, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { escapeHtml, foldSearchText } from '../../../common/text'
import { statement } from '../../database/statements'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { detectProductImageBuffer } from '../../frame/images/format'
import { localProductImagePath, readProductImage } from '../../frame/images/store'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { code39Svg } from '../../printing/barcode'
import type { ProductRow } from '../product-rows'

/**
 * A codeType of 'barcode' puts the barcode first, 'both' adds it as a second line, and anything
 * else shows the internal code alone. Photo and price are left out only on an explicit false, so
 * missing options show both.
 */
export type CodeSheetOptions = {
  category?: string
  ids?: unknown
  codeType?: string
  showPhoto?: boolean
  showPrice?: boolean
}

/**
 * Limits the ids that are picked by hand, counted after duplicates are dropped.
 */
const mostProducts = 5000
/** Printed 29 mm wide, more pixels than these only make the file larger. */
const photoPixels = 400
/** Below this many bytes a photo is not worth the work. */
const smallPhoto = 64 * 1024

/** The products' cards on A4 sheets, by category: what they are called, what they look like and what to type or scan. */
export async function productCodeSheetHtml(options: CodeSheetOptions = {}): Promise<string> {
  const category = textOf(options.category)
  const products = chosenProducts(category, options.ids)
  if (!products.length) throw new Error('Nenhum produto ativo foi encontrado nesta categoria.')
  const company = escapeHtml(getSetting('company_name') || 'QuorvoOnline')
  const printedAt = formatBusinessDateTime(now())

  // Remembered before the first await and compared at the end. If the context changed during the
  // pauses, the call fails there instead of returning a list that mixes two of them.
  const context = tenantRequestContext()
  const cards: string[] = []
  let heading = ''
  // At most 16 photos are read and scaled at a time: 35 products make groups of 16, 16 and 3.
  for (let at = 0; at < products.length; at += 16) {
    const group = products.slice(at, at + 16)
    const photos = options.showPhoto === false ? [] : await Promise.all(group.map(photoBox))
    for (const [index, product] of group.entries()) {
      const category = textOf(product.category) || 'Sem categoria'
      // Compares the folded names, so spellings that fold alike share one heading. This works only
      // because the query sorts by the folded category; in another order headings would repeat.
      if (foldSearchText(category) !== heading) cards.push(`<h2>${escapeHtml(category)}</h2>`)
      heading = foldSearchText(category)
      // With photos switched off the list is empty, and the fallback gives the card no photo box
      // at all, not even the SEM FOTO one.
      cards.push(card(product, category, photos[index] ?? '', options))
    }
    // Thousands of cards take seconds, in which the till goes on.
    await breathe()
  }
  assertTenantRequestContext(context)
  // The content policy lets in images only as embedded data or over https, and styles only inline.
  // A script, a web font or a local image path added to the page would not load.
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data: https:; style-src 'unsafe-inline'">
<title>Lista A4 de produtos e códigos</title>
<style>${style}</style>
</head>
<body>
<header>
  <div><small>${company}</small><h1>Lista A4 de produtos e códigos</h1></div>
  <p><strong>${escapeHtml(category || 'Todas as categorias')}</strong><br>${escapeHtml(printedAt)}</p>
</header>
<main>${cards.join('\n')}</main>
<footer>${company} • ${products.length} produto(s) • foto, nome, código e categoria para conferência</footer>
</body>
</html>`
}

function chosenProducts(category: string, ids: unknown): ProductRow[] {
  // Anything that is not a list counts as no choice. An empty result becomes '[]', which switches
  // the id condition off in the query, so the category alone decides.
  const chosen = [...new Set((Array.isArray(ids) ? ids : []).map(idOf).filter(Boolean))].slice(0, mostProducts)
  return statement<ProductRow>(
    state.db,
    `SELECT * FROM products WHERE active = 1 AND COALESCE(deleted_at, '') = ''
       AND (@category = '' OR lower(trim(COALESCE(category, ''))) = lower(@category))
       AND (@ids = '[]' OR id IN (SELECT value FROM json_each(@ids)))
     ORDER BY pdv_fold(category), pdv_fold(name), id`,
  ).all({ category, ids: JSON.stringify(chosen) })
}

/**
 * Only the code is escaped. Captions go in as they are and must stay fixed texts.
 */
const codeLine = (caption: string, code: string) => `<small>${caption}</small><b>${escapeHtml(code)}</b>`

function card(product: ProductRow, category: string, photo: string, { codeType, showPrice }: CodeSheetOptions): string {
  // A product without a sku is known by its id, so each card has a code to show.
  const internal = textOf(product.sku) || String(product.id)
  const barcode = textOf(product.barcode)
  // When barcodes are asked for and a product has none, its card falls back to the internal code,
  // and the caption follows.
  const byBarcode = codeType === 'barcode' && barcode !== ''
  const main = byBarcode ? barcode : internal
  // With sku S1 and barcode S1 there is no second line, since it would only repeat the first.
  const second = codeType === 'both' && barcode && barcode !== internal ? codeLine('CODIGO DE BARRAS', barcode) : ''
  const price = showPrice === false ? '' : `<strong>${currency(numberOf(product.price))}</strong>`
  // The drawn bars hold the same code as the large text above them. The second code is given as
  // text only.
  return `<article>${photo}<div>
  <span class="chip">${escapeHtml(category)}</span>
  <h3>${escapeHtml(product.name)}</h3>
  <p class="code">${codeLine(byBarcode ? 'CODIGO DE BARRAS' : 'CODIGO INTERNO', main)}</p>
  ${code39Svg(main)}
  ${second && `<p class="second">${second}</p>`}
  <p class="foot"><span>${escapeHtml(textOf(product.unit) || 'UN')} • ${escapeHtml(category)}</span>${price}</p>
</div></article>`
}

async function photoBox(product: ProductRow): Promise<string> {
  // The stored photo comes first. The cloud address is used only when that gives nothing, and the
  // words SEM FOTO when both are empty.
  const source = (await storedPhoto(product.image_path)) || cloudPhoto(product.cloud_image_url)
  return `<figure>${source ? `<img alt="" src="${escapeHtml(source)}">` : 'SEM<br>FOTO'}</figure>`
}

/**
 * Other addresses count as no photo, because the page's content policy would block them and leave
 * an empty frame.
 */
const cloudPhoto = (address: unknown) => (/^https:\/\//i.test(textOf(address)) ? textOf(address) : '')

/** A photo that is gone or that nobody can read leaves its card without one, not the shop without its list. */
async function storedPhoto(reference: unknown): Promise<string> {
  if (!textOf(reference)) return ''
  const inline = (mime: string, bytes: Uint8Array) => `data:${mime};base64,${Buffer.from(bytes).toString('base64')}`
  try {
    // Any failure from here on, whether in finding, reading, detecting or scaling, ends in the
    // catch. The empty result there lets photoBox try the cloud address.
    const bytes = await readProductImage(localProductImagePath(reference).absolute)
    // Up to 65536 bytes the file goes in unchanged under its detected type. One byte more and it
    // is redrawn as a JPEG.
    if (bytes.length <= smallPhoto) return inline(detectProductImageBuffer(bytes).mime, bytes)
    const picture = await state.desktop.picture(bytes, photoPixels)
    // A picture that could not be decoded comes back empty and is treated like a missing one.
    return picture.empty ? '' : inline('image/jpeg', await picture.jpeg(82))
  } catch {
    return ''
  }
}

/**
 * Sizes are in millimetres because the page is meant for A4 paper. A heading spans both columns
 * and avoids a page break right after it, and a card avoids being split between two pages. The
 * photo box stays 29 mm square with or without a photo, so the text of all cards with a box lines
 * up.
 */
const style = `
@page { size: A4; margin: 9mm }
* { box-sizing: border-box; margin: 0 }
body { color: #14213d; font: 9pt/1.25 "Segoe UI", Arial, sans-serif; -webkit-print-color-adjust: exact }
header { display: flex; justify-content: space-between; align-items: end; padding-bottom: 2.5mm; border-bottom: .5mm solid }
header small { text-transform: uppercase; letter-spacing: .08em; font-weight: 700 }
h1 { font-size: 15pt }
header p { text-align: right; font-size: 8.5pt }
main { display: grid; grid-template-columns: 1fr 1fr; gap: 3mm; margin: 3mm 0 }
h2 { grid-column: 1 / -1; padding: 1mm 2mm; font-size: 11pt; background: #e8eef7; break-after: avoid }
article { display: flex; gap: 3mm; min-width: 0; min-height: 43mm; padding: 2.5mm; border: .3mm solid #9aa8bd; border-radius: 2mm; break-inside: avoid }
article > div { display: flex; flex: 1; flex-direction: column; gap: 1mm; min-width: 0 }
figure { display: grid; flex: none; place-items: center; align-self: center; width: 29mm; height: 29mm; color: #5c6b84; font-weight: 700; text-align: center; background: #f3f6fa; border-radius: 1.5mm }
figure img { width: 100%; height: 100%; object-fit: contain }
.chip { align-self: start; max-width: 100%; padding: 0 1.5mm; overflow: hidden; font-size: 7pt; white-space: nowrap; text-overflow: ellipsis; background: #e8eef7; border-radius: 3mm }
h3 { display: -webkit-box; overflow: hidden; font-size: 10pt; overflow-wrap: anywhere; -webkit-box-orient: vertical; -webkit-line-clamp: 2 }
.code small, .second small { display: block; font-size: 6.5pt; letter-spacing: .05em }
.code b { display: block; font: 700 15pt/1.1 Consolas, "Courier New", monospace; overflow-wrap: anywhere }
.second b { font: 700 9pt Consolas, "Courier New", monospace; overflow-wrap: anywhere }
.barcode-svg { width: 100%; height: 8mm }
.foot { display: flex; justify-content: space-between; gap: 2mm; margin-top: auto; font-size: 8pt }
.foot strong { font-size: 10pt; white-space: nowrap }
footer { padding-top: 2mm; font-size: 8pt; text-align: center; border-top: .2mm solid #9aa8bd }
`
