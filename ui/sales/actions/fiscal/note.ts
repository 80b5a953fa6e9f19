import { create } from 'zustand'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import type { ResultOf } from '../../../../main/program/channels'
import type { FiscalProgress } from '../../../fiscal/sale/FiscalIssueProgress'
import type { Recipient } from '../../../fiscal/sale/recipient'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { isFiscalAuthorized } from '../../../shell/words/sale/fiscal-badge'
import { saleNumberOf } from '../../list/row'

/* The note that a stored sale gets after all. Why there is none yet stands in the sale's record. */

/** How an attempt ended, in one sentence. */
type End = { authorized: boolean; message: string; type: NoticeType }

const authorized = (message: string, printFailed: unknown): End =>
  printFailed
    ? { authorized: true, message: 'NFC-e autorizada. A impressão precisa ser tentada novamente.', type: 'warning' }
    : { authorized: true, message, type: 'success' }

export function endOfIssue(answer: ResultOf<'sales:fiscalize'>): End {
  if (answer.authorized || (answer.document && isFiscalAuthorized(answer.document)))
    return authorized('Nota autorizada e vinculada à venda.', answer.printError)
  return { authorized: false, message: answer.message || 'Nota enviada para a fila fiscal.', type: 'warning' }
}

export function endOfRetry(answer: ResultOf<'fiscal:retry-one'>): End {
  if (answer.issued)
    return authorized('NFC-e autorizada e vinculada à venda.', 'printFailed' in answer && answer.printFailed)
  if ('reason' in answer) {
    const message = 'A SEFAZ ainda está no período de proteção. O PDV preservou a nota e não repetiu a solicitação.'
    return { authorized: false, message, type: 'warning' }
  }
  const saved = 'A NFC-e continua salva para correção. Abra os detalhes técnicos antes de tentar novamente.'
  return { authorized: false, message: answer.message || saved, type: 'error' }
}

/**
 * Notes on their way or just ended, by the sale's name in the whole company. They go on while another part of the sale,
 * or another sale, is looked at.
 */
const notes = create<Record<string, FiscalProgress | undefined>>(() => ({}))

const nameOf = (sale: Fields): string => textOf(sale.sync_uuid) || `${sale.created_at} ${sale.id}`

export const useNoteOf = (sale: Fields): FiscalProgress | undefined => notes(all => all[nameOf(sale)])
export const putAway = (sale: Fields): void => notes.setState({ [nameOf(sale)]: undefined })

/** The steps are driven by the clock: at the last but one, one waits for the answer. */
const stepMs = 850
const waitsAt = 4
const reasonShownMs = 9000

async function send(sale: Fields, message: string, ask: () => Promise<End>, reread: () => Promise<unknown>) {
  const name = nameOf(sale)
  if (notes.getState()[name]?.status === 'loading') return
  let now: FiscalProgress = {
    ...{ documentType: 'nfce', saleNumber: saleNumberOf(sale), status: 'loading', stage: 0, message },
    ...{ error: '', help: '', technicalError: '' },
  }
  const show = (change: Partial<FiscalProgress>) => {
    now = { ...now, ...change }
    notes.setState({ [name]: now })
  }
  show({})
  const clock = setInterval(() => show({ stage: Math.min(waitsAt, now.stage + 1) }), stepMs)
  let end: End
  try {
    end = await ask()
  } catch (failure) {
    // Stays until somebody has read it.
    show({ status: 'error', error: errorMessage(failure) })
    return notify(now.error, 'error', reasonShownMs)
  } finally {
    clearInterval(clock)
  }
  // What the note became is what the answer said, whether the sale can be read again or not.
  notify(end.message, end.type, end.type === 'success' ? undefined : reasonShownMs)
  if (end.authorized) {
    // Stands for the note until the sale is read with it.
    const message = 'Nota autorizada. O XML ficou disponível nos detalhes da venda.'
    show({ status: 'success', stage: waitsAt + 1, message })
  } else putAway(sale)
  await reread().catch(() => {})
}

/** `reread` brings the sale as it is afterwards. */
export const issueNote = (
  sale: Fields,
  { document, customerId }: Pick<Recipient, 'document' | 'customerId'>,
  reread: () => Promise<unknown>,
): Promise<void> =>
  send(
    sale,
    'A venda será alterada somente depois que o ambiente de produção for confirmado.',
    async () => {
      const request = { saleId: idOf(sale.id), document, documentType: 'nfce', customerId }
      return endOfIssue(await rendererApi.invoke('sales:fiscalize', request))
    },
    reread,
  )

/** The same note once more, with what the sale knows. */
export const retryNote = (sale: Fields, reread: () => Promise<unknown>): Promise<void> =>
  send(
    sale,
    '',
    async () => endOfRetry(await rendererApi.invoke('fiscal:retry-one', { saleId: idOf(sale.id) })),
    reread,
  )
