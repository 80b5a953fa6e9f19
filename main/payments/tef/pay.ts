/*
 * Takes a payment at the card terminal and keeps its row in tef_transactions in step with what is
 * known of it. tefPayment checks the request, joins a payment that is already running or was
 * approved before, and otherwise calls charge. That one stores a 'pending' row, runs the bridge,
 * and writes the outcome together with its audit entry. When the outcome is uncertain, the row is
 * marked 'unknown' rather than failed, since the card may have been charged.
 */
import { randomUUID } from 'node:crypto'
import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { businessDate, businessTime, now } from '../../frame/clock'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import type { TefResult } from './answer'
import { usableBridge } from './bridge'
import { plainCode, type TefConfig, tefConfig } from './config'
import { tefAutoDetect } from './detect'
import { tefBridgeInvoke } from './invoke'
import { companyAtTerminal, storedTransaction, type TefRow, updateTransaction } from './transactions'

export type TefPaymentRequest = {
  paymentType?: string
  amountCents?: number
  installments?: number
  /** The sale that is being paid: the same sale, type and amount is the same payment. */
  saleRef?: string
}

export type TefPayment = Partial<TefResult> & {
  ok: true
  reused?: true
  transactionId: number
  /**
   * Stays 'approved' while a confirmation is still due; callers must look at confirmationPending
   * to learn that.
   */
  status: 'approved'
  /** The sale, once it is stored, must still be confirmed to the terminal. */
  confirmationPending: boolean
  providerReference: string
}

/**
 * The request after checking: a positive whole number of cents, 1 to 24 installments, and a
 * saleRef that is not empty.
 */
type Asked = { paymentType: 'pix' | 'debit' | 'credit'; amountCents: number; installments: number; saleRef: string }

/** Payments at the terminal, so that a second press joins the first. */
const running = new Map<string, Promise<TefPayment>>()

export async function tefPayment(request: TefPaymentRequest = {}): Promise<TefPayment> {
  const operator = state.currentOperator
  let config = tefConfig()
  if (!config.enabled) throw new Error('Ative o TEF + Pin Pad em Configurações > Pagamentos.')
  if (!usableBridge(config)) {
    const assertCompany = companyAtTerminal()
    await tefAutoDetect({ persist: true })
    assertCompany()
    // Read again, because the detection may just have saved a bridge path and provider.
    config = tefConfig()
  }
  const asked = askedPayment(request, config)
  // Installments are not part of the key, so a second press with another number of them still
  // joins the first. The database path keeps apart two companies that use the same sale reference.
  const key = JSON.stringify([state.databasePath, asked.saleRef, asked.paymentType, asked.amountCents])
  const same = running.get(key)
  if (same) return same
  const paid = approvedBefore(asked)
  if (paid) return paid
  // No wait stands between the look into `running` and the entry made below, so two presses cannot
  // both get past it. The entry goes away on failure as well, which lets the sale be tried again.
  const payment = charge(asked, config, {
    id: operator?.id ?? null,
    name: operator?.name || operator?.username || '',
  }).finally(() => running.delete(key))
  running.set(key, payment)
  return payment
}

function askedPayment(request: TefPaymentRequest, config: TefConfig): Asked {
  const paymentType = String(request.paymentType ?? '')
    .trim()
    .toLowerCase()
  if (paymentType !== 'pix' && paymentType !== 'debit' && paymentType !== 'credit')
    throw new Error('Tipo de pagamento TEF inválido.')
  if (!config[`${paymentType}Enabled`])
    throw new Error(`O pagamento ${paymentType} não está habilitado no TEF deste caixa.`)
  const amountCents = Number(request.amountCents)
  if (!Number.isSafeInteger(amountCents) || amountCents <= 0) throw new Error('Valor TEF inválido.')
  // For credit, 36 installments become 24, 2.9 become 2, and 0 becomes 1; pix and debit get 1. A
  // reference such as "A 12/3" shrinks to "A123", and an empty one is built from the current time,
  // so requests without a reference do not normally match each other.
  return {
    paymentType,
    amountCents,
    installments:
      paymentType === 'credit' ? Math.min(24, Math.max(1, Math.trunc(Number(request.installments) || 1))) : 1,
    saleRef: plainCode(request.saleRef, 100) || `PDV-${Date.now()}`,
  }
}

/** The payment that the terminal approved already. One that nobody approved never stands in for it. */
function approvedBefore({ saleRef, paymentType, amountCents }: Asked): TefPayment | null {
  // An 'unknown' row also has the status 'pending_confirmation', so it is shut out by name: after
  // a timeout the same request reaches the terminal again.
  const row = statement<TefRow>(
    state.db,
    `SELECT * FROM tef_transactions WHERE sale_ref = ? AND payment_type = ? AND amount_cents = ?
       AND status IN ('approved', 'pending_confirmation') AND confirmation_status <> 'unknown'
     ORDER BY id DESC LIMIT 1`,
  ).get(saleRef, paymentType, amountCents)
  if (!row) return null
  return {
    ok: true,
    reused: true,
    transactionId: row.id,
    status: 'approved',
    confirmationPending: row.confirmation_status === 'pending',
    providerReference: row.provider_reference ?? '',
    nsu: row.nsu ?? '',
    authorizationCode: row.authorization_code ?? '',
    cardBrand: row.card_brand ?? '',
    cardLast4: row.card_last4 ?? '',
    message:
      row.status === 'pending_confirmation'
        ? 'Pagamento autorizado e aguardando confirmação da venda.'
        : 'Pagamento TEF já aprovado.',
  }
}

async function charge(
  asked: Asked,
  config: TefConfig,
  operator: { id: number | null; name: string },
): Promise<TefPayment> {
  const assertCompany = companyAtTerminal()
  const requestUuid = randomUUID()
  const begun = now()
  // On the disk before the terminal asks for the card: a power cut must not hide a charge.
  const id = durably(state.db, () =>
    Number(
      statement(
        state.db,
        `INSERT INTO tef_transactions (request_uuid, sale_ref, payment_type, amount_cents, installments, provider,
           operator_id, operator_name, status, created_at, updated_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, 'pending', ?, ?)`,
      ).run(
        requestUuid,
        asked.saleRef,
        asked.paymentType,
        asked.amountCents,
        asked.installments,
        config.provider,
        operator.id,
        operator.name,
        begun,
        begun,
      ).lastInsertRowid,
    ),
  )
  // Lives outside the try so that the catch can tell an approval that could not be stored from a
  // refusal.
  let accepted = false
  try {
    // The row's requestUuid goes out with the request; later actions send it as
    // originalRequestUuid to point back at this payment.
    const fields = { requestUuid, ...asked, fiscalDate: businessDate(), fiscalTime: businessTime(), operator }
    const { result } = await tefBridgeInvoke('pay', fields, config)
    assertCompany()
    accepted = result.status === 'approved' || result.status === 'pending_confirmation'
    // Either side can ask for the second phase: the configuration, or the bridge through
    // confirmationRequired. A declined payment has none.
    const confirmationPending = accepted && (config.twoPhaseEnabled || result.confirmationRequired)
    const providerReference = result.providerReference || `${config.provider}-${requestUuid}`
    const status = confirmationPending ? 'pending_confirmation' : result.status
    durably(state.db, () => {
      updateTransaction(id, {
        ...answerColumns(result),
        provider_reference: providerReference,
        terminal_code: config.terminalCode,
        store_code: config.storeCode,
        pinpad_port: config.pinPadPort,
        environment: config.environment,
        confirmation_status: confirmationPending ? 'pending' : accepted ? 'not_required' : 'failed',
        status,
        message: result.message,
        response_json: JSON.stringify(result),
        updated_at: now(),
      })
      audit(operator.id, 'tef.payment', {
        transactionId: id,
        saleRef: asked.saleRef,
        paymentType: asked.paymentType,
        amountCents: asked.amountCents,
        status,
        providerReference,
        nsu: result.nsu,
        terminalCode: config.terminalCode,
      })
    })
    // Thrown after the outcome was written: a declined payment's row already says so, and the
    // catch, which changes a row only while it is 'pending', leaves it.
    if (!accepted) throw refusal(result)
    return { ok: true, transactionId: id, ...result, status: 'approved', confirmationPending, providerReference }
  } catch (error) {
    // Another company is open: the next opening of this one finds the payment as it was left.
    assertCompany()
    const left = storedTransaction(id)
    // After a timeout the row becomes 'pending_confirmation' with 'unknown', so it can still be
    // confirmed or undone. An error before the bridge ran, such as a request file that could not
    // be written, gives 'error' and 'failed'.
    const unknown = accepted || ['TEF_TIMEOUT', 'TEF_BRIDGE_ERROR'].includes(failureCode(error))
    if (left?.status === 'pending')
      updateTransaction(id, {
        status: unknown ? 'pending_confirmation' : 'error',
        confirmation_status: unknown ? 'unknown' : 'failed',
        message: messageOf(error).slice(0, 500),
        updated_at: now(),
      })
    throw error
  }
}

const refusal = ({ status, message }: TefResult): Failure =>
  status === 'declined'
    ? new Failure('TEF_DECLINED', message || 'Pagamento TEF recusado.')
    : new Failure('TEF_NOT_APPROVED', message || 'O TEF não confirmou o pagamento.')

/**
 * Pairs the answer's names with the table's columns; a field left out here is still kept inside
 * response_json.
 */
const answerColumns = (result: TefResult) => ({
  nsu: result.nsu,
  authorization_code: result.authorizationCode,
  card_brand: result.cardBrand,
  card_last4: result.cardLast4,
  host_nsu: result.hostNsu,
  transaction_date: result.transactionDate,
  transaction_time: result.transactionTime,
  network_name: result.networkName,
  function_code: result.functionCode,
  pending_key: result.pendingKey,
  receipt_customer: result.receiptCustomer,
  receipt_merchant: result.receiptMerchant,
})
