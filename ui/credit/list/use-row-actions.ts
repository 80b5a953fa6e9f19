/*
 * Builds the menu of one installment from what its row says: whether it is over, has a payment, a
 * sale receipt or a booklet, and where the debt came from. Entries either open a dialog, navigate,
 * or run a piece of work from row-work. All work goes through one shared run, so while something
 * is being made for one row, the work entries of every row are disabled. Dialogs and navigation
 * stay available meanwhile.
 */
import { useNavigate } from 'react-router'
import { pixProviderName } from '../../../common/selling/pix-providers'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import type { MenuItem } from '../../shell/kit/choices/PopupMenu'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { receiptOfRow } from '../receipt/receipt'
import type { CreditDialogs } from '../use-credit-dialogs'
import { isOver } from './installment'
import {
  askForPayment,
  consultPayments,
  prepareBooklet,
  printBooklet,
  printStatement,
  saveBooklet,
  sendBooklet,
  type Work,
} from './row-work'

/** What one can do with an installment beside receiving its money. Papers and charges are made one at a time. */
export function useRowActions({ show }: CreditDialogs, bookletProvider: string | undefined, reload: () => void) {
  const navigate = useNavigate()
  const { busy, run } = useRun()

  function actionsOf(row: CreditSummaryRow): MenuItem[] {
    const receiptSale = row.last_posted_sale_id
    const over = isOver(row)
    // A missing provider becomes an empty string, which is not among the providers that can be
    // consulted.
    const asked = row.booklet_payment_provider ?? ''
    // Wraps a Work as a menu entry. The row is captured when the menu is built, so the work uses
    // the row as it was then.
    const work = (label: string, step: Work): MenuItem => ({
      label,
      disabled: !!busy,
      // The debt's id is the key of the run; it has to be numeric text, because "working" below
      // turns the busy key back into a number.
      onPress: () =>
        run(String(row.credit_sale_id), async () => {
          const told = await step(row)
          // Without an answer there is neither a notice nor a reload, as after a WhatsApp charge
          // or a statement.
          if (!told) return
          notify(told.message, told.type, 12_000)
          reload()
        }),
    })
    // Entries that don't apply stand as false, which keeps the order of the menu readable in one
    // list. An imported debt that is still open and has no booklet gets "Criar carnê desta venda"
    // and "Editar acordo"; once paid, it loses the latter.
    const items: (MenuItem | false)[] = [
      { label: 'Alterar status desta parcela', onPress: () => show({ kind: 'status', row }) },
      work('Cobrar pelo WhatsApp', askForPayment),
      work('Imprimir extrato', printStatement),
      !!row.last_payment_id && {
        label: 'Comprovante',
        onPress: () => show({ kind: 'receipt', receipt: receiptOfRow(row) }),
      },
      !!receiptSale && { label: 'Abrir cupom', onPress: () => navigate(`/vendas?sale=${receiptSale}`) },
      ...(row.booklet_enabled
        ? [
            work('Atualizar QR Codes e PDF do carnê', prepareBooklet(bookletProvider)),
            work('Salvar PDF do carnê', saveBooklet),
            work('Imprimir carnê', printBooklet),
            work('Enviar parcela e carnê pelo WhatsApp', sendBooklet),
            !over &&
              ['mercadopago', 'pagbank', 'stone'].includes(asked) &&
              work(`Consultar pagamento no ${pixProviderName(asked)}`, consultPayments),
            {
              label: 'Administrar parcela: desconto, baixa ou cancelamento',
              onPress: () => show({ kind: 'admin', row }),
            },
          ]
        : [work('Criar carnê desta venda', prepareBooklet(bookletProvider))]),
      !over &&
        ['imported', 'manual_debt'].includes(row.source) && {
          label: 'Editar acordo, parcelas e lembrete',
          onPress: () => show({ kind: 'agreement', row }),
        },
    ]
    // Compares with false exactly, which also lets TypeScript narrow the result to MenuItem[].
    return items.filter(item => item !== false)
  }
  /** And the debt that something is being made for; 0 for none. */
  return { actionsOf, working: Number(busy) }
}
