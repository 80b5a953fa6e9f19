/*
 * Turns the Host's loosely filled request about a sale into checked parts: which action on which
 * sale, who allows it, and what the register needs to know. actionOf narrows the action to a known
 * one, on which approverOf and detailsOf then rely. Nothing is changed or sent here; what doesn't
 * fit is refused with a message for the operator.
 */
import { documentOf, isValidCpfCnpj } from '../../../../common/documents'
import { textOf } from '../../../../common/fields'
import { type Approver, authorizeAdminPin } from '../../../access/authorize'
import { assertCurrentOperatorOwnerAdmin } from '../../../access/rights'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import type { PaymentMethod } from '../../../payments/methods'

/** What the Host wants done with a sale, whichever register made it. */
export type SaleActionRequest = {
  action: string
  /** The name by which every computer knows the sale, also with "remote:" before it. */
  saleSyncUuid?: string
  saleUuid?: string
  syncUuid?: string
  pin?: string
  methodId?: number
  receivedAmount?: number
  installments?: number
  reason?: string
  documentType?: string
  document?: string
  silent?: boolean
  copies?: number
}

/**
 * One list serves both the check in actionOf and the type, so a new action has to be added here
 * and then given its branch below.
 */
const actions = ['change_payment', 'print', 'fiscalize', 'cancel'] as const
export type SaleAction = (typeof actions)[number]

/**
 * Takes the first of the three names that isn't empty, so saleSyncUuid wins over saleUuid and
 * syncUuid. 'remote:ab12' with 'CANCEL' gives 'ab12' and 'cancel'. A request that is only the
 * prefix ends up empty and is refused.
 */
export function actionOf(request: SaleActionRequest): { action: SaleAction; saleUuid: string } {
  const [named = ''] = [request.saleSyncUuid, request.saleUuid, request.syncUuid].map(textOf).filter(Boolean)
  const saleUuid = named.replace(/^remote:/, '').trim()
  if (!saleUuid) throw new Error('Venda sincronizada inválida.')
  const action = actions.find(one => one === textOf(request.action).toLowerCase())
  if (!action) throw new Error('Ação de venda não permitida pelo Host.')
  return { action, saleUuid }
}

/** Who allows it. An owner or administrator at the Host needs no PIN to cancel or print; money and notes always do. */
export function approverOf(action: SaleAction, pin: unknown): Approver | null {
  if (action === 'change_payment') return authorizeAdminPin(pin, 'change_sale_payment')
  if (action === 'fiscalize') return authorizeAdminPin(pin, 'fiscal')
  const right = action === 'cancel' ? 'cancel_sale' : 'print_sale'
  // A PIN that was entered decides, even when the person logged in could have done without one.
  if (textOf(pin)) return authorizeAdminPin(pin, right)
  assertCurrentOperatorOwnerAdmin(
    action === 'cancel' ? 'cancelar uma venda de outro caixa' : 'reimprimir uma venda de outro caixa',
  )
  // No separate approver: the logged-in operator's own right was enough.
  return null
}

/** What the register has to know, by action. */
export type Details = {
  methodCode?: string
  methodName?: string
  documentType?: 'nfe' | 'nfce'
  document?: string
  silent?: boolean
  reason?: string
  copies?: number
}

/**
 * The branches return early, so what is left at the end is a cancellation.
 */
export function detailsOf(action: SaleAction, request: SaleActionRequest): Details {
  if (action === 'change_payment') return methodOf(request)
  if (action === 'fiscalize') return noteOf(request)
  // Between 1 and 5 copies: nothing or 0 gives 1, 2.7 gives 2 and 9 gives 5.
  if (action === 'print') return { copies: Math.min(5, Math.max(1, Math.trunc(Number(request.copies)) || 1)) }
  const reason = textOf(request.reason)
  if (reason.length < 5) throw new Error('Informe o motivo do cancelamento com pelo menos 5 caracteres.')
  return { reason }
}

/**
 * The id is looked up in this computer's own table, and only an active method is accepted. The
 * code and name are what travel, so the register doesn't depend on the Host's id.
 */
function methodOf({ methodId }: SaleActionRequest): Details {
  const method = statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods WHERE id = ? AND active = 1').get(
    methodId ?? 0,
  )
  if (!method) throw new Error('Forma de pagamento inválida ou inativa.')
  return { methodCode: method.code, methodName: method.name }
}

/**
 * Without a type the note is an NFC-e, for which the customer's document may be left out; an NF-e
 * needs one. A document that was entered has to be valid for either.
 */
function noteOf(request: SaleActionRequest): Details {
  const documentType = textOf(request.documentType).toLowerCase() || 'nfce'
  if (documentType !== 'nfe' && documentType !== 'nfce') throw new Error('Escolha NFC-e 65 ou NF-e 55.')
  const document = documentOf(request.document)
  if (textOf(request.document) && !isValidCpfCnpj(document)) throw new Error('CPF/CNPJ inválido.')
  if (documentType === 'nfe' && !document) throw new Error('NF-e 55 exige CPF/CNPJ.')
  // Silent unless the request says false outright, so a missing value counts as true.
  return { documentType, document, silent: request.silent !== false }
}
