import { useEffect, useState } from 'react'
import { type Fields, textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Switch } from '../../shell/kit/choices/Switch'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { Reminders } from './Reminders'
import { messagesOf } from './status'

export const companyWhatsappTemplateTitles = [
  ['order_owner', 'Novo pedido — aviso para a loja'],
  ['account_received', 'Recebimento de conta financeira'],
  ['account_reminder', 'Conta a receber — lembrete ao cliente'],
  ['account_payable', 'Conta a pagar — aviso ao responsável'],
  ['booklet_upcoming', 'Parcela do carnê a vencer'],
  ['order_created', 'Novo pedido do catálogo'],
  ['order_status', 'Atualização do pedido'],
  ['catalog_shared', 'Compartilhamento do catálogo'],
  ['customer_welcome', 'Boas-vindas ao cliente'],
  ['quote_created', 'Orçamento enviado'],
  ['credit_created', 'Novo fiado'],
  ['debt_reminder', 'Lembrete do fiado'],
  ['payment_partial', 'Pagamento parcial do fiado'],
  ['payment_paid', 'Fiado totalmente pago'],
  ['booklet_created', 'Novo carnê criado'],
  ['booklet_due', 'Parcela do carnê vence hoje'],
  ['booklet_overdue', 'Parcela do carnê vencida'],
  ['booklet_partial', 'Parcela do carnê paga'],
  ['booklet_paid', 'Carnê totalmente quitado'],
] as const

export const messageTemplateEmojis = [...'🧾🛒📦📋📒🔔', '⚠️', ...'✅🎉💰📅💳📌🔗💠🚚🤝🙏😊👋']

/** The company's own words for what its WhatsApp sends by itself. */
export function MessageTemplates() {
  const [{ templates, defaults, enabled, placeholders }, set] = useState(() => messagesOf({}))
  const { busy, run, failure } = useRun()
  useEffect(() => {
    run('read', async () => set(messagesOf(await rendererApi.invoke('whatsapp:templates:get'))))
  }, [run])

  const write = (key: string, body: string) =>
    set(before => ({ ...before, templates: { ...before.templates, [key]: body } }))
  const save = () =>
    run(
      'save',
      async () => {
        const answer = await rendererApi.invoke('whatsapp:templates:save', { templates, enabled })
        // What was typed meanwhile stays, and is sent the next time.
        const saved = messagesOf(answer)
        set(before => ({
          ...before,
          templates: answer.templates && before.templates === templates ? saved.templates : before.templates,
          enabled: answer.enabled && before.enabled === enabled ? saved.enabled : before.enabled,
        }))
        notify('Modelos do WhatsApp salvos e sincronizados para esta empresa.')
      },
      'Não foi possível salvar os modelos.',
    )
  return (
    <section className="store-words">
      <Head
        above="MENSAGENS DA PRÓPRIA EMPRESA"
        title="Modelos configuráveis do WhatsApp"
        below="Personalize catálogo, pedidos, orçamentos, fiados, carnês e pagamentos. Cada modelo fica salvo somente para esta empresa, aceita emojis"
      >
        <Button busy={busy === 'save' && 'Salvando...'} onClick={save}>
          Salvar modelos
        </Button>
      </Head>
      <Notice type="error">{failure.message}</Notice>
      <Reminders />
      <p className="remark">
        <b>Campos disponíveis</b> {placeholders.map(name => `{{${name}}}`).join(' • ')}
      </p>
      {companyWhatsappTemplateTitles.map(([key, title]) => (
        <Template
          key={key}
          title={title}
          body={bodyOf(templates, key)}
          on={enabled[key] !== false}
          onBody={body => write(key, body)}
          onSwitch={on => set(before => ({ ...before, enabled: { ...before.enabled, [key]: on } }))}
          onRestore={() => write(key, bodyOf(defaults, key))}
        />
      ))}
    </section>
  )
}

/** Untrimmed: the space that was just typed is one. */
const bodyOf = (bodies: Fields, key: string): string => (textOf(bodies[key]) ? String(bodies[key]) : '')

function Template({
  title,
  body,
  on,
  onBody,
  onSwitch,
  onRestore,
}: {
  title: string
  body: string
  on: boolean
  onBody(body: string): void
  onSwitch(on: boolean): void
  onRestore(): void
}) {
  return (
    <details>
      <summary>
        <b>{title}</b>
        <span className="quiet">{on ? 'Ativa' : 'Desativada'}</span>
      </summary>
      <div className="tools">
        <Switch checked={on} onChange={onSwitch}>
          {on ? 'Ativa' : 'Desativada'}
        </Switch>
        <Button look="ghost" onClick={onRestore}>
          Restaurar padrão
        </Button>
      </div>
      <Field label={title} full>
        <textarea className="input" rows={8} value={body} onChange={event => onBody(event.target.value)} />
      </Field>
      <fieldset className="store-emojis" aria-label={`Emojis para ${title}`}>
        {messageTemplateEmojis.map(emoji => (
          <Button key={emoji} look="ghost" title={`Adicionar ${emoji}`} onClick={() => onBody(body + emoji)}>
            {emoji}
          </Button>
        ))}
      </fieldset>
    </details>
  )
}
