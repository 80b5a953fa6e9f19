/*
 * Builds the lists of papers that buttons and menu entries offer. Each builder gets an empty list
 * and an add function from papersOf, adds its papers and returns the list; nothing is sent at that
 * point. Calling make later invokes the channel with the request fixed at build time and turns the
 * answer into a message. A call that fails rejects to whoever called make, and the paper carries
 * the failure text for that case.
 */
import { textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import type { CustomerDebt, CustomerReceipt } from '../../../../main/customers/detail/types'
import type { ChannelName, PayloadOf, ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'

/** A statement, an agreement, a booklet or a receipt: on a printer, in a file or on its way to the customer. */
export type Paper = {
  /**
   * Tells which paper is in progress and serves as the React key, so it must be unique among
   * papers on screen. The agreement of debt 3 has 'credit:print-agreement 3'.
   */
  id: string
  channel: ChannelName
  label: string
  /** What to say when it comes to nothing without a reason. */
  failure: string
  /** Answers what to say afterwards; nothing when somebody changed their mind. */
  make(): Promise<string>
}

/** Papers of one kind. */
export function papersOf(failure: string, what = '') {
  const papers: Paper[] = []
  // The channel fixes the types of request and answer, so a mismatched pair does not compile. A
  // done callback need not handle cancelling, as it never gets such an answer.
  const add = <Channel extends ChannelName>(
    label: string,
    channel: Channel,
    request: PayloadOf<Channel>,
    done: (answer: Made<ResultOf<Channel>>) => string,
  ) => {
    const make = async () => {
      const answer = await rendererApi.invoke(channel, request)
      return isMade(answer) ? done(answer) : ''
    }
    // The order of the add calls is the order of the buttons.
    papers.push({ id: `${channel} ${what}`, channel, label, failure, make })
  }
  return { papers, add }
}

/** Somebody put the choice of copies or of a file away. */
type Cancelled = { cancelled: true } | { canceled: true }
type Made<Answer> = Exclude<Answer, Cancelled>
/**
 * Goes by truthiness, under either spelling: { canceled: true } is not made, while { hint: '...' }
 * or cancelled: false is.
 */
function isMade<Answer>(answer: Answer): answer is Made<Answer> {
  const { cancelled, canceled } = recordOf(answer)
  return !cancelled && !canceled
}

/**
 * Only the end of a sentence; the caller puts the subject in front. An absent or empty path is
 * replaced by 'Documentos'.
 */
const savedIn = ({ filePath }: { filePath?: string }) => `salvo em ${filePath || 'Documentos'}.`

/** Everything that a customer owes. */
export function statements(customerId: number): Paper[] {
  // No id is passed as what, so these papers have the same ids for any customer.
  const { papers, add } = papersOf('Não foi possível preparar o extrato da dívida.')
  const request = { customerId }
  add(
    'Imprimir dívida total',
    'credit:print-statement',
    request,
    () => 'Extrato total de fiado e carnê enviado para impressão.',
  )
  add('Salvar extrato PDF', 'credit:pdf-statement', request, () => 'Extrato completo de fiado e carnê salvo em PDF.')
  add(
    'Enviar dívida no WhatsApp',
    'credit:whatsapp-customer-statement',
    request,
    () => 'Extrato total preparado no WhatsApp.',
  )
  return papers
}

/** Some of what a customer owes. */
export function chosenStatement(customerId: number, creditSaleIds: readonly number[]): Paper[] {
  // Holds its one paper even when no debts are given, so it is up to the caller to disable the
  // button. A hint in the answer takes precedence over the fixed sentence.
  const { papers, add } = papersOf('Não foi possível preparar o extrato da dívida.')
  add(
    'Enviar selecionados no WhatsApp',
    'credit:whatsapp-selected',
    { customerId, creditSaleIds },
    ({ hint }) => hint || 'Fiados selecionados preparados no WhatsApp.',
  )
  return papers
}

/**
 * The debt's id goes into the request and into the paper's id, which keeps the same button on
 * other debts from showing as busy.
 */
export function agreement({ id: creditSaleId }: CustomerDebt): Paper[] {
  const { papers, add } = papersOf('Não foi possível imprimir o termo do fiado.', String(creditSaleId))
  add(
    'Imprimir termo do fiado para assinatura',
    'credit:print-agreement',
    { creditSaleId },
    ({ printerName }) => `Termo enviado para ${printerName || 'a impressora configurada'}.`,
  )
  return papers
}

export function booklets({ id: creditSaleId, booklet_code }: CustomerDebt): Paper[] {
  const { papers, add } = papersOf('Não foi possível preparar o carnê.', String(creditSaleId))
  const request = { creditSaleId }
  // A booklet without a code is plain 'Carnê'; with code A1 the message reads 'Carnê A1 aberto em
  // PDF.'
  const name = ['Carnê', textOf(booklet_code)].filter(Boolean).join(' ')
  add('Abrir carnê PDF', 'credit:booklet:open', request, () => `${name} aberto em PDF.`)
  // Spreading makes a new request with askPath, so the shared one that the other three papers send
  // stays without it.
  add('Salvar PDF', 'credit:booklet:pdf', { ...request, askPath: true }, answer => `Carnê completo ${savedIn(answer)}`)
  add('Imprimir carnê', 'credit:booklet:print', request, () => 'Carnê completo aberto para impressão.')
  add('WhatsApp', 'credit:booklet:whatsapp', request, ({ hint }) => hint || 'Carnê preparado no WhatsApp.')
  return papers
}

/**
 * Labels repeat from receipt to receipt; channel and payment id tell the papers apart, as in
 * 'credit:payment-pdf 5'.
 */
export function receiptPapers({ id: paymentId }: CustomerReceipt): Paper[] {
  const { papers, add } = papersOf('Não foi possível preparar o comprovante.', String(paymentId))
  const request = { paymentId }
  add('WhatsApp', 'credit:whatsapp-payment', request, () => 'Recibo ou comprovante de quitação preparado no WhatsApp.')
  add('PDF', 'credit:payment-pdf', { ...request, askPath: true }, answer => `Comprovante PDF ${savedIn(answer)}`)
  add('Imprimir', 'credit:print-receipt', request, () => 'Comprovante enviado para impressão.')
  return papers
}
