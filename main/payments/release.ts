/*
 * Gives up a PIX charge in one of two ways: the customer pays by another method, or the whole sale
 * is dropped with an owner's or administrator's PIN. Both paths first reduce the request to one
 * charge record and finish at once where no provider is involved. Otherwise they ask for the
 * charge's status, and only if it is not paid do they ask for its cancellation. The tenant context
 * is taken before the first await and asserted again after it, so an answer is not recorded under
 * another tenant. Changing the method stops on most provider failures, while dropping the sale
 * goes on and returns a warning.
 */
import { authorizeOwnerAdminPin } from '../access/authorize'
import { audit } from '../frame/audit'
import { messageOf } from '../frame/failure'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { type CloudRecord, serverRequest } from '../server/request'
import { isCancelRouteMissing, isServerOfflinePaymentError, providerName, saysRouteMissing } from './provider-failure'

const paidStates = new Set(['approved', 'paid', 'accredited'])
/**
 * Compares in lower case, so "APPROVED" counts as paid; a missing status becomes an empty word and
 * counts as unpaid.
 */
const isPaid = ({ status }: CloudRecord): boolean => paidStates.has(String(status ?? '').toLowerCase())

export type PixRelease = {
  paymentId?: string
  provider?: string
  amountCents?: number
  tabId?: string
  tabLabel?: string
}

/**
 * Picks the named fields alone, so a PIN or other extras of the request do not reach the audit
 * entry that spreads this record. A left out provider becomes "manual" and a blank id becomes
 * empty, and either one makes the charge local.
 */
const chargeOf = ({ paymentId, provider = 'manual', amountCents, tabId, tabLabel }: PixRelease) => ({
  paymentId: String(paymentId ?? '').trim(),
  provider,
  amountCents,
  tabId,
  tabLabel,
})

/** Paid into the shop's own account, or never created: no provider holds anything. */
const isLocal = ({ paymentId, provider }: ReturnType<typeof chargeOf>) =>
  !paymentId || provider.toLowerCase() === 'manual'

const askStatus = (paymentId: string) =>
  serverRequest('/api/pix/status', {
    method: 'POST',
    body: { paymentId },
    timeout: 12_000,
    retries: 0,
    priority: 'interactive',
  })

/**
 * Asks for no retries, so a failure comes back to the caller, which decides whether the charge may
 * be released. The answer can still say "paid" if the customer was faster.
 */
const askCancel = (paymentId: string, reason: string, tabId = '') =>
  serverRequest('/api/pix/cancel', {
    method: 'POST',
    body: { paymentId, reason, externalReference: tabId },
    timeout: 15_000,
    retries: 0,
    priority: 'interactive',
  })

export type ChangedPix = {
  /**
   * False only together with approved: a charge that could not be given up for another reason is
   * thrown as an error instead.
   */
  ok: boolean
  approved: boolean
  paymentId: string
  /**
   * Also true for a local charge, where there was nothing to cancel at a provider.
   */
  remoteCancelled: boolean
  localRelease?: boolean
  offline?: boolean
  cancellationRouteUnavailable?: boolean
  warning?: string
  status?: string
}

/**
 * Gives a charge up because the customer pays in another way. One that is paid is never given up, and one that might
 * still be paid only with a warning.
 */
export async function changePixMethod(request: PixRelease = {}): Promise<ChangedPix> {
  const charge = chargeOf(request)
  const { paymentId, provider, tabId } = charge
  const context = tenantRequestContext()
  // Every outcome that is returned passes through here first. The context is asserted before the
  // operator is read, so the entry cannot pair this charge with somebody who signed in for another
  // tenant meanwhile.
  const write = (action: string, also: object = {}) => {
    assertTenantRequestContext(context)
    const operatorId = state.currentOperator?.id ?? null
    audit(operatorId, action, { ...charge, operatorId, ...also })
  }
  const paid = ({ status }: CloudRecord): ChangedPix => {
    write('pix.payment_method_change_blocked_paid', { status })
    return { ok: false, approved: true, paymentId, remoteCancelled: false, status: String(status) }
  }
  const released = { ok: true, approved: false, paymentId }

  if (isLocal(charge)) {
    write('pix.payment_method_changed', { remoteCancelled: true, manualPix: true })
    return { ...released, remoteCancelled: true }
  }

  try {
    const answer = await askStatus(paymentId)
    if (isPaid(answer)) return paid(answer)
  } catch (error) {
    // Comes before the error is interpreted; otherwise a change of tenant during the wait would be
    // reported as a provider failure or released as an offline charge.
    assertTenantRequestContext(context)
    // Only an unreachable server lets the till go on without an answer, and then with a warning.
    // After any other failure the method stays, because the old QR code might be paid as well as
    // the new method.
    if (!isServerOfflinePaymentError(error))
      throw new Error(
        `Não foi possível consultar o provedor PIX. A forma de pagamento não foi alterada para evitar cobrança duplicada. Detalhe: ${messageOf(error)}`,
      )
    write('pix.payment_method_changed_offline')
    return {
      ...released,
      localRelease: true,
      offline: true,
      remoteCancelled: false,
      warning:
        'Provedor/Cloud indisponível. A forma de pagamento foi liberada localmente; confira se o QR Code antigo não foi pago antes de receber por outro método.',
    }
  }

  const name = providerName(provider)
  const withoutRoute = (): ChangedPix => {
    write('pix.payment_method_changed_local_fallback')
    return {
      ...released,
      localRelease: true,
      cancellationRouteUnavailable: true,
      remoteCancelled: false,
      warning: `A forma de pagamento foi liberada no PDV, mas o Cloud instalado ainda não possui a rota para cancelar o QR Code antigo na ${name}. Não mostre nem reutilize o QR Code anterior; confira o painel da ${name} se o cliente já o recebeu.`,
    }
  }
  let answer: CloudRecord
  try {
    answer = await askCancel(paymentId, 'Forma de pagamento alterada pelo operador no checkout', tabId)
  } catch (error) {
    assertTenantRequestContext(context)
    if (isCancelRouteMissing(error)) return withoutRoute()
    throw new Error(
      `Não foi possível cancelar a cobrança PIX na ${name}. A forma de pagamento foi mantida para evitar recebimento duplicado. Detalhe: ${messageOf(error)}`,
    )
  }
  // Asked a second time because the customer may have paid between the status request and the
  // cancellation.
  if (isPaid(answer)) return paid(answer)
  // Has to come before the check of ok: an answer that reports the missing route and also carries
  // ok false would otherwise throw instead of releasing the charge locally.
  if (saysRouteMissing(answer)) return withoutRoute()
  if (answer.ok === false)
    throw new Error(
      String(answer.message || answer.error || '') ||
        'O provedor não confirmou o cancelamento da cobrança. A forma de pagamento não foi alterada.',
    )
  // An answer that leaves this out counts as cancelled; only an explicit false does not.
  const remoteCancelled = answer.remoteCancelled !== false
  write('pix.payment_method_changed', { remoteCancelled })
  return {
    ...released,
    remoteCancelled,
    localRelease: Boolean(answer.localRelease),
    warning: String(answer.warning ?? ''),
    status: String(answer.status || 'cancelled'),
  }
}

type PixCancellation = PixRelease & {
  reason?: string
  pin?: string
  /** The money is here and its sale cannot be stored: whoever answers for it gives it back. */
  received?: boolean
}

/** Gives a waiting charge up together with its sale. An owner or administrator answers for it. */
export async function cancelPixCharge({ reason, pin, received = false, ...request }: PixCancellation = {}) {
  const why = String(reason ?? '').trim()
  if (!why) throw new Error('Informe o motivo do cancelamento.')
  // Runs before anything is sent, so a refused PIN leaves the charge untouched at the provider.
  const approver = authorizeOwnerAdminPin(pin, 'cancelar uma venda com PIX aguardando')
  const context = tenantRequestContext()
  const charge = chargeOf(request)
  const given = isLocal(charge)
    ? { approved: false, remoteCancelled: true, warning: '' }
    : await cancelAtProvider(charge, why)
  assertTenantRequestContext(context)
  // A paid charge normally blocks the cancellation: approved true gives ok false. With received
  // set, the same charge gives ok true, while approved stays true in the result and in the audit
  // entry.
  const ok = received || !given.approved
  audit(approver.id, ok ? 'pix.pending_cancelled' : 'pix.pending_cancel_blocked_paid', {
    ...charge,
    reason: why,
    operatorId: state.currentOperator?.id ?? null,
    ...given,
    ...(received && { received }),
  })
  return { ok, paymentId: charge.paymentId, ...given }
}

async function cancelAtProvider({ paymentId, provider, tabId }: ReturnType<typeof chargeOf>, reason: string) {
  const context = tenantRequestContext()
  const name = providerName(provider)
  const paid = { approved: true, remoteCancelled: false, warning: '' }
  const kept = (warning: string) => ({ approved: false, remoteCancelled: false, warning })
  const noRoute = `A venda foi removida do PDV, mas o Cloud instalado ainda não possui a rota para cancelar o QR Code na ${name}. Confira a cobrança no painel da ${name} antes de encerrar o atendimento.`
  // A failed status check does not end the attempt, as the cancellation may still work. Its
  // message is kept here and returned only if the cancellation's answer brings no warning of its
  // own.
  let warning = ''
  try {
    if (isPaid(await askStatus(paymentId))) return paid
  } catch (error) {
    assertTenantRequestContext(context)
    warning = `Não foi possível conferir o provedor PIX antes de cancelar: ${messageOf(error)}`
  }
  try {
    const answer = await askCancel(paymentId, reason, tabId)
    if (isPaid(answer)) return paid
    if (saysRouteMissing(answer)) return kept(noRoute)
    return {
      approved: false,
      remoteCancelled: answer.remoteCancelled !== false && answer.ok !== false,
      warning: String(answer.warning || warning),
    }
  } catch (error) {
    assertTenantRequestContext(context)
    return kept(
      isCancelRouteMissing(error)
        ? noRoute
        : `A venda foi removida do PDV, mas a cobrança pode continuar ativa no provedor PIX. Confira o painel antes de reutilizar os produtos. Detalhe: ${messageOf(error)}`,
    )
  }
}
