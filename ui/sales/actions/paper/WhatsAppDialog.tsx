/*
 * Asks for a phone number and sends the receipt of a sale to it. The field starts with the
 * customer's number from the sale, and submitting hands its digits to sendReceiptTo. A failure is
 * shown at the field, while a success closes the dialog.
 */
import { MessageCircle } from 'lucide-react'
import type { Fields } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { SecureNote } from '../../../shell/kit/dialogs/SecureNote'
import { Field } from '../../../shell/kit/fields/Field'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'
import { saleNumberOf } from '../../list/row'
import { carriesNote, sendReceiptTo } from './receipt'

/** To which number the receipt goes. */
export function WhatsAppDialog({ sale, onClose }: { sale: Fields; onClose(): void }) {
  const { busy, run, failure } = useRun()

  const send = (values: FormData) =>
    run('send', async () => {
      // Only the digits go on, so a number typed as (11) 99999-9999 is sent as 11999999999.
      const news = await sendReceiptTo(digitsOf(values.get('phone')), sale)
      // This stands after the await on purpose: if sending throws, the dialog stays open with the
      // typed number still in it.
      onClose()
      // The news, where there is any, already holds the arguments for notify in their order.
      if (news) notify(...news)
    })
  return (
    <Dialog
      title={`${carriesNote(sale) ? 'Enviar cupom fiscal' : 'Enviar comprovante'} no WhatsApp`}
      wide
      topLayer
      busy={!!busy}
      onClose={onClose}
      onSubmit={send}
      actions={
        <DialogActions busy={busy && 'Preparando…'} onCancel={onClose}>
          Gerar PDF e abrir WhatsApp
        </DialogActions>
      }
    >
      <SecureNote icon={MessageCircle} title={`Compartilhar venda ${saleNumberOf(sale)}`}>
        Digite o WhatsApp com DDD. O sistema gera um PDF profissional, copia o arquivo e abre a conversa pronta.
      </SecureNote>
      <Field label="WhatsApp do cliente" error={failure.message}>
        <input
          className="input"
          name="phone"
          type="tel"
          inputMode="tel"
          autoComplete="off"
          maxLength={20}
          required
          autoFocus
          placeholder="11999999999"
          defaultValue={digitsOf(sale.customer_phone)}
        />
      </Field>
    </Dialog>
  )
}
