/*
 * Turns a summary row into one request to the main process and the answer into words for the user.
 * The functions share the shape of Work, so a menu can run any of them alike and needs to look
 * only at whether something came back. A request that fails is not caught here; it rejects towards
 * the caller.
 */
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { rendererApi } from '../../shell/client'
import { consultedMessage, preparedMessage, type Told } from '../booklet/words'

/**
 * Papers, charges and messages of an installment. Each answers what to say; nothing when somebody changed their mind, or
 * where what opens says it.
 */
export type Work = (row: CreditSummaryRow) => Promise<Told | undefined>

const done = (message: string): Told => ({ message, type: 'success' })

export const askForPayment: Work = async ({ installment_id: installmentId }) => {
  await rendererApi.invoke('credit:whatsapp', { installmentId })
  return undefined
}

export const printStatement: Work = async ({ customer_id: customerId }) => {
  await rendererApi.invoke('credit:print-statement', { customerId })
  return undefined
}

/**
 * Takes the shop's choice first and gives back the Work, so that it fits beside the others. With
 * the booklet off, a row naming "stone" and a shop choosing "pagbank" yield "pagbank"; with no
 * shop choice either, "auto".
 */
export const prepareBooklet =
  (shopsChoice: string | undefined): Work =>
  async ({ credit_sale_id: creditSaleId, booklet_enabled, booklet_provider }) => {
    // A plain debt names a provider, too, but nobody chose it.
    const provider = (booklet_enabled && booklet_provider) || shopsChoice || 'auto'
    return preparedMessage(await rendererApi.invoke('credit:booklet:generate', { creditSaleId, provider }))
  }

export const saveBooklet: Work = async ({ credit_sale_id: creditSaleId }) => {
  const answer = await rendererApi.invoke('credit:booklet:pdf', { creditSaleId, askPath: true })
  // An answer without a path means that no file can be named, so nothing is reported.
  return 'filePath' in answer && answer.filePath ? done(`PDF do carnê salvo em ${answer.filePath}.`) : undefined
}

export const printBooklet: Work = async ({ credit_sale_id: creditSaleId }) => {
  const answer = await rendererApi.invoke('credit:booklet:print', { creditSaleId })
  return answer.ok ? done('Carnê enviado para a janela de impressão.') : undefined
}

export const sendBooklet: Work = async ({ credit_sale_id: creditSaleId, installment_id: installmentId }) => {
  const answer = await rendererApi.invoke('credit:booklet:whatsapp', { creditSaleId, installmentId })
  // A hint in the answer takes precedence over the standard sentence.
  return done(('hint' in answer && answer.hint) || 'Cobrança aberta no WhatsApp com o PDF preparado.')
}

export const consultPayments: Work = async ({ credit_sale_id: creditSaleId }) =>
  consultedMessage(await rendererApi.invoke('credit:booklet:refresh-payments', { creditSaleId }))
