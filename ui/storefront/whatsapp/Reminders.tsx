import { isSet, numberOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { useShell } from '../../shell/layout/shell'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import { typedText } from '../../shell/words/typed-text'
import { type CommerceForm, useSavedForm } from '../panels/forms/use-commerce-form'

export function useReminders() {
  const { busy, run, failure } = useRun()
  return useSavedForm(
    'reminders',
    useRequest('storefront:reminders:get'),
    { busy: busy !== '', error: failure.message },
    settings => run('reminders', () => rendererApi.invoke('storefront:reminders:save', settings)),
    'Preferências de lembretes salvas.',
  )
}

/** When the company reminds people of what they owe, and itself of its bills. */
export function Reminders({ form }: { form: CommerceForm }) {
  const { record: settings, edit } = form.fields
  const { managedTerminal } = useShell('managedTerminal')
  return (
    <fieldset className="fields" disabled={managedTerminal}>
      <Head
        title="Lembretes de vencimento e pagamentos"
        below={
          managedTerminal
            ? 'Os lembretes desta empresa são configurados no computador Host.'
            : 'Fiados e carnês respeitam a opção de lembrete de cada cadastro. Pagamentos geram confirmação; mensagens pendentes tentam novamente quando houver conexão.'
        }
      >
        <Button busy={form.saving} disabled={!form.isRead} onClick={form.save}>
          Salvar lembretes
        </Button>
      </Head>
      <Field label="Avisar até" hint="dias antes do vencimento, no dia e durante o atraso." full>
        <NumberInput
          ariaLabel="Dias antes do vencimento"
          value={numberOf(settings.daysBefore ?? 3)}
          decimals={0}
          max={30}
          onValueChange={daysBefore => edit({ daysBefore })}
        />
      </Field>
      <Check long checked={isSet(settings.accountsEnabled)} onChange={accountsEnabled => edit({ accountsEnabled })}>
        Incluir contas a receber e contas a pagar do Financeiro
      </Check>
      <Field label="WhatsApp do responsável pelas contas a pagar" full>
        <input
          className="input"
          type="tel"
          placeholder="DDD + número"
          value={typedText(settings.ownerPhone)}
          onChange={event => edit({ ownerPhone: event.target.value })}
        />
      </Field>
      <p className="remark wide">
        Contas a receber exigem cliente vinculado com telefone. O Host precisa estar aberto para preparar lembretes; o
        Cloud continua os envios já recebidos. {numberOf(settings.pending)} mensagem(ns) na fila local.
      </p>
    </fieldset>
  )
}
