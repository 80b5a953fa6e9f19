/*
 * Offers up to three buttons for the paper of a sale. The functions, the busy state and the dialog
 * come from useSalePaper, and a button appears only if its function is there; `of` changes nothing
 * but the words.
 */
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { Button } from '../../../shell/kit/buttons/Button'
import { withNote } from '../../detail/facts'
import { useSalePaper } from './use-sale-paper'

const words = {
  receipt: { share: 'Enviar comprovante', pdf: 'PDF do comprovante', print: 'Imprimir comprovante' },
  note: { share: 'Enviar WhatsApp', pdf: 'Salvar PDF', print: 'Reimprimir' },
}

/** Sends, saves and prints the receipt, which carries the sale's note where it has one. */
export function SalePaperActions({ details, of = 'receipt' }: { details: SaleDetailAnswer; of?: keyof typeof words }) {
  // `busy` names the job that runs: its button shows the progress, and saving and printing are
  // both disabled during any job.
  const { busy, print, savePdf, sendWhatsApp, dialog } = useSalePaper(withNote(details))
  const { share, pdf, print: again } = words[of]
  return (
    <>
      {sendWhatsApp && (
        <Button busy={busy === 'share' && 'Preparando…'} onClick={sendWhatsApp}>
          {share}
        </Button>
      )}
      {savePdf && (
        <Button busy={busy === 'pdf' && 'Gerando…'} disabled={!!busy} onClick={savePdf}>
          {pdf}
        </Button>
      )}
      {print && (
        <Button busy={busy === 'print' && 'Enviando…'} disabled={!!busy} onClick={print}>
          {again}
        </Button>
      )}
      {dialog}
    </>
  )
}
