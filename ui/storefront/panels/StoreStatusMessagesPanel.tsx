/*
 * Edits the message a customer gets at each step of an order, one step at a time. The form record
 * holds all steps in `rows`; a choice field picks one, and `Within` directs the switch, the emoji
 * buttons and the text at that row. Other forms and further content come from the caller and are
 * passed on to the form panel.
 */
import { type ReactNode, useState } from 'react'
import { listOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { TextAreaField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { CommerceFormPanel } from './forms/CommerceFormPanel'
import { FlagField } from './forms/fields'
import { type CommerceForm, useCommerceForm } from './forms/use-commerce-form'
import { Within } from './forms/Within'

/**
 * Each emoji is also the React key of its button, so none may appear twice.
 */
const emojis = ['🛒', '✅', '💳', '📦', '🛵', '🏠', '🎉', '💰', '📍', '💬']

/** What the store writes to a customer at each step of the order. */
export function StoreStatusMessagesPanel({ also, children }: { also: readonly CommerceForm[]; children: ReactNode }) {
  const form = useCommerceForm('messages', 'Mensagens de status salvas.')
  return (
    <CommerceFormPanel
      form={form}
      above="ACOMPANHAMENTO PELO WHATSAPP"
      title="Uma mensagem para cada etapa"
      below="Personalize os textos e emojis da sua empresa. O envio respeita a conexão do WhatsApp e a autorização do cliente."
      saveLabel="Salvar mensagens de status"
      also={also}
      after={children}
    >
      <Steps />
    </CommerceFormPanel>
  )
}

function Steps() {
  const { record } = useRecord()
  // Holds the key of a step rather than its position, so the choice follows the step if the rows
  // come in another order.
  const [chosen, choose] = useState('created')
  const steps = listOf(record.rows)
  // `findIndex` gives -1 when no row has the chosen key, for instance when there is no `created`
  // step. `Math.max` turns that into 0, the first row.
  const at = Math.max(
    0,
    steps.findIndex(({ key }) => key === chosen),
  )
  const variables = Array.isArray(record.variables) ? record.variables : []
  // Position 0 exists only in a list that isn't empty, so this check has to come before
  // `steps[at]!` is read. It stands after the hooks, which must run on every render.
  if (!steps.length) return null
  return (
    <>
      <div className="fields">
        <ChoiceField
          label="Etapa do pedido"
          value={textOf(steps[at]!.key)}
          choices={steps.map(({ key, label }) => [textOf(key), textOf(label)])}
          onChange={choose}
        />
      </div>
      <Within field="rows" at={at}>
        <FlagField name="enabled" title="Enviar nesta etapa" />
        <Message />
      </Within>
      <p className="remark">Dados automáticos: {variables.map(variable => `{{${textOf(variable)}}}`).join(' • ')}</p>
    </>
  )
}

/**
 * The emoji goes to the end of the text, wherever the cursor stands. Passing `edit` a function
 * builds on the message it is handed instead of the one last rendered, and a missing body counts
 * as empty.
 */
function Message() {
  const { edit } = useRecord()
  return (
    <>
      <div className="store-emojis">
        {emojis.map(emoji => (
          <Button
            key={emoji}
            look="ghost"
            aria-label={`Adicionar ${emoji}`}
            onClick={() => edit(message => ({ ...message, body: `${message.body ?? ''}${emoji}` }))}
          >
            {emoji}
          </Button>
        ))}
      </div>
      <TextAreaField name="body" label="Mensagem" rows={12} maxLength={4000} />
    </>
  )
}
