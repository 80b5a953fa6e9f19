import { type ReactNode, useMemo } from 'react'
import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Switch } from '../../shell/kit/choices/Switch'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Loading } from '../../shell/kit/lists/Loading'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import { useSavedForm } from '../panels/forms/use-commerce-form'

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

type Words = { body: string; on: boolean }

const wordsOf = ({ templates, enabled }: Fields): Fields =>
  Object.fromEntries(
    Object.entries(recordOf(templates)).map(([key, body]) => [key, { body, on: recordOf(enabled)[key] !== false }]),
  )
const each = (edits: Fields, part: keyof Words) =>
  Object.fromEntries(Object.entries(edits).map(([key, words]) => [key, (words as Words)[part]]))

/** Only what was edited is sent: somebody else may be writing the others. */
export function useCompanyWords() {
  const read = useRequest('whatsapp:templates:get')
  const { busy, run, failure } = useRun()
  const data = useMemo(() => read.data && wordsOf(read.data), [read.data])
  const form = useSavedForm(
    'words',
    { ...read, data },
    { busy: busy !== '', error: failure.message },
    (_, edits) =>
      run(
        'save',
        async () => {
          const sent = { templates: each(edits, 'body'), enabled: each(edits, 'on') }
          return wordsOf(await rendererApi.invoke('whatsapp:templates:save', sent))
        },
        'Não foi possível salvar os modelos.',
      ),
    'Modelos do WhatsApp salvos e sincronizados para esta empresa.',
  )
  return { ...form, defaults: recordOf(read.data?.defaults), placeholders: read.data?.placeholders ?? [] }
}

/** The company's own words for what its WhatsApp sends by itself. */
export function MessageTemplates({
  form,
  children,
}: {
  form: ReturnType<typeof useCompanyWords>
  children: ReactNode
}) {
  const { record, edit } = form.fields
  return (
    <section className="store-words">
      <Head
        above="MENSAGENS DA PRÓPRIA EMPRESA"
        title="Modelos configuráveis do WhatsApp"
        below="Personalize catálogo, pedidos, orçamentos, fiados, carnês e pagamentos. Cada modelo fica salvo somente para esta empresa, aceita emojis"
      >
        <Button busy={form.saving && 'Salvando...'} disabled={!form.isRead} onClick={form.save}>
          Salvar modelos
        </Button>
      </Head>
      {form.isRead && <Notice type="error">{form.alert}</Notice>}
      {children}
      {form.isRead ? (
        <>
          <p className="remark">
            <b>Campos disponíveis</b> {form.placeholders.map(name => `{{${name}}}`).join(' • ')}
          </p>
          {companyWhatsappTemplateTitles.map(([key, title]) => {
            const words = { body: '', on: true, ...recordOf(record[key]) }
            return (
              <Template
                key={key}
                title={title}
                {...words}
                onBody={body => edit({ [key]: { ...words, body } })}
                onSwitch={on => edit({ [key]: { ...words, on } })}
                onRestore={() => edit({ [key]: { ...words, body: textOf(form.defaults[key]) } })}
              />
            )
          })}
        </>
      ) : form.reading ? (
        <Loading />
      ) : (
        <RequestFailed error={form.alert} onRetry={form.reload} />
      )}
    </section>
  )
}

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
        <textarea
          className="input"
          rows={8}
          maxLength={2800}
          value={body}
          onChange={event => onBody(event.target.value)}
        />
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
