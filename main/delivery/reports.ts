/*
 * Makes one handler for each report channel from a table of reports. A call turns its filters into
 * a query, and head and query into a cache key, so each set of filters is kept apart; cloudFirst
 * then gets the answer, with the report's own empty form to fall back on.
 */
import type { Fields } from '../../common/fields'
import { readFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { storefrontOnlineReady } from '../storefront/provisioning'
import { cloudFirst, type Head, isLoggedIn, keyOf, makeRoom, queryOf } from './answers'

type Report = {
  path: string
  timeout: number
  head: Head
  /** Shown where no answer was ever kept. */
  nothing: Fields
  /** Whether the cloud can know something. */
  ready(): boolean
}

const noRows = { rows: [] }
const empty = { ...noRows, summary: {} }

/**
 * The keys are the channel names, and "satisfies" keeps them literal, so that the exported type
 * knows each channel.
 */
const reports = {
  'delivery:driver-report': {
    ...{ path: 'driver-report', timeout: 10_000, head: 'driver_report', nothing: empty, ready: storefrontOnlineReady },
  },
  'orders:channel-report': {
    ...{ path: 'channel-report', timeout: 10_000, head: 'channel_report', nothing: empty, ready: isLoggedIn },
  },
  'delivery:analytics': {
    ...{ path: 'analytics', timeout: 15_000, head: 'delivery_analytics', ready: storefrontOnlineReady },
    nothing: { topProducts: [], reviews: noRows, requests: noRows, collections: noRows },
  },
  'delivery:collections-report': {
    ...{ path: 'collections-report', timeout: 12_000, head: 'delivery_collections', nothing: empty },
    ready: storefrontOnlineReady,
  },
} satisfies Record<string, Report>

const ask =
  ({ path, timeout, head, nothing, ready }: Report) =>
  (filters?: Fields): Promise<Fields> => {
    const query = queryOf(filters)
    const key = keyOf(head, query)
    // Room is made only for a key with nothing cached, and only while the cloud can be asked:
    // otherwise no new answer would come to fill it.
    const isNew = ready() && readFastRemoteCache(key, null) === null
    if (isNew) makeRoom(head)
    return cloudFirst({ key, path: `${path}?${query}`, timeout, nothing, ready: ready() })
  }

/** What the cloud adds up over the orders of all channels. */
export const deliveryReportChannels = Object.fromEntries(
  Object.entries(reports).map(([channel, report]) => [channel, ask(report)]),
) as { [Channel in keyof typeof reports]: ReturnType<typeof ask> }
