import { textOf } from '../../../../common/fields'
import type { DocumentType } from '../../../../common/selling/sale'
import type { FiscalIssueOutcome } from '../../../../main/fiscal/types'
import type { FiscalProgress } from '../../../fiscal/sale/FiscalIssueProgress'
import { setWindows, windows } from '../../../pos/windows'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { onShopClock } from '../../../shell/words/shop-clock'
import { type FinishedSale, labelOf, releaseTable } from './finished-sale'

type FiscalAnswer = Partial<FiscalIssueOutcome>

/** How long the panel may stand before it gets in the way of the next customer. */
const loadingShownMs = 4200

/** A reason takes longer to read than that all went well. */
const reasonShownMs = 9000

/** The panel of one sale. Once it is gone it does not come back. */
function progressPanel(shown: boolean, first: FiscalProgress) {
  let gone = !shown
  let mine: FiscalProgress | null = null
  const show = (change: Partial<FiscalProgress>) => {
    mine = { ...first, ...change }
    setWindows({ fiscalProgress: mine })
  }
  const hideAfter = (ms: number) =>
    setTimeout(() => {
      // The next sale may have its own panel by now.
      if (windows().fiscalProgress === mine) setWindows({ fiscalProgress: null })
      gone = true
    }, ms)
  if (shown) show({})
  const loading = shown ? hideAfter(loadingShownMs) : undefined
  return {
    stopLoading: () => clearTimeout(loading),
    end(change: Partial<FiscalProgress>, shownForMs: number) {
      if (gone || windows().fiscalProgress !== mine) return
      show(change)
      hideAfter(shownForMs)
    },
  }
}

/** Issues the document of a stored sale while the next customer is served. Whatever happens, the sale stands. */
export async function issueFiscalAfterSale(finished: FinishedSale, documentType: DocumentType): Promise<void> {
  const { sale, stored, parked, active } = finished
  const print = stored.printAfterSale
  const panel = progressPanel(active, {
    documentType,
    saleNumber: stored.number,
    stage: 3,
    status: 'loading',
    message: print
      ? 'Venda salva. Autorizando e imprimindo em segundo plano; o caixa já está livre.'
      : 'Venda salva. Autorizando em segundo plano; o caixa já está livre.',
    error: '',
    help: '',
    technicalError: '',
  })
  const answer = await rendererApi
    .invoke('fiscal:issue-and-print', {
      saleId: stored.id,
      documentType,
      silent: true,
      printReceipt: print,
    })
    .catch(
      (failure): FiscalAnswer => ({
        authorized: false,
        error: errorMessage(failure, 'Falha inesperada na primeira tentativa fiscal.'),
      }),
    )
  panel.stopLoading()
  await releaseTable(sale)

  const label = parked ? `${labelOf(finished)}: PIX confirmado` : ''
  if (answer.authorized) {
    const printError = print ? textOf(answer.printError) : ''
    const message = printError
      ? 'Nota autorizada. A impressão precisa ser repetida.'
      : print
        ? 'Nota autorizada e enviada para impressão.'
        : 'Nota autorizada. Cupom não impresso por escolha do caixa.'
    panel.end({ stage: 5, status: 'success', message, error: printError }, printError ? 5200 : 3000)
    if (printError)
      return notify(
        `${label && `${label}. `}Nota da venda ${stored.number} autorizada. Impressão pendente: ${printError}`,
        'warning',
        reasonShownMs,
      )
    const how = print ? 'autorizada e enviada para impressão' : 'autorizada sem impressão'
    return notify(`${label && `${label} automaticamente. `}Nota da venda ${stored.number} ${how}.`)
  }

  const reason = answer.message || answer.error || 'A nota não foi autorizada na primeira tentativa.'
  const help = textOf(answer.help)
  const retries =
    answer.automaticRetry || textOf(answer.queueStatus ?? answer.queue?.status).toLowerCase() === 'pending'
  panel.end(
    {
      stage: 4,
      status: 'warning',
      message: !retries
        ? 'A venda continua salva. Corrija o motivo na Central Fiscal antes de tentar novamente.'
        : answer.pausedUntil
          ? `Nada foi enviado: a SEFAZ pediu uma pausa até ${onShopClock(answer.pausedUntil).toLocaleString('pt-BR')}. A venda continua salva e a nota segue depois desse horário.`
          : 'A SEFAZ não respondeu a tempo. A venda continua salva e uma nova tentativa automática foi agendada.',
      error: reason,
      help,
      technicalError: answer.technicalError || (answer.message ? '' : textOf(answer.error)),
    },
    14_000,
  )
  const parts = [
    `${label && `${label}. `}Venda ${stored.number} concluída. Nota fiscal pendente: ${reason}`,
    !reason.includes(help) && help,
    retries
      ? 'Nova tentativa automática agendada.'
      : 'Abra a Central Fiscal, corrija o motivo e tente novamente somente essa nota.',
    answer.provisionalPrinted &&
      (answer.provisionalPrinted.filePath
        ? 'Comprovante provisório salvo em PDF.'
        : 'Comprovante provisório impresso.'),
  ]
  notify(parts.filter(Boolean).join(' '), 'warning', reasonShownMs)
}
