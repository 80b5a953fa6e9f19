import { useEffect, useState } from 'react'
import { type Fields, isSet, numberOf, textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'

/** When the company reminds people of what they owe, and itself of its bills. */
export function Reminders() {
  const [settings, set] = useState<Fields>({ daysBefore: 3, accountsEnabled: false, ownerPhone: '', pending: 0 })
  const { busy, run } = useRun()
  useEffect(() => {
    rendererApi.invoke('storefront:reminders:get').then(set, () => {})
  }, [])
  const edit = (change: Fields) => set(before => ({ ...before, ...change }))
  const save = () =>
    run('reminders', async () => {
      const answer = await rendererApi.invoke('storefront:reminders:save', settings)
      // What was typed meanwhile stays, and is sent the next time.
      set(before => (before === settings ? answer : { ...before, pending: answer.pending }))
      notify('Preferências de lembretes salvas.')
    })
  return (
    <div className="fields">
      <Head
        title="Lembretes de vencimento e pagamentos"
        below="Fiados e carnês respeitam a opção de lembrete de cada cadastro. Pagamentos geram confirmação; mensagens pendentes tentam novamente quando houver conexão."
      >
        <Button busy={!!busy} onClick={save}>
          Salvar lembretes
        </Button>
      </Head>
      <Field label="Avisar até" hint="dias antes do vencimento, no dia e durante o atraso.">
        <NumberInput
          ariaLabel="Dias antes do vencimento"
          value={numberOf(settings.daysBefore)}
          decimals={0}
          max={30}
          onValueChange={daysBefore => edit({ daysBefore })}
        />
      </Field>
      <Field label="WhatsApp do responsável pelas contas a pagar">
        <input
          className="input"
          type="tel"
          placeholder="DDD + número"
          value={textOf(settings.ownerPhone)}
          onChange={event => edit({ ownerPhone: event.target.value })}
        />
      </Field>
      <Check long checked={isSet(settings.accountsEnabled)} onChange={accountsEnabled => edit({ accountsEnabled })}>
        Incluir contas a receber e contas a pagar do Financeiro
      </Check>
      <p className="remark wide">
        Contas a receber exigem cliente vinculado com telefone. O Host precisa estar aberto para preparar lembretes; o
        Cloud continua os envios já recebidos. {numberOf(settings.pending)} mensagem(ns) na fila local.
      </p>
    </div>
  )
}
