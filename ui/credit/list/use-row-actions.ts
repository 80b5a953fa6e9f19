import { useNavigate } from 'react-router'
import { pixProviderName } from '../../../common/selling/pix-providers'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import type { ResultOf } from '../../../main/program/channels'
import { usePapers } from '../../customers/detail/debts/PaperButtons'
import { type Paper, papersOf } from '../../customers/detail/debts/papers'
import { rendererApi } from '../../shell/client'
import type { MenuItem } from '../../shell/kit/choices/PopupMenu'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { consultedMessage, preparedMessage } from '../booklet/words'
import { receiptOfRow } from '../receipt/receipt'
import type { CreditDialogs } from '../use-credit-dialogs'
import { isOver } from './installment'

type Defaults = ResultOf<'credit:defaults'> | undefined

/** What one can do with an installment beside receiving its money, as a menu. Papers and charges are made one at a time. */
export function useRowActions({ show }: CreditDialogs, defaults: Defaults, reload: () => void) {
  const navigate = useNavigate()
  const { busy, run } = useRun()
  const { making, make } = usePapers()

  return (row: CreditSummaryRow): MenuItem[] => {
    const { installment_id: installmentId, credit_sale_id: creditSaleId } = row
    const booklet = row.booklet_enabled === 1
    const over = isOver(row)
    const items: MenuItem[] = []
    const add = (offered: unknown, label: string, onPress: () => void, disabled = false) => {
      if (offered) items.push({ label, onPress, disabled })
    }
    const addPapers = (papers: readonly Paper[], onMade = () => {}) => {
      for (const paper of papers) add(true, paper.label, () => make(paper).then(onMade), !!making)
    }
    const charge = (label: string, name: string, offered: unknown, step: () => Promise<Parameters<typeof notify>>) =>
      add(
        offered,
        label,
        () =>
          run(name, async () => {
            notify(...(await step()))
            reload()
          }),
        !!busy,
      )

    add(true, 'Alterar status desta parcela', () => show({ kind: 'status', row }))
    add(true, 'Cobrar pelo WhatsApp', () =>
      run('whatsapp', () => rendererApi.invoke('credit:whatsapp', { installmentId })),
    )
    addPapers(statementOf(row))
    add(row.last_payment_id, 'Comprovante', () => show({ kind: 'receipt', receipt: receiptOfRow(row) }))
    add(row.last_posted_sale_id, 'Abrir cupom', () => navigate(`/vendas?sale=${row.last_posted_sale_id}`))
    charge(booklet ? 'Atualizar QR Codes e PDF do carnê' : 'Criar carnê desta venda', 'generate', true, async () => {
      // A plain debt has a provider by name only: the shop's choice is the one that is meant.
      const provider = (booklet && row.booklet_provider) || defaults?.booklet.provider || 'auto'
      const { message, type } = preparedMessage(
        await rendererApi.invoke('credit:booklet:generate', { creditSaleId, provider, savePdf: true }),
      )
      return [message, type, 12_000]
    })
    if (booklet) addPapers(bookletPapers(row), reload)
    const asked = row.booklet_payment_provider ?? ''
    charge(
      `Consultar pagamento no ${pixProviderName(asked)}`,
      'refresh',
      booklet && !over && ['mercadopago', 'pagbank', 'stone'].includes(asked),
      async () => {
        const { message, type } = consultedMessage(
          await rendererApi.invoke('credit:booklet:refresh-payments', { creditSaleId }),
        )
        return [message, type, 12_000]
      },
    )
    add(booklet, 'Administrar parcela: desconto, baixa ou cancelamento', () => show({ kind: 'admin', row }))
    add(!over && ['imported', 'manual_debt'].includes(row.source), 'Editar acordo, parcelas e lembrete', () =>
      show({ kind: 'agreement', row }),
    )
    return items
  }
}

function statementOf({ customer_id: customerId }: CreditSummaryRow): Paper[] {
  const { papers, add } = papersOf('Não foi possível preparar o extrato da dívida.')
  add('Imprimir extrato', 'credit:print-statement', { customerId }, () => '')
  return papers
}

function bookletPapers({ credit_sale_id: creditSaleId, installment_id: installmentId }: CreditSummaryRow): Paper[] {
  const { papers, add } = papersOf('Não foi possível preparar o carnê.')
  add('Salvar PDF do carnê', 'credit:booklet:pdf', { creditSaleId, askPath: true }, ({ filePath }) =>
    filePath ? `PDF do carnê salvo em ${filePath}.` : '',
  )
  add('Imprimir carnê', 'credit:booklet:print', { creditSaleId }, () => 'Carnê enviado para a janela de impressão.')
  const page = { creditSaleId, installmentId }
  add(
    'Enviar parcela e carnê pelo WhatsApp',
    'credit:booklet:whatsapp',
    page,
    ({ hint }) => hint || 'Cobrança aberta no WhatsApp com o PDF preparado.',
  )
  return papers
}
