/*
 * Prints receipts again and serves the menu of the terminal's manager. A reprint looks up a stored
 * payment, sends its identifying fields to the bridge and leaves the stored row unchanged, adding
 * just an audit entry. Apart from the communication test, tefManager hands an operation on to the
 * functions that also serve the direct channels, so the rules on status and repeats stay there.
 */
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import type { TefResult } from './answer'
import { tefBridgeInvoke } from './invoke'
import { tefCancel, tefReversePending } from './reverse'
import { paymentFields, tefConfirm } from './settle'
import {
  companyAtTerminal,
  type TefReference,
  type TefRow,
  type TefTransaction,
  tefFindTransaction,
  tefTransactionPublic,
} from './transactions'

export type Reprinted = TefResult & { ok: true; transaction: TefTransaction }

/** The receipts once more: of the named transaction, or of the last one that came to an end. */
export async function tefReprint({ transactionId, providerReference }: TefReference = {}): Promise<Reprinted> {
  const row =
    transactionId || providerReference ? tefFindTransaction({ transactionId, providerReference }) : lastTransaction()
  const assertCompany = companyAtTerminal()
  const operatorId = state.currentOperator?.id ?? null
  const { originalRequestUuid, providerReference: reference, ...payment } = paymentFields(row)
  const { result } = await tefBridgeInvoke('reprint', {
    originalRequestUuid,
    providerReference: reference,
    nsu: row.nsu ?? '',
    ...payment,
  })
  // Checked before the audit entry is written, because another company may have been opened during
  // the wait.
  assertCompany()
  if (result.status !== 'approved' && result.status !== 'pending_confirmation')
    throw new Error(result.message || 'O TEF não devolveu o comprovante.')
  audit(operatorId, 'tef.reprint', { transactionId: row.id, providerReference: reference })
  // The spread comes first so that a 'pending_confirmation' from the bridge becomes 'approved'
  // here; `transaction` is still built from the row as it was read.
  return { ...result, ok: true, transaction: tefTransactionPublic(row), status: 'approved' }
}

/**
 * A payment that waits for confirmation has not ended, so an older one is chosen: with 7
 * 'approved' and 8 'pending_confirmation', row 7 is taken.
 */
function lastTransaction(): TefRow {
  const row = statement<TefRow>(
    state.db,
    "SELECT * FROM tef_transactions WHERE status IN ('approved', 'cancelled') ORDER BY id DESC LIMIT 1",
  ).get()
  if (!row) throw new Error('Nenhuma transação TEF disponível para reimpressão.')
  return row
}

type ManagerRequest = TefReference & { operation?: string; saleId?: number | null }

/** What the terminal's own manager offers, under one name. */
export async function tefManager(request: ManagerRequest = {}) {
  const { operation, ...named } = request
  // A missing or empty operation means the communication test; one made of blanks is trimmed to
  // nothing and ends in the error below.
  switch (
    String(operation || 'communication_test')
      .trim()
      .toLowerCase()
  ) {
    case 'communication_test': {
      const { result } = await tefBridgeInvoke('test', { functionCode: '111' })
      return { ...result, ok: result.status === 'approved' || result.status === 'pending_confirmation' }
    }
    case 'reprint_last':
      return tefReprint()
    case 'reprint_specific':
      return tefReprint(named)
    case 'cancel':
      return tefCancel(named)
    case 'confirm_pending':
      // `named` still carries saleId, which tefConfirm ties to the payment.
      return tefConfirm(named)
    case 'undo_pending':
      return tefReversePending(named)
    default:
      throw new Error('Operação do gerenciador TEF inválida.')
  }
}
