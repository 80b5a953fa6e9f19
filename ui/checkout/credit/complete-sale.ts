import type { CreditTerms } from '../../../common/selling/sale'
import { begin, end } from '../../pos/payments/paying'
import { printChoiceOf } from '../../pos/print-choices'
import { pos, setPos } from '../../pos/state'
import { closeWindow, windows } from '../../pos/windows'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { startCharge } from '../charge/start'
import type { SaleCompletion } from '../sale/finalize'
import { fiscalState } from '../sale/fiscal'
import { askReceiptPrintChoice } from '../sale/print-choice'

/**
 * Stores the sale on the terms that were agreed. Nothing comes back when another part of the payment has to be received
 * first; the sale is then stored with these terms after it.
 */
export async function completeCreditSale(terms: CreditTerms): Promise<SaleCompletion | undefined> {
  const { activeTabId, creditFiscalChoice, paymentRows, draft } = pos()
  if (fiscalState().creditFiscal && !creditFiscalChoice)
    throw new Error('Escolha quando emitir a nota: agora, ao quitar ou depois em Vendas.')
  const work = begin('working')
  if (!work) return undefined
  setPos({ creditTerms: terms })
  try {
    const printAfterSale = printChoiceOf(activeTabId) ?? (await askReceiptPrintChoice(activeTabId))
    if (printAfterSale === null)
      throw new Error('Escolha se deseja imprimir o cupom para continuar. A mesa permanece aberta.')
    const completion = await startCharge(paymentRows, terms, { printAfterSale })
    if (windows().window === 'credit') closeWindow()
    return completion
  } catch (failure) {
    const reason = errorMessage(failure, 'Não foi possível concluir a venda.')
    const message = draft.tableId
      ? `${reason} A ${draft.tableName || 'mesa/comanda'} continua aberta com todos os produtos salvos.`
      : reason
    notify(message, 'error')
    throw new Error(message)
  } finally {
    end(work)
  }
}
