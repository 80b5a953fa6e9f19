/*
 * Lets the Host look at the company's registers and act on them through the cloud, without
 * reaching another computer directly. Requests enter through hostOperationChannels, where the
 * guards check the operator and the computer's role; the handlers then put the fields in order and
 * pass them to serverRequest. Closing differs in that its PIN is checked between those two guards.
 * Sale actions share the channel table, but their work is done in saleAction.
 */
import { canViewManagementFinancials } from '../../../common/people/roles'
import type { CountedMethods } from '../../../common/selling/cash'
import type { HostOperationsView, HostReviewResult } from '../../../common/selling/cash-host'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import { byOperator, byOwner, byRule, fromHost } from '../../access/guards'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { serverRequest } from '../../server/request'
import { saleAction } from './sale-action/sale-action'

const route = '/api/sync/host-operations'

/**
 * Posts one action under the shared route and adds this computer's fingerprint, so callers give
 * only their own fields. The answer is cast and not checked, so its type is the caller's word.
 * Bulk reviews pass a longer timeout than the usual 30 seconds.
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

/**
 * Each field may be missing; hostOperations fills in what the cloud is to be asked.
 */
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
  // Makes a whole number between 1 and `most`, as text for the query. What isn't a number, and 0
  // as well, takes the default: for days, 0 gives 30, 2.9 gives 2, -5 gives 1 and 9999 gives 3650.
  const whole = (value: unknown, otherwise: number, most: number) =>
    String(Math.min(most, Math.max(1, Math.trunc(Number(value)) || otherwise)))
  // Empty dates and an empty register are sent as empty text, while an empty review becomes 'all'.
  // That is why review uses || where the others use ??.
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
  // No caching, because a register may have been closed or reviewed since the last look.
  return (await serverRequest(`${route}?${query}`, {
    timeout: 45_000,
    retries: 1,
    cacheTtl: 0,
    priority: 'interactive',
  })) as HostOperationsView
}

/**
 * A register's session number is its own, so it takes the device id as well to name one session in
 * the company.
 */
type Target = { targetDeviceId: string; cashSessionId: string | number }
/**
 * Turns both ids into text, so 7 and '7' name the same session. A missing id becomes '', which the
 * bulk review then filters out.
 */
const targetOf = ({ targetDeviceId, cashSessionId }: Target) => ({
  targetDeviceId: String(targetDeviceId ?? ''),
  cashSessionId: String(cashSessionId ?? ''),
})

type Closing = Target & { note?: string }

/** The register closes when it next asks the cloud what to do. */
const tellToClose = fromHost(
  'Somente o computador Host pode fechar outro caixa.',
  ({ request, approver }: { request: Closing; approver: { id: number; name: string } }) =>
    tellCloud<{ message?: string }>('cash-close', {
      ...targetOf(request),
      note: request.note || 'Fechamento remoto pelo Host',
      requestedBy: approver.name || 'Administrador',
      requestedById: approver.id,
    }),
)

/**
 * The PIN is checked here, on this computer, and isn't passed on: the cloud gets only the name and
 * id of the person it belongs to. tellToClose carries the Host check, so a wrong PIN is reported
 * before a wrong computer.
 */
async function closeRemoteCash(request: Closing & { authorizationPin: string }) {
  const approver = authorizeOwnerAdminPin(request.authorizationPin, 'fechar outro caixa')
  return tellToClose({ request, approver })
}

/**
 * correctedCashAmount is what was counted in the drawer, and methods holds counts for the other
 * ways of paying.
 */
type RemoteReview = Target & {
  reviewStatus?: 'reviewed' | 'divergent'
  note?: string
  correctedCashAmount?: number | null
  methods?: CountedMethods
}

/** The closing says who looked at it, at the register too. */
const reviewer = () => ({
  reviewedBy: state.currentOperator?.name ?? '',
  reviewedById: state.currentOperator?.id ?? null,
})

/**
 * Reviews one closing in the name of the logged-in operator, unlike a close, which goes by the
 * PIN. The corrected amount gets no default, so that a count of 0 stays different from no count at
 * all.
 */
async function reviewRemoteCash(request: RemoteReview) {
  return tellCloud<{ message?: string; review?: HostReviewResult }>('cash-review', {
    ...targetOf(request),
    reviewStatus: request.reviewStatus || 'reviewed',
    note: String(request.note ?? ''),
    correctedCashAmount: request.correctedCashAmount,
    methods: request.methods ?? {},
    ...reviewer(),
  })
}

type ManyReviews = { sessions: Target[]; reviewStatus?: 'reviewed' | 'divergent'; note?: string }

/**
 * Gives many closings the same status and note, with no counted amounts. At most 200 are taken,
 * and the cut comes before blank ids are dropped, so blank entries use up places among the 200.
 */
async function reviewManyRemoteCash({ sessions: selected, reviewStatus, note }: ManyReviews) {
  const sessions = (Array.isArray(selected) ? selected : [])
    .slice(0, 200)
    .map(targetOf)
    .filter(({ targetDeviceId, cashSessionId }) => targetDeviceId.trim() && cashSessionId.trim())
  // Something that isn't a list was turned into an empty one above, so it ends in this message
  // too.
  if (!sessions.length) throw new Error('Selecione ao menos um fechamento pendente.')
  return tellCloud<{ message?: string; count?: number; reviews?: HostReviewResult[] }>(
    'cash-review-bulk',
    { sessions, reviewStatus: reviewStatus || 'reviewed', note: String(note ?? ''), ...reviewer() },
    45_000,
  )
}

/**
 * The length is checked after trimming, so a name of spaces is refused. Names longer than 80
 * characters are cut without a message.
 */
async function nameRegister({ targetDeviceId, alias }: { targetDeviceId: string; alias: string }) {
  const name = String(alias ?? '')
    .trim()
    .slice(0, 80)
  if (name.length < 2) throw new Error('Informe um apelido com pelo menos 2 caracteres.')
  return tellCloud<{ message?: string }>('device-alias', { targetDeviceId: String(targetDeviceId ?? ''), alias: name })
}

/**
 * `payload: never` lets handlers with different requests through, and returning H keeps each
 * channel's own types. `action` completes the sentence shown to whoever is refused.
 */
const byManagement = <H extends (payload: never) => unknown>(action: string, handler: H): H =>
  byRule(canViewManagementFinancials, `Somente administrador ou gerente pode ${action}.`, handler)

/**
 * The guards are nested from the person to the computer. Viewing and naming are open to
 * management, while closing and reviewing are the owner's. In 'host:cash-close' the Host check is
 * missing from the table because tellToClose already has it.
 */
export const hostOperationChannels = byOperator({
  'host:operations': byManagement(
    'acessar a central de todos os caixas',
    fromHost('A visão global de todos os caixas está disponível somente no computador Host.', hostOperations),
  ),
  'host:cash-close': byOwner('fechar outro caixa', closeRemoteCash),
  'host:cash-review': byOwner(
    'conferir outro caixa',
    fromHost('Somente o computador Host pode conferir outro caixa.', reviewRemoteCash),
  ),
  'host:cash-review-bulk': byOwner(
    'conferir fechamentos em massa',
    fromHost('Somente o computador Host pode conferir outros caixas.', reviewManyRemoteCash),
  ),
  'host:device-alias': byManagement(
    'dar apelido ao caixa',
    fromHost('Somente o computador Host pode organizar os apelidos dos caixas.', nameRegister),
  ),
  // Who may depends on the action, and on the PIN that comes with it.
  'host:sale-action': fromHost('Somente o computador Host pode administrar vendas de outros caixas.', saleAction),
})
