import type { FormEvent } from 'react'
import { rendererApi } from '../../../shell/client'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { focusFirstField } from '../focus-first-field'
import { type AccountForm, Told } from './Told'

/** For a program that was built without the address of its cloud: nobody can sign in before it knows one. */
export function ServerAddressForm({ onKnown, ...form }: AccountForm & { onKnown(): Promise<void> }) {
  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    const apiUrl = String(new FormData(event.currentTarget).get('apiUrl') ?? '')
    form.attempt('Não foi possível consultar o QuorvoOnline Cloud.', async () => {
      await rendererApi.invoke('server:configure', { apiUrl })
      await onKnown()
    })
  }

  return (
    <form ref={focusFirstField} className="split" noValidate onSubmit={submit}>
      <section className="sign">
        <small>QUORVO PARA EMPRESAS</small>
        <h1>Sua loja começa aqui.</h1>
      </section>
      <section className="aside">
        <Head
          above="PRIMEIRO ACESSO"
          title="Endereço do servidor"
          below="Este programa ainda não conhece o QuorvoOnline Cloud da sua empresa."
        />
        <Field label="URL completa do servidor">
          <input className="input" name="apiUrl" type="url" inputMode="url" placeholder="https://" autoComplete="off" />
        </Field>
        <Told {...form} />
      </section>
      <NextStep type="submit" shortcut="Enter" busy={form.busy && 'Validando...'}>
        Conectar
      </NextStep>
    </form>
  )
}
