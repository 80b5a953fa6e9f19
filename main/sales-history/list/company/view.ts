import { isWithin } from '../../../../common/dates'
import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { emitSyncedDataUpdated } from '../../../changes/data-updated'
import { historySyncEnabled } from '../../../computer/history-sync'
import { createInFlightGate } from '../../../database/caches/in-flight-gate'
import { messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { sha256 } from '../../../frame/sha256'
import { serverRequest } from '../../../server/request'
import type { SalesRestriction } from '../query'
import type { SalesPage, SalesQuery } from '../types'
import { decorateCompanySalesResponse } from './decorate'

type Answer = {
  at: number
  /** How this computer's data stood when the cloud was asked. */
  revision: string
  raw: Fields
  signature: string
}

const mostAnswers = 40
const freshFor = 5000
const answers = new Map<string, Answer>()
/** One question for all who ask at the same time. */
let asking = createInFlightGate()

export function forgetCompanySales(): void {
  answers.clear()
  asking = createInFlightGate()
}

/** What the cloud answered last for this question, judged anew beside today's own sales. A newer answer comes by itself. */
export function companySalesView(query: SalesQuery & SalesRestriction, local: SalesPage): SalesPage {
  // A company that keeps its history to itself has none in the cloud.
  if (!getSetting('auth_token') || !historySyncEnabled()) return local
  const text = cloudQuery(query, local)
  const key = `${getSetting('tenant_id')}|${text}`
  const answer = answers.get(key)
  // Another register's sale moves stock here: what was answered before that lacks the sale, however fresh it is.
  const old = !answer || !isWithin(answer.at, freshFor) || answer.revision !== getSetting('data_revision')
  if (old)
    asking(key, () => refreshCompanySalesView(key, `/api/sync/company-sales?${text}`, local)).catch(error =>
      appendRuntimeLog(`Atualização consolidada de vendas: ${messageOf(error)}`),
    )
  if (!answer) return { ...local, cloudManaged: false, cloudRefreshing: true }
  const shown = decorateCompanySalesResponse(answer.raw, local)
  return {
    ...shown,
    range: { ...local.range, ...shown.range },
    series: Array.isArray(shown.series) && shown.series.length ? shown.series : local.series,
    cloudRefreshing: !shown.cloudManaged || old,
  }
}

function cloudQuery(query: SalesQuery & SalesRestriction, { range, salesScope, scopeMeta, pageSize }: SalesPage) {
  const ownCash = salesScope === 'current_cash'
  return new URLSearchParams({
    fingerprint: deviceFingerprint(),
    page: String(Math.max(1, Math.trunc(numberOf(query.page)))),
    pageSize: String(pageSize),
    dateFrom: range.dateFrom,
    dateTo: range.dateTo,
    search: textOf(query.search),
    device: textOf(query.device),
    register: textOf(query.register),
    operator: textOf(query.operator),
    source: textOf(query.source) || 'all',
    payment: textOf(query.payment) || 'all',
    paymentMethod: textOf(query.paymentMethod),
    shift: textOf(query.shift),
    status: textOf(query.status),
    cashScope: salesScope === 'open_cash' ? 'open' : ownCash ? 'specific' : '',
    cashDevice: ownCash ? getSetting('cloud_device_id') : '',
    cashSession: ownCash ? textOf(scopeMeta.currentCash?.id) : '',
  }).toString()
}

/** The screen hears of an answer that brings something new. */
async function refreshCompanySalesView(key: string, path: string, local: SalesPage): Promise<void> {
  const revision = getSetting('data_revision')
  // An answer that comes after the company changed fails there.
  const raw = await serverRequest(path, { timeout: 10_000, retries: 0, cacheTtl: 0, priority: 'realtime' })
  const shown = decorateCompanySalesResponse(raw, local)
  const signature = sha256(JSON.stringify([shown.total || 0, shown.summary, shown.series, shown.rows.map(marksOf)]))
  const before = answers.get(key)
  const answer: Answer = { at: Date.now(), revision, raw, signature }
  answers.set(key, answer)
  if (answers.size > mostAnswers) answers.delete(answers.keys().next().value!)
  if (before?.signature === signature) return
  const missedNothing = getSetting('data_revision') === revision
  const told = emitSyncedDataUpdated({ source: 'company-sales-refresh', scopes: ['sales'] })
  // Its own news is no reason to ask again.
  if (missedNothing) answer.revision = told.revision
}

const marksOf = (row: Fields) => [row.id, row.status, row.total, textOf(row.updated_at) || textOf(row.updatedAt)]
