import { useState } from 'react'
import { currency } from '../../../common/money'
import { digitsOf } from '../../../common/text'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { formatDate } from '../../shell/words/dates'
import type { Quote } from '../editor/draft'
import type { BegunText } from './use-begun-texts'

/** The proposal goes to a customer's WhatsApp, as a link to its PDF. What was typed stays until it has gone. */
export function SendDialog({
  quote,
  words,
  onClose,
  onDone,
}: {
  quote: Quote
  words: BegunText
  onClose(): void
  onDone(): void
}) {
  const [phone, setPhone] = useState(quote.customer_phone ?? '')
  const { text: message, write } = words
  const [refusal, refuse] = useState('')
  const send = useAction('quotes:whatsapp', ({ instruction }) => {
    words.done(message)
    notify(instruction, 'success', 8000)
    onDone()
  })
  const total = currency(quote.total)
  const model =
    `Olá, ${quote.customer_name || 'cliente'}! Preparamos seu orçamento ${quote.quote_number}, no valor de ${total}, ` +
    `válido até ${formatDate(quote.valid_until)}. Veja a proposta completa com a logo e os dados da empresa pelo link ` +
    'do PDF. Se quiser ajustar algum item ou aprovar, é só responder.'

  function submit() {
    const digits = digitsOf(phone)
    const known = digits.length >= 10
    refuse(known ? '' : 'Informe um WhatsApp válido com DDD.')
    if (known) send({ id: quote.id, phone: digits, message })
  }

  return (
    <Dialog
      title="Enviar orçamento no WhatsApp"
      wide
      busy={send.busy}
      initialFocus='[name="phone"]'
      closeOnBackdrop
      onClose={onClose}
      onSubmit={submit}
      actions={
        <DialogActions busy={send.busy && 'Publicando PDF...'} onCancel={onClose}>
          Gerar link e abrir WhatsApp
        </DialogActions>
      }
    >
      <p className="quiet">
        Digite qualquer número com DDD. O cliente recebe um link seguro para abrir e baixar o PDF.
      </p>
      <dl className="bill">
        <Line name={quote.quote_number} hint={quote.customer_name} strong>
          {total}
        </Line>
      </dl>
      <Field label="WhatsApp do destinatário" error={refusal}>
        <input
          className="input"
          name="phone"
          aria-required
          inputMode="tel"
          autoComplete="off"
          placeholder="Ex.: 11999999999"
          value={phone}
          onChange={event => setPhone(event.target.value)}
        />
      </Field>
      <Field
        label="Mensagem personalizada (opcional)"
        hint="Ao enviar, o link do PDF será incluído automaticamente, mesmo que você personalize a mensagem acima."
      >
        <textarea
          className="input"
          rows={3}
          placeholder="Olá! Segue a proposta que combinamos..."
          value={message}
          onChange={event => write(event.target.value)}
        />
      </Field>
      {!message.trim() && (
        <p className="two">
          <small className="quiet">MODELO DA MENSAGEM</small>
          {model}
        </p>
      )}
      <Notice of={send} />
    </Dialog>
  )
}
