/*
 * Carries out what the Host or a phone asks of this register's sales: printing, fiscal issue,
 * cancelling and a changed payment method. The table at the end ties command names to handlers,
 * which take loose payload fields, find the sale by its sync uuid and leave the work to the
 * modules that own it. A refusal is a thrown error; success is a plain object for whoever asked.
 * Printing and fiscal issue are audited here, after the work, while cancelling and payment changes
 * hand the person's name and the source on to the functions they call.
 */
import { documentOf, isValidCpfCnpj } from '../../common/documents'
import { type Fields, listOf, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { giveBackText, nothingToGiveBack } from '../../common/selling/money-back'
import { isCreditReceiptRow } from '../../common/selling/sale-record'
import { soldObstacle } from '../../common/selling/sale-steps'
import { statement } from '../database/statements'
import { makeOutTo } from '../fiscal/fiscalize/make-out'
import { issueFiscalAndPrint } from '../fiscal/issue/issue-and-print'
import { withoutSecrets } from '../fiscal/setup/without-secrets'
import { audit } from '../frame/audit'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { printSaleReceipt } from '../printing/queue/queue'
import { printSyncedSaleReceipt } from '../printing/queue/receipt'
import { companySaleDetailReceiptSnapshot } from '../printing/receipt/synced-sale'
import type { PrintResult } from '../printing/types'
import type { SaleRow } from '../sale/store/store-sale'
import type { CommandHandlers, CommandResult } from '../sync/commands/command'
import { cancelSaleAuthoritatively } from './cancel/cancel'
import { changeSalePaymentMethodLocal } from './corrections/payment-method'

/**
 * The order of the names is their priority, and blank texts are passed over: with adminName '' and
 * requestedBy 'Ana', asking for both gives 'Ana'. With none filled in the result is '', so callers
 * can add their own default with ||.
 */
const first = (payload: Fields, ...names: string[]): string =>
  names.map(name => textOf(payload[name])).find(Boolean) ?? ''

const uuidOf = (payload: Fields) => first(payload, 'saleSyncUuid', 'syncUuid', 'saleUuid')

/**
 * An empty uuid never reaches the query, so a request without one can't match a row whose
 * sync_uuid is blank.
 */
const saleOf = (uuid: string): SaleRow | undefined =>
  uuid ? statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE sync_uuid = ?').get(uuid) : undefined

/**
 * For handlers that can do nothing without a local sale; reprintForPhone calls saleOf itself
 * because it can go on without one.
 */
function ownSale(payload: Fields): SaleRow {
  const sale = saleOf(uuidOf(payload))
  if (!sale) throw new Error('A venda solicitada pelo Host não existe neste caixa.')
  return sale
}

/**
 * Keeps the number of copies between 1 and 5: 2.9 gives 2, 12 gives 5, -2 gives 1. Zero, a missing
 * value or text that is no number falls to 1 through the ||.
 */
const copiesOf = ({ copies }: Fields) => Math.min(5, Math.max(1, Math.trunc(Number(copies)) || 1))

/** Nobody stands at this printer to see whether paper came out. */
function printed(print: PrintResult) {
  // Throwing makes the command fail instead of reporting success, and since both callers audit
  // after this returns, an unconfirmed print gets no audit entry from them.
  if (!print.acceptedByWindows)
    throw new Error('O Windows não confirmou a reimpressão na impressora configurada em Equipamentos.')
  return {
    printed: true,
    copies: print.copies,
    printerName: print.printerName || getSetting('printer_name') || 'Padrão do Windows',
    acceptedByWindows: true,
    result: print,
  }
}

async function printForHost(payload: Fields): Promise<CommandResult> {
  const sale = ownSale(payload)
  const print = printed(await printSaleReceipt(sale.id, true, copiesOf(payload)))
  const about = { saleId: sale.id, saleUuid: sale.sync_uuid, copies: print.copies }
  audit(null, 'sale.remote_print', {
    ...about,
    requestedBy: first(payload, 'adminName', 'requestedBy') || 'Host',
    source: 'host_remote_command',
  })
  return { ...about, ...print }
}

/** For a phone, which may ask for a sale of another register: it then brings what the receipt needs. */
async function reprintForPhone(payload: Fields): Promise<CommandResult> {
  // Kept apart from the sale, because the answer and the audit need the uuid even when no such
  // sale is stored here.
  const saleUuid = uuidOf(payload)
  const sale = saleOf(saleUuid)
  const copies = copiesOf(payload)
  const print = printed(
    sale ? await printSaleReceipt(sale.id, true, copies) : await printSyncedSaleReceipt(receiptOf(payload), copies),
  )
  // A saleId of 0 together with portable true tells that the receipt came from the payload and not
  // from this database.
  const about = { saleId: sale?.id ?? 0, saleUuid, copies: print.copies, portable: !sale }
  audit(null, 'sale.mobile_reprint', {
    ...about,
    requestedBy: first(payload, 'requestedBy', 'adminName') || 'Aplicativo Android',
    printerName: print.printerName,
    acceptedByWindows: true,
  })
  return { ...about, ...print }
}

/**
 * Refuses a snapshot without items before anything goes to the printer, as there would be no sale
 * lines to print.
 */
function receiptOf(payload: Fields) {
  const receiptSnapshot = recordOf(payload.receiptSnapshot)
  if (!listOf(receiptSnapshot.items).length)
    throw new Error('A venda não existe neste caixa e o pedido de reimpressão veio sem os dados do cupom.')
  return companySaleDetailReceiptSnapshot({ receiptSnapshot }, uuidOf(payload))
}

/**
 * All checks on type and document come before makeOutTo, so a refused request leaves the sale as
 * it was. A missing type means 'nfce', which may go without a document; 'nfe' may not.
 */
async function fiscalizeForHost(payload: Fields): Promise<CommandResult> {
  const sale = ownSale(payload)
  const documentType = first(payload, 'documentType').toLowerCase() || 'nfce'
  if (!['nfe', 'nfce'].includes(documentType)) throw new Error('Tipo fiscal remoto inválido.')
  const document = documentOf(payload.document)
  if (document && !isValidCpfCnpj(document)) throw new Error('CPF/CNPJ inválido para a emissão solicitada pelo Host.')
  if (!document && documentType === 'nfe') throw new Error('NF-e modelo 55 exige CPF/CNPJ válido.')

  // Has to finish before the issue starts: issueFiscalAndPrint is given just the sale's id and the
  // type, not the document.
  await makeOutTo(sale, document)
  // Its receipt asks nobody which printer: who sells here didn't ask for it, and the next command waits.
  const outcome = withoutSecrets(await issueFiscalAndPrint(sale.id, documentType))
  const about = { saleId: sale.id, saleUuid: sale.sync_uuid, documentType }
  // Written whether or not the outcome is authorized; the flag in the entry tells the two apart.
  audit(null, 'sale.remote_fiscalize', {
    ...about,
    requestedBy: first(payload, 'adminName', 'requestedBy') || 'Host',
    authorized: outcome.authorized,
    source: 'host_remote_command',
  })
  return { ...about, ...outcome }
}

async function cancelForHost(payload: Fields): Promise<CommandResult> {
  // Here saleUuid goes before the sync names, unlike in uuidOf, which matters when a payload
  // carries several that differ.
  const sale = saleOf(first(payload, 'saleUuid', 'saleSyncUuid', 'syncUuid'))
  if (!sale) throw new Error('A venda não existe neste caixa responsável. Sincronize e tente novamente.')
  // A credit receipt is turned away before the cancellation begins, with the reason worded by
  // soldObstacle.
  if (isCreditReceiptRow(sale)) throw new Error(soldObstacle(sale, 'cancel'))
  // The approver has a name but no id, since people have other numbers at each register.
  const cancelled = await cancelSaleAuthoritatively({
    saleId: sale.id,
    reason: textOf(payload.reason),
    approver: {
      id: null,
      name: first(payload, 'approvedByName', 'adminName', 'requestedBy') || 'Administrador do Host',
    },
    source: first(payload, 'source') || 'host_remote_command',
    fromElsewhere: true,
  })
  // nothingToGiveBack lies underneath so that amounts the cancellation doesn't mention still have
  // a value for the text. The message and saleUuid come after the spread and win over fields of
  // the same name.
  return { ...cancelled, message: giveBackText({ ...nothingToGiveBack, ...cancelled }), saleUuid: sale.sync_uuid }
}

/**
 * Synchronous, unlike the other handlers, and registered under run. It checks just that there is a
 * uuid; the payment fields go on as they came.
 */
function changePaymentForHost(payload: Fields): CommandResult {
  const saleUuid = uuidOf(payload)
  if (!saleUuid) throw new Error('Venda sem identificação para corrigir o pagamento.')
  const { methodCode, methodName, receivedAmount, installments, reason } = payload
  const name = first(payload, 'adminName', 'requestedBy', 'approvedBy') || 'Host'
  const { sale, received, cash } = changeSalePaymentMethodLocal({
    ...{ saleUuid, methodCode, methodName, receivedAmount, installments, reason },
    approvedBy: { id: null, name },
    requestedBy: name,
    source: 'host_remote_command',
  })
  // The name comes from the corrected sale; the code that was asked for stands in when the sale
  // has none.
  const paymentMethod = sale.payment_method || textOf(methodCode)
  return { saleId: sale.id, saleUuid, paymentMethod, changed: true, message: giveBackText({ received, cash }) }
}

/** What others do with the sales of this register. */
export const saleCommands: CommandHandlers = {
  'sale.print': { outside: printForHost, exchange: 'sale' },
  'sale.receipt.reprint': { outside: reprintForPhone, exchange: 'sale' },
  'sale.fiscalize': { outside: fiscalizeForHost, exchange: 'sale' },
  'sale.cancel': { outside: cancelForHost, exchange: 'sale' },
  'sale.change_payment': { run: changePaymentForHost, exchange: 'sale' },
}
