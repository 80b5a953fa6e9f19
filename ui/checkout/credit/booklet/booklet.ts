import { create } from 'zustand'
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import type { CreditTerms, SaleResult } from '../../../../common/selling/sale'
import { ask } from '../../../pos/ask'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'

/** The booklet of a sale that has just been stored, with what became of its charges. */
export type SaleBooklet = {
  creditSaleId: number
  bookletCode: string
  installments: number
  pdfPath: string
  /** Installments whose code pays into the shop's own account, because no provider answered. */
  fallbackCount: number
  whatsappAutomatic: boolean
  customerName: string
  customerPhone: string
  chargeType: string
  readyCount: number
  scheduledCount: number
  detail: { credit: Fields; installments: readonly Fields[] } | null
  generationError: string
}

export const useBooklet = create<{ booklet: SaleBooklet | null; running: BookletAction | '' }>(() => ({
  booklet: null,
  running: '',
}))

export const closeBooklet = (): void => {
  if (!useBooklet.getState().running) useBooklet.setState({ booklet: null })
}

type Owed = { stored: SaleResult; terms: CreditTerms; customer: { name?: string; phone?: string } }

/**
 * The papers of a sale on store credit. The sale is stored: whatever fails here is told, and undoes nothing. Runs after
 * every such sale, also one whose other parts had to be received first.
 */
export async function afterCreditSale({ stored, terms, customer }: Owed): Promise<void> {
  const creditSaleId = idOf(stored.creditSaleId)
  if (!creditSaleId) return
  if (terms.printAgreement) await printAgreement(creditSaleId)
  if (terms.generateBooklet) await makeBooklet(creditSaleId, terms, customer)
}

async function printAgreement(creditSaleId: number): Promise<void> {
  try {
    const answer = await ask('credit:print-agreement', { creditSaleId })
    if (answer.cancelled) return
    const printer = textOf(answer.printerName) || 'a impressora configurada'
    notify(`Termo do fiado enviado para ${printer}.`, answer.warning ? 'warning' : 'success')
  } catch (failure) {
    const reason = errorMessage(failure, 'confira a impressora.')
    notify(`A venda fiada foi salva, mas o termo para assinatura não imprimiu: ${reason}`, 'warning')
  }
}

async function makeBooklet(creditSaleId: number, terms: CreditTerms, customer: Owed['customer']): Promise<void> {
  const chargeType = terms.bookletChargeType || 'pix'
  let answer: Fields = {}
  let generationError = ''
  try {
    answer = await ask('credit:booklet:generate', {
      creditSaleId,
      provider: terms.bookletProvider || 'auto',
      chargeType,
      savePdf: chargeType !== 'boleto',
    })
    if (answer.ok === false)
      generationError =
        listOf(answer.results)
          .map(({ warning }) => textOf(warning))
          .find(Boolean) ?? 'A venda foi salva, mas a cobrança ainda não ficou disponível.'
  } catch (failure) {
    generationError = errorMessage(failure, 'A venda foi salva, mas não foi possível preparar a cobrança agora.')
    const detail = await ask('credit:booklet:detail', { creditSaleId }).catch(() => null)
    const credit = recordOf(detail?.credit)
    if (detail) answer = { detail, bookletCode: credit.booklet_code, total: listOf(detail.installments).length }
  }

  const booklet: SaleBooklet = {
    creditSaleId,
    bookletCode: textOf(answer.bookletCode) || `CARNÊ-${creditSaleId}`,
    installments: numberOf(answer.total) || terms.installments || 1,
    pdfPath: textOf(recordOf(answer.pdf).filePath),
    fallbackCount: numberOf(answer.fallbackCount),
    whatsappAutomatic: Boolean(answer.whatsappAutomationScheduled),
    customerName: textOf(customer.name) || 'Cliente',
    customerPhone: textOf(terms.whatsapp) || textOf(customer.phone),
    chargeType,
    readyCount: numberOf(answer.readyCount),
    scheduledCount: numberOf(answer.scheduledCount),
    detail: (answer.detail as SaleBooklet['detail'] | undefined) ?? null,
    generationError,
  }
  if (generationError)
    notify(`A venda foi salva uma única vez. A cobrança não foi emitida agora: ${generationError}`, 'warning')
  else if (booklet.pdfPath)
    notify(
      `Carnê ${booklet.bookletCode} gerado com ${booklet.installments} parcela(s). O PDF ficou salvo em ${booklet.pdfPath}.`,
      booklet.fallbackCount ? 'warning' : 'success',
    )
  else if (answer.pdfError) notify(`O carnê está pronto, mas o PDF não foi salvo: ${answer.pdfError}`, 'warning')
  useBooklet.setState({ booklet })
}

export type BookletAction = 'open' | 'print' | 'pdf' | 'whatsapp' | 'folder'

const channels: Record<BookletAction, string> = {
  open: 'credit:booklet:open',
  print: 'credit:booklet:print',
  pdf: 'credit:booklet:pdf',
  whatsapp: 'credit:booklet:whatsapp',
  folder: 'credit:booklet:open-folder',
}

/** Opens, prints, saves or sends the booklet; one thing at a time. */
export async function runSaleBookletAction(action: BookletAction, printerName = ''): Promise<void> {
  const { booklet, running } = useBooklet.getState()
  if (!booklet || running) return
  useBooklet.setState({ running: action })
  try {
    const answer = await ask(channels[action], {
      creditSaleId: booklet.creditSaleId,
      ...(action === 'print' && { printerName, showDialog: !printerName }),
      ...(action === 'pdf' && { askPath: true }),
    })
    if (answer.cancelled || answer.canceled) return
    const pdfPath = textOf(answer.filePath) || booklet.pdfPath
    useBooklet.setState({ booklet: { ...booklet, pdfPath } })
    const done: Record<BookletAction, string> = {
      open: 'Carnê aberto para conferência.',
      print: printerName
        ? `Carnê enviado para ${textOf(answer.printerName) || printerName}.`
        : 'Carnê aberto no diálogo de impressão do Windows.',
      pdf: `PDF do carnê salvo em ${pdfPath}.`,
      whatsapp: textOf(answer.hint) || 'WhatsApp aberto com o carnê preparado.',
      folder: '',
    }
    if (done[action]) notify(done[action])
  } catch (failure) {
    notify(errorMessage(failure, 'Não foi possível concluir a operação.'), 'error')
  } finally {
    useBooklet.setState({ running: '' })
  }
}
