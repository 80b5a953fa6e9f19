import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto'
import {
  normalizePriceSchedule,
  type PriceQuote533,
  type PriceSchedule,
  type PriceScheduleBundle,
  schedulePercentAt,
} from '../../../common/pricing/schedule'
import { deviceRoleState } from '../../computer/role'
import type { Db } from '../../database/connection'
import { businessTimezone } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { emitHostManagedSettingsChanged } from '../../settings/host-settings'
import { companySecret } from './company-secret'
import { stillHolds } from './still-holds'

export const priceScheduleKey = 'pos_time_pricing533'

function scheduleInForce(): PriceSchedule {
  try {
    return normalizePriceSchedule(JSON.parse(getSetting(priceScheduleKey) || '{}'))
  } catch {
    // A document that nobody can read raises no price.
    return normalizePriceSchedule({})
  }
}

const signature = ({ tenant, revision, minute, percent, version }: Omit<PriceQuote533, 'signature'>) =>
  createHmac('sha256', companySecret())
    .update(JSON.stringify([tenant, revision, minute, percent, version]))
    .digest('hex')

const minuteMs = 60_000
const thisMinute = () => Math.floor(Date.now() / minuteMs) * minuteMs

function quoteFor(minute: number, schedule: PriceSchedule, tenant: string, timezone: string): PriceQuote533 {
  const percent = schedulePercentAt(schedule, minute, timezone)
  const quote = { tenant, revision: schedule.revision, minute, percent, version: 2 }
  return { ...quote, signature: signature(quote) }
}

let current: { db: Db; document: string; minute: number; bundle: PriceScheduleBundle } | null = null

/** What the till needs to price by the clock: the schedule and what holds in this minute and the two that follow. */
function bundle(): PriceScheduleBundle {
  const document = getSetting(priceScheduleKey)
  const minute = thisMinute()
  const timezone = businessTimezone()
  const known = current?.db === state.db && current.document === document && current.minute === minute
  if (current && known && current.bundle.timezone === timezone) return current.bundle

  const config = scheduleInForce()
  const tenant = getSetting('tenant_id')
  const quotes = [0, 1, 2].map(ahead => quoteFor(minute + ahead * minuteMs, config, tenant, timezone))
  current = { db: state.db, document, minute, bundle: { tenant, timezone, config, quotes, serverNow: Date.now() } }
  return current.bundle
}

/** The quote that a line was priced by, when this computer made it. A payment may take hours, and a cart wait for days. */
function trustedQuote(quote: unknown): PriceQuote533 | null {
  const claimed = quote as PriceQuote533 | null | undefined
  if (!claimed || typeof claimed.signature !== 'string' || claimed.tenant !== getSetting('tenant_id')) return null
  if (!stillHolds(claimed.minute)) return null
  const right = Buffer.from(signature(claimed))
  const given = Buffer.from(claimed.signature)
  return right.length === given.length && timingSafeEqual(right, given) ? claimed : null
}

/** What holds in this minute, for the sale's own use. */
const quoteInForce = () => ({
  percent: schedulePercentAt(scheduleInForce(), thisMinute(), businessTimezone()),
  version: 2,
})

export const scheduledPricing533 = { bundle, quoteInForce, trustedQuote }

export function priceSchedule() {
  const { config, timezone, quotes } = bundle()
  const percentNow = quotes[0]!.percent
  return {
    config,
    revision: config.revision,
    canEdit: deviceRoleState().role !== 'terminal',
    timezone,
    activeNow: percentNow > 0,
    percentNow,
  }
}

/** A changed schedule as it is stored. Whoever loaded an older one must look at the new one first. */
export function nextPriceSchedule(config: unknown): string {
  const schedule = normalizePriceSchedule(config)
  if (schedule.revision !== scheduleInForce().revision)
    throw new Error('O preço por horário mudou. Recarregue as configurações.')
  return JSON.stringify({ ...schedule, revision: randomUUID() })
}

export function savePriceSchedule({ config }: { config: Partial<PriceSchedule> }) {
  setSetting(priceScheduleKey, nextPriceSchedule(config))
  bumpDataRevision('price-schedule')
  emitHostManagedSettingsChanged([priceScheduleKey], 'price-schedule')
  return priceSchedule()
}
