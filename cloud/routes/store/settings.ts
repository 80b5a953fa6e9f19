/*
 * Reads and saves what a shop sets up for its service and deliveries. Each name in a table of
 * lists gets a GET and a POST route, both working on the same entry of the store's lists, where
 * the delivery runs look up their driver. Delivery settings lie on the company itself, the
 * operation profile in its store. A save replaces what was there, without merging.
 */
import { type CompanyRoutes, record, records } from '../../ask'
import { storeOf } from './store'

const templateVariables = ['cliente', 'pedido', 'total', 'loja']

/** Kept as it is sent, each whole. The fields beside the rows are the service's own. */
const lists: Record<string, (url: string) => object> = {
  'delivery-drivers': url => ({ appUrl: `${url}/motoboy/` }),
  'delivery-zones': () => ({}),
  'delivery-points': () => ({}),
  waiters: url => ({ appUrl: `${url}/garcom/` }),
  tables: () => ({}),
  'email-templates': () => ({ variables: templateVariables }),
}

const listRoutes: CompanyRoutes = Object.fromEntries(
  Object.entries(lists).flatMap(([name, besides]) => [
    [
      `GET /api/storefront/${name}`,
      ({ company, url }) => ({ ok: true, rows: storeOf(company).lists[name] ?? [], ...besides(url) }),
    ],
    [
      `POST /api/storefront/${name}`,
      ({ company, body, url }) => {
        // A row without an id gets its place counted from 1, so a first list of three gets 1, 2
        // and 3. An id that is there stays, as orders on a run keep their driver's.
        const rows = records(body.rows).map((row, index) => ({ ...row, id: row.id || index + 1 }))
        storeOf(company).lists[name] = rows
        return { ok: true, rows, ...besides(url) }
      },
    ],
  ]) satisfies [string, CompanyRoutes[string]][],
)

/** What the shop decides about bringing its goods. */
export const storeSettingRoutes: CompanyRoutes = {
  ...listRoutes,
  'GET /api/storefront/delivery-settings': ({ company }) => company.deliverySettings,
  'POST /api/storefront/delivery-settings': ({ company, body }) => {
    company.deliverySettings = record(body)
    return company.deliverySettings
  },
  'GET /api/storefront/operation-profile': ({ company }) => storeOf(company).operationProfile,
  'POST /api/storefront/operation-profile': ({ company, body }) => {
    storeOf(company).operationProfile = record(body)
    return body
  },
}
