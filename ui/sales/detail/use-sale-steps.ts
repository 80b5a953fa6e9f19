import { Ban, Barcode, FileCheck, FileText, MessageCircle, NotebookTabs, ReceiptText, Undo2 } from 'lucide-react'
import { useNavigate } from 'react-router'
import { idOf } from '../../../common/fields'
import { isOnlineSale, isRemoteSale } from '../../../common/selling/sale-record'
import type { KeyChoice } from '../../shell/kit/buttons/Keys'
import { useScreenOpen } from '../../shell/layout/shell'
import { saleCreditName } from '../../shell/words/sale/labels'
import { useSalePaper } from '../actions/paper/use-sale-paper'
import { possibleWith } from '../list/row'
import { withNote } from './facts'
import type { OpenSaleState } from './use-open-sale'
import type { SaleDialogs } from './use-sale-dialogs'

const issueLabel = ({ sale_type }: { sale_type?: unknown }): string =>
  sale_type === 'credit_origin' ? 'Emitir nota do boleto / fiado' : 'Emitir nota fiscal'

type Step = KeyChoice & { press(): void }

/** What one can do with the open sale: the next step, which fills the corner, and the others above it. */
export function useSaleSteps({ open, show }: OpenSaleState, dialogs: SaleDialogs, isHostAdministrator: boolean) {
  const paper = useSalePaper(open && (open.details ? withNote(open.details) : open.known))
  const navigate = useNavigate()
  const mayOpenDebts = useScreenOpen('/fiados')
  if (!open) return undefined
  const { details, known, error } = open
  // Until the sale is read, its line in the list says the same: no key comes or goes.
  const sale = details ? withNote(details) : known
  const possible = possibleWith(sale, isHostAdministrator)
  const disabled = !!error || !!paper.busy

  const showDetails: Step = {
    id: 'details',
    label: 'Ver detalhes',
    icon: ReceiptText,
    disabled: !!error,
    press: () => show('items'),
  }
  const keys: (Step | false | undefined)[] = [
    paper.sendWhatsApp && {
      id: 'whatsapp',
      label: 'WhatsApp',
      icon: MessageCircle,
      disabled,
      press: paper.sendWhatsApp,
    },
    paper.savePdf && { id: 'pdf', label: 'PDF', icon: FileText, disabled, press: paper.savePdf },
    paper.print && showDetails,
    possible.installments &&
      mayOpenDebts && {
        id: 'installments',
        label: 'Ver parcelas',
        icon: NotebookTabs,
        press: () => navigate(`/fiados?customer=${idOf(sale.customer_id)}`),
      },
    !isOnlineSale(sale) &&
      !isRemoteSale(sale) &&
      saleCreditName(details?.credit ?? known) === 'Boleto' && {
        id: 'slips',
        label: 'Boleto',
        icon: Barcode,
        title: 'Boleto · PDF e WhatsApp',
        press: () => dialogs.show('slips'),
      },
    (possible.retryNote || possible.issueNote) && {
      id: 'note',
      label: possible.retryNote ? 'Reemitir NFC-e' : issueLabel(sale),
      icon: FileCheck,
      press: () => show('flow'),
    },
    possible.return && { id: 'return', label: 'Devolução', icon: Undo2, press: () => dialogs.show('return') },
    possible.cancel && { id: 'cancel', label: 'Cancelar', icon: Ban, press: () => dialogs.show('cancel') },
  ]
  const print = isRemoteSale(sale) ? 'Reimprimir neste caixa' : 'Reimprimir'
  return {
    next: paper.print ? { id: 'print', label: print, disabled, press: paper.print } : showDetails,
    others: error ? [] : keys.filter(key => !!key),
    dialog: paper.dialog,
  }
}

export type SaleSteps = NonNullable<ReturnType<typeof useSaleSteps>>
