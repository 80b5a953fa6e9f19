import { create } from 'zustand'
import { type Fields, idOf } from '../../../../common/fields'
import { isOnlineSale, isRemoteSale, saleUuidOf } from '../../../../common/selling/sale-record'
import { rendererApi } from '../../../shell/client'
import { errorMessage, withFullStop } from '../../../shell/error-message'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { isFiscalAuthorized } from '../../../shell/words/sale/fiscal-badge'
import { saleReceiptReport } from './report'

/*
 * A sale's receipt, once more. This computer makes it for the sales that it stores; other registers' sales and online
 * orders are told by a report. A sale is known by its line in the list or by its whole record.
 */

/** What to say afterwards; nothing when somebody changed their mind. */
type News = [message: string, type?: NoticeType, shownForMs?: number] | undefined

const instructionMs = 9000

const isStoredHere = (sale: Fields): boolean => !isOnlineSale(sale) && !isRemoteSale(sale)

/** Where the sale has a note, its papers carry it. */
export const carriesNote = (sale: Fields): boolean => isFiscalAuthorized({ ...sale, status: sale.fiscal_status })

/** What can be done with a sale's receipt. Everybody may save and send it. */
export function papersOf(sale: Fields, isHostAdministrator: boolean) {
  const here = isStoredHere(sale)
  const asHost = isRemoteSale(sale) && isHostAdministrator && saleUuidOf(sale) !== ''
  return {
    print: here || asHost,
    /** The customer's number is asked first. */
    asksNumber: here,
  }
}

const reportOf = async (sale: Fields) =>
  saleReceiptReport(await rendererApi.invoke('sales:detail', { saleId: sale.id }), sale)

export async function printReceipt(sale: Fields): Promise<News> {
  if (!isStoredHere(sale)) return printElsewhere(saleUuidOf(sale))
  const answer = await rendererApi.invoke('receipt:print', { saleId: idOf(sale.id), silent: false })
  if (!('confirmed' in answer)) throw new Error('O Windows não confirmou a reimpressão do comprovante.')
  if (answer.filePath) return [`Sem impressora: comprovante salvo como ${answer.printerName}.`, 'info']
  return ['Comprovante aceito pela impressora configurada.']
}

async function printElsewhere(saleUuid: string): Promise<News> {
  const answer = await rendererApi.invoke('host:sale-action', { action: 'print', saleUuid, copies: 1 })
  if (!answer.confirmed || !answer.printed) throw new Error('O Windows não confirmou a reimpressão neste computador.')
  return [`Comprovante reimpresso neste computador por ${answer.printerName || 'Padrão do Windows'}.`]
}

export async function saveReceiptPdf(sale: Fields): Promise<News> {
  const answer = isStoredHere(sale)
    ? await rendererApi.invoke('sales:receipt-pdf', { saleId: idOf(sale.id), fiscal: carriesNote(sale) })
    : await rendererApi.invoke('reports:export-pdf', await reportOf(sale))
  if ('canceled' in answer && answer.canceled) return undefined
  const path = 'filePath' in answer && answer.filePath
  return [`Comprovante PDF salvo em ${path || 'Documentos'}.`]
}

/** The chat opens with the sale in words; its PDF waits on the clipboard. */
export async function sendReceiptTo(phone: string, sale: Fields): Promise<News> {
  const request = { saleId: idOf(sale.id), phone, fiscal: carriesNote(sale) }
  const { instruction } = await rendererApi.invoke('sales:share-whatsapp', request)
  return [instruction || 'WhatsApp aberto para compartilhar a venda.', 'success', instructionMs]
}

export async function shareReport(sale: Fields): Promise<News> {
  const { instruction } = await rendererApi.invoke('reports:share-whatsapp', await reportOf(sale))
  return [instruction || 'WhatsApp aberto com o comprovante preparado.', 'success', instructionMs]
}

const failures = {
  print: 'Não foi possível reimprimir o comprovante.',
  pdf: 'Não foi possível gerar o comprovante em PDF.',
  share: 'Não foi possível compartilhar esta venda.',
}
export type PaperTask = keyof typeof failures

/** One paper at a time, wherever on the screen it was asked for: two presses are one receipt. */
export const paperWork = create<{ busy: PaperTask | '' }>(() => ({ busy: '' }))

export async function makePaper(task: PaperTask, make: () => Promise<News>): Promise<void> {
  if (paperWork.getState().busy) return
  paperWork.setState({ busy: task })
  try {
    const news = await make()
    if (news) notify(...news)
  } catch (failure) {
    const reason = errorMessage(failure, failures[task])
    // The customer waits for a receipt, not for a printer.
    const instead = task === 'print' ? ' O PDF pode ir pelo WhatsApp.' : ''
    notify(instead ? withFullStop(reason) + instead : reason, 'error', 12_000)
  } finally {
    paperWork.setState({ busy: '' })
  }
}
