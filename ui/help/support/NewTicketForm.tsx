/*
 * Draws the form for a new ticket and the button that sends it. It keeps no text of its own:
 * values come in through ticket, and a change goes out through edit as just the member that
 * changed. The button stands outside the form and is tied to it by the id new-ticket, so pressing
 * it runs the browser's own checks of the fields before onSubmit calls onSend.
 */
import { type Ref, useEffect, useRef } from 'react'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { Field } from '../../shell/kit/fields/Field'
import { leadToNextField } from '../../shell/kit/fields/next-field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { categories, type NewTicket, priorities } from './words'

/** What is wrong, in the words of whoever stands before it. */
export function NewTicketForm({
  ticket,
  edit,
  saving,
  error,
  corner,
  onSend,
}: {
  /**
   * Held by the caller, so that the text outlives this form when another ticket is looked at.
   */
  ticket: NewTicket
  /**
   * Takes just the members that change; the caller must lay them over the rest.
   */
  edit(change: Partial<NewTicket>): void
  /**
   * While true, both text fields are read-only but can still be focused, which a disabled field
   * would not allow.
   */
  saving: boolean
  error: string
  corner: Ref<HTMLButtonElement>
  onSend(): void
}) {
  const subject = useRef<HTMLInputElement>(null)
  // Runs on mount alone, so the cursor goes to the subject when the form appears and not at a
  // later render. preventScroll keeps the page from jumping to it.
  useEffect(() => subject.current?.focus({ preventScroll: true }), [])
  return (
    <>
      <form
        className="aside"
        id="new-ticket"
        aria-label="Novo chamado"
        onKeyDown={leadToNextField}
        onSubmit={event => {
          // Without this the browser would send the form itself and load the page anew.
          event.preventDefault()
          onSend()
        }}
      >
        <Head
          above="SUPORTE INTEGRADO"
          title="Abra um chamado sem sair do PDV"
          below="Erros do sistema, fiscal, sincronização, pagamentos, impressão, estoque e Frente de Caixa ficam registrados por protocolo."
        />
        <Field label="Assunto">
          <input
            className="input"
            ref={subject}
            autoComplete="off"
            required
            minLength={4}
            maxLength={180}
            placeholder="Ex.: Não consigo emitir NFC-e"
            // What is typed after the press would be lost with what was sent.
            readOnly={saving}
            value={ticket.subject}
            onChange={event => edit({ subject: event.target.value })}
          />
        </Field>
        <div className="ticket-kind">
          <ChoiceField
            label="Categoria"
            value={ticket.category}
            choices={categories}
            onChange={category => edit({ category })}
          />
          <ChoiceField
            label="Prioridade"
            value={ticket.priority}
            choices={priorities}
            onChange={priority => edit({ priority })}
          />
        </div>
        <Field label="Explique o que aconteceu">
          <textarea
            className="input"
            rows={6}
            required
            minLength={10}
            placeholder="Informe a tela, o botão usado e a mensagem apresentada."
            readOnly={saving}
            value={ticket.message}
            onChange={event => edit({ message: event.target.value })}
          />
        </Field>
        <Notice type="error">{error}</Notice>
        <p className="remark">
          <b>Funciona mesmo sem internet</b> O chamado fica salvo neste computador e é enviado quando você sincronizar.
        </p>
      </form>
      <NextStep ref={corner} type="submit" form="new-ticket" shortcut="Ctrl+Enter" busy={saving && 'Salvando...'}>
        Abrir chamado
      </NextStep>
    </>
  )
}
