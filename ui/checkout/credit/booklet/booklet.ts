import { idOf, textOf } from '../../../../common/fields'
import type { CreditTerms, SaleResult } from '../../../../common/selling/sale'
import type { ChannelName, ResultOf } from '../../../../main/program/channels'
import { searchField } from '../../../pos/focus-search'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { addBooklet, type BookletAction, changeBooklet, openedBooklet, type SaleBooklet, useBooklets } from './booklets'

type Owed = {
  stored: SaleResult
  terms: CreditTerms
  customer: { name?: string; phone?: string }
  /** The till was given back with this sale; else somebody else stands there. */
  active: boolean
}

/**
 * The papers of a sale on store credit. The sale is stored: whatever fails here is told, and undoes nothing. Runs after
 * every such sale, also one whose other parts had to be received first.
 */
export async function afterCreditSale({ stored, terms, customer, active }: Owed): Promise<void> {
  const creditSaleId = idOf(stored.creditSaleId)
  if (!creditSaleId) return
  const booklet = terms.generateBooklet && bookletOf(creditSaleId, terms, customer)
  // At once: over a till that has been free for a moment it would swallow the next customer's first product.
  if (booklet) addBooklet(booklet, active)
  if (terms.printAgreement) await printAgreement(creditSaleId)
  if (booklet) await makeBooklet(booklet, terms.bookletProvider || 'auto')
}

const bookletOf = (creditSaleId: number, terms: CreditTerms, customer: Owed['customer']): SaleBooklet => ({
  creditSaleId,
  making: true,
  bookletCode: '',
  installments: terms.installments || 1,
  pdfPath: '',
  fallbackCount: 0,
  whatsappAutomatic: false,
  customerName: textOf(customer.name) || 'Cliente',
  customerPhone: textOf(terms.whatsapp) || textOf(customer.phone),
  chargeType: terms.bookletChargeType || 'pix',
  readyCount: 0,
  scheduledCount: 0,
  detail: null,
  generationError: '',
})

async function printAgreement(creditSaleId: number): Promise<void> {
  try {
    const answer = await rendererApi.invoke('credit:print-agreement', { creditSaleId })
    if (!answer.ok) return
    const printer = textOf(answer.printerName) || 'a impressora configurada'
    notify(`Termo do fiado enviado para ${printer}.`, answer.warning ? 'warning' : 'success')
  } catch (failure) {
    const reason = errorMessage(failure, 'confira a impressora.')
    notify(`A venda fiada foi salva, mas o termo para assinatura não imprimiu: ${reason}`, 'warning')
  }
}

async function makeBooklet(booklet: SaleBooklet, provider: string): Promise<void> {
  const { creditSaleId, chargeType } = booklet
  let answer: Partial<ResultOf<'credit:booklet:generate'>> = {}
  let generationError = ''
  try {
    const prepared = await rendererApi.invoke('credit:booklet:generate', {
      creditSaleId,
      provider,
      chargeType,
      savePdf: chargeType !== 'boleto',
    })
    answer = prepared
    if (!prepared.ok)
      generationError =
        prepared.results.map(({ warning }) => textOf(warning)).find(Boolean) ??
        'A venda foi salva, mas a cobrança ainda não ficou disponível.'
  } catch (failure) {
    generationError = errorMessage(failure, 'A venda foi salva, mas não foi possível preparar a cobrança agora.')
    const detail = await rendererApi.invoke('credit:booklet:detail', { creditSaleId }).catch(() => null)
    if (detail) answer = { detail, bookletCode: textOf(detail.credit.booklet_code), total: detail.installments.length }
  }

  const made = {
    making: false,
    bookletCode: answer.bookletCode || `CARNÊ-${creditSaleId}`,
    installments: answer.total || booklet.installments,
    pdfPath: answer.pdf?.filePath ?? '',
    fallbackCount: answer.fallbackCount ?? 0,
    whatsappAutomatic: answer.whatsappAutomationScheduled ?? false,
    readyCount: answer.readyCount ?? 0,
    scheduledCount: answer.scheduledCount ?? 0,
    detail: answer.detail ?? null,
    generationError,
  } satisfies Partial<SaleBooklet>
  if (!changeBooklet(creditSaleId, made)) return
  if (!generationError && answer.pdfError)
    return notify(`O carnê está pronto, mas o PDF não foi salvo: ${answer.pdfError}`, 'warning')
  // Whoever went on selling reads it in the till's bar: a notice would take the place of theirs.
  if (openedBooklet()?.creditSaleId !== creditSaleId && searchField()) return
  if (generationError)
    notify(`A venda foi salva uma única vez. A cobrança não foi emitida agora: ${generationError}`, 'warning')
  else if (made.pdfPath)
    notify(
      `Carnê ${made.bookletCode} gerado com ${made.installments} parcela(s). O PDF ficou salvo em ${made.pdfPath}.`,
      made.fallbackCount ? 'warning' : 'success',
    )
}

const channels = {
  open: 'credit:booklet:open',
  print: 'credit:booklet:print',
  pdf: 'credit:booklet:pdf',
  whatsapp: 'credit:booklet:whatsapp',
  folder: 'credit:booklet:open-folder',
} as const satisfies Record<BookletAction, ChannelName>

type Handed = { cancelled?: boolean; canceled?: boolean; filePath?: string; printerName?: string; hint?: string }

/** Opens, prints, saves or sends the booklet in the window; one thing at a time. */
export async function runSaleBookletAction(action: BookletAction, printerName = ''): Promise<void> {
  const booklet = openedBooklet()
  if (!booklet || useBooklets.getState().running) return
  useBooklets.setState({ running: action })
  try {
    const answer: Handed = await rendererApi.invoke(channels[action], {
      creditSaleId: booklet.creditSaleId,
      ...(action === 'print' && { printerName, showDialog: !printerName }),
      ...(action === 'pdf' && { askPath: true }),
    })
    if (answer.cancelled || answer.canceled) return
    const pdfPath = textOf(answer.filePath) || booklet.pdfPath
    changeBooklet(booklet.creditSaleId, { pdfPath })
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
    useBooklets.setState({ running: '' })
  }
}
