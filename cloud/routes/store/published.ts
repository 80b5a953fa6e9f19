/*
 * Takes the products, categories and variations that a shop sends and keeps them in the company's
 * published record, keyed by localId. Rows without one are dropped, and of two rows with the same
 * one the later wins. publishedBy hands out the record itself, so writing into it is all the
 * storing there is.
 */
import { type CompanyAsk, type CompanyRoutes, Refusal, records, text } from '../../ask'
import { noteSoldAtTills } from '../../ledger/site-orders'
import type { Json } from '../../state'
import { publishedBy, storeOf } from './store'

/** Each is known by the number that it has at the shop's Host. */
const byNumber = (rows: Json[]): Record<string, Json> =>
  Object.fromEntries(rows.filter(({ localId }) => text(localId)).map(row => [text(row.localId), row]))

/** Without a word about its photo, a product keeps the one that it has. */
function keepItem({ keepFile }: CompanyAsk, known: Json | undefined, { imageData, ...item }: Json): Json {
  // Only a base64 image whose type is plain lower-case letters matches, such as
  // "data:image/png;base64,...". With anything else base64 stays empty, and the photo comes from
  // the sent imageUrl, then from the known one.
  const [, type = '', base64 = ''] = /^data:(image\/[a-z]+);base64,(.*)$/s.exec(text(imageData)) ?? []
  const sent = base64 ? keepFile(Buffer.from(base64, 'base64'), type).url : text(item.imageUrl)
  return { ...item, imageUrl: item.removeImage ? '' : sent || known?.imageUrl || '' }
}

/** What the shop publishes: its customers see it at the store's address. */
export const publishedRoutes: CompanyRoutes = {
  'POST /api/storefront/items/sync': ask => {
    if (!storeOf(ask.company).created) throw new Refusal(422, 'Crie a loja antes de publicar produtos.')
    const { items } = publishedBy(ask.company)
    const sent = Object.entries(byNumber(records(ask.body.items)))
    // Names are checked before the first write, so a refused batch leaves what was published as it
    // was.
    const [nameless] = sent.find(([, { name }]) => !text(name)) ?? []
    if (nameless) throw new Refusal(422, `O produto ${nameless} está sem nome.`)
    for (const [id, item] of sent) items[id] = keepItem(ask, items[id], item)
    noteSoldAtTills(ask.company, ask.body.stockOrderIds)
    const imageCount = sent.filter(([, { imageData }]) => text(imageData)).length
    return { ok: true, count: sent.length, imageCount, imageFailures: [] }
  },
  'POST /api/storefront/categories/sync': ({ company, body }) => {
    const published = publishedBy(company)
    const sent = byNumber(records(body.categories))
    // With 1 and 2 published, sending 2 and 3 leaves 1, 2 and 3; with replaceAll only 2 and 3
    // stay.
    published.categories = body.replaceAll ? sent : { ...published.categories, ...sent }
    return { ok: true, count: Object.keys(sent).length }
  },
  'POST /api/storefront/variations/sync': ({ company, body }) => {
    const sent = byNumber(records(body.variations))
    Object.assign(publishedBy(company).variations, sent)
    return { ok: true, count: Object.keys(sent).length }
  },
}
