/*
 * Lets the Host look at the registers of the whole company and act on their cash sessions by way
 * of the server. Each handler checks the operator's rights and that this computer is the Host,
 * tidies the request and sends it with the device fingerprint; nothing is written to the local
 * database here. What the server answers is cast to the expected type and handed on without a
 * check of its shape.
 */
import type { CountedMethods } from '../../common/selling/cash'
import type { HostOperationsView, HostReviewResult } from '../../common/selling/cash-host'
import { authorizeOwnerAdminPin } from '../access/authorize'
import { assertCurrentOperatorManagement, assertCurrentOperatorOwnerAdmin } from '../access/rights'
import { serverRequest } from '../access/server/request'
import { deviceFingerprint } from '../frame/settings'
import { deviceRoleState } from './device-role'

const route = '/api/sync/host-operations'

function assertHost(refusal: string): void {
  if (!deviceRoleState().isHost) throw new Error(refusal)
}

/**
 * The fields are spread after the fingerprint, so one of that name would replace it; no caller
 * here passes one.
 */
async function tellCloud<Answer>(action: string, fields: object, timeout = 30_000): Promise<Answer> {
  const body = { fingerprint: deviceFingerprint(), ...fields }
  return (await serverRequest(`${route}/${action}`, {
    method: 'POST',
    body,
    timeout,
    retries: 1,
    priority: 'interactive',
  })) as Answer
}

type ViewRequest = {
  days?: number
  dateFrom?: string
  dateTo?: string
  register?: string
  review?: string
  page?: number
  pageSize?: number
}

/** Every register of the company at once. */
async function hostOperations(request: ViewRequest = {}): Promise<HostOperationsView> {
  assertCurrentOperatorManagement('acessar a central de todos os caixas')
  assertHost('A visão global de todos os caixas está disponível somente no computador Host.')
  // Gives text, because it goes into a query. With days, 7.9 gives 7; 0, 0.5 or a word gives the
  // default 30; -5 gives 1; 5000 gives 3650.
  const whole = (value: unknown, otherwise: number, most: number) =>
    String(Math.min(most, Math.max(1, Math.trunc(Number(value)) || otherwise)))
  const query = new URLSearchParams({
    fingerprint: deviceFingerprint(),
    days: whole(request.days, 30, 3650),
    dateFrom: request.dateFrom ?? '',
    dateTo: request.dateTo ?? '',
    register: request.register ?? '',
    review: request.review || 'all',
    page: whole(request.page, 1, Number.MAX_SAFE_INTEGER),
    pageSize: whole(request.pageSize, 20, 100),
  })
  return (await serverRequest(`${route}?${query}`, {
    timeout: 45_000,
    retries: 1,
    cacheTtl: 0,
    priority: 'interactive',
  })) as HostOperationsView
}

type Target = { targetDeviceId: string; cashSessionId: string | number }
/**
 * Picks these two and leaves other fields of the request behind. A missing one becomes an empty
 * text, not the word undefined, and the bulk review below relies on that to drop it.
 */
const targetOf = ({ targetDeviceId, cashSessionId }: Target) => ({
  targetDeviceId: String(targetDeviceId ?? ''),
  cashSessionId: String(cashSessionId ?? ''),
})

/** The register closes when it next asks the cloud what to do. */
async function closeRemoteCash(request: Target & { note?: string; authorizationPin: string }) {
  // Two people are checked: the one signed in and the one whose PIN is typed, who may be someone
  // else. The second is named first as the one who asked, and the PIN itself is not sent.
  const operator = assertCurrentOperatorOwnerAdmin('fechar outro caixa')
  const approver = authorizeOwnerAdminPin(request.authorizationPin, 'fechar outro caixa')
  assertHost('Somente o computador Host pode fechar outro caixa.')
  return tellCloud<{ message?: string }>('cash-close', {
    ...targetOf(request),
    note: request.note || 'Fechamento remoto pelo Host',
    requestedBy: approver.name || operator.name || 'Administrador',
    requestedById: approver.id ?? operator.id ?? null,
  })
}

type RemoteReview = Target & {
  reviewStatus?: 'reviewed' | 'divergent'
  note?: string
  correctedCashAmount?: number | null
  methods?: CountedMethods
}

async function reviewRemoteCash(request: RemoteReview) {
  assertCurrentOperatorOwnerAdmin('conferir outro caixa')
  assertHost('Somente o computador Host pode conferir outro caixa.')
  // The corrected amount goes on as it came, so that 0, null and absent stay apart; status, note
  // and methods get a default.
  return tellCloud<{ message?: string; review?: HostReviewResult }>('cash-review', {
    ...targetOf(request),
    reviewStatus: request.reviewStatus || 'reviewed',
    note: String(request.note ?? ''),
    correctedCashAmount: request.correctedCashAmount,
    methods: request.methods ?? {},
  })
}

type ManyReviews = { sessions: Target[]; reviewStatus?: 'reviewed' | 'divergent'; note?: string }

async function reviewManyRemoteCash({ sessions: selected, reviewStatus, note }: ManyReviews) {
  assertCurrentOperatorOwnerAdmin('conferir fechamentos em massa')
  assertHost('Somente o computador Host pode conferir outros caixas.')
  // The limit of 200 counts before blank targets are dropped: of 250 selected with 5 blank among
  // the first 200, 195 are sent.
  const sessions = (Array.isArray(selected) ? selected : [])
    .slice(0, 200)
    .map(targetOf)
    .filter(({ targetDeviceId, cashSessionId }) => targetDeviceId.trim() && cashSessionId.trim())
  if (!sessions.length) throw new Error('Selecione ao menos um fechamento pendente.')
  return tellCloud<{ message?: string; count?: number; reviews?: HostReviewResult[] }>(
    'cash-review-bulk',
    { sessions, reviewStatus: reviewStatus || 'reviewed', note: String(note ?? '') },
    45_000,
  )
}

async function nameRegister({ targetDeviceId, alias }: { targetDeviceId: string; alias: string }) {
  assertCurrentOperatorManagement('dar apelido ao caixa')
  assertHost('Somente o computador Host pode organizar os apelidos dos caixas.')
  // Trimmed before it is measured, so ' A ' counts as one character and is refused.
  const name = String(alias ?? '')
    .trim()
    .slice(0, 80)
  if (name.length < 2) throw new Error('Informe um apelido com pelo menos 2 caracteres.')
  return tellCloud<{ message?: string }>('device-alias', { targetDeviceId: String(targetDeviceId ?? ''), alias: name })
}

export const hostOperationChannels = {
  'host:operations': hostOperations,
  'host:cash-close': closeRemoteCash,
  'host:cash-review': reviewRemoteCash,
  'host:cash-review-bulk': reviewManyRemoteCash,
  'host:device-alias': nameRegister,
}
