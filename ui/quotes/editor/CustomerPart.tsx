import type { KeyboardEvent } from 'react'
import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { Field } from '../../shell/kit/fields/Field'
import { meantBy } from '../../shell/kit/fields/meant'
import { Initials } from '../../shell/kit/figures/Initials'
import { Tag } from '../../shell/kit/figures/Tag'
import { formatPhone } from '../../shell/words/formats'
import type { QuoteDraft } from '../../shell/words/sale/quotes'
import { Finder } from './Finder'
import type { Edit } from './use-editing'

const mostFound = 12

const findCustomers = async (search: string) =>
  (await rendererApi.invoke('customers:picker-search', { search, page: 1, pageSize: mostFound })).rows

/** Whom the proposal is for: somebody known, or whatever was typed. `onDone` goes on to what is offered. */
export function CustomerPart({ draft, edit, onDone }: { draft: QuoteDraft; edit(change: Edit): void; onDone(): void }) {
  type Name = 'customerName' | 'customerDocument' | 'customerPhone' | 'customerEmail'
  const text = (name: Name, more: object = {}) => (
    <input
      className="input"
      name={name}
      autoComplete="off"
      value={draft[name]}
      onChange={event => edit({ [name]: event.target.value })}
      {...more}
    />
  )

  /** Enter goes on: from field to field, and after the last one to the products. */
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.key !== 'Enter' || event.ctrlKey) return
    event.preventDefault()
    const fields = [...event.currentTarget.querySelectorAll<HTMLInputElement>('input[name]')]
    const next = fields[fields.indexOf(event.target as HTMLInputElement) + 1]
    if (next) next.focus()
    else onDone()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside.
    <div className="fields" onKeyDown={onKeyDown}>
      <div className="field wide">
        Buscar cliente cadastrado
        <Finder
          label="Buscar cliente cadastrado"
          placeholder="Digite nome, CPF/CNPJ ou WhatsApp..."
          autoFocus={!draft.id}
          listsAll
          search={findCustomers}
          rowKey={customer => customer.id}
          meant={meantBy}
          head={count => (
            <small className="quiet">
              {count === 1 ? '1 cliente encontrado' : `${count} clientes encontrados`} • Selecione o cliente correto
            </small>
          )}
          nothing="Nenhum cliente encontrado. Preencha manualmente."
          onPick={(customer, typing) => {
            edit({
              customerId: customer.id,
              customerName: textOf(customer.name),
              customerDocument: textOf(customer.document),
              customerPhone: textOf(customer.whatsapp) || textOf(customer.phone),
              customerEmail: textOf(customer.email),
            })
            if (!typing) onDone()
            return textOf(customer.name)
          }}
          onNothing={name => {
            if (!name && draft.customerName) return onDone()
            // Somebody else's number and address go with them.
            const nobody = draft.customerId ? { customerDocument: '', customerPhone: '', customerEmail: '' } : {}
            if (name) edit({ ...nobody, customerId: '', customerName: name })
            document.querySelector<HTMLInputElement>('.quote-editor [name="customerName"]')?.focus()
          }}
        >
          {customer => {
            const phone = textOf(customer.whatsapp) || textOf(customer.phone)
            const known = [documentText(customer.document), phone && formatPhone(phone), textOf(customer.email)]
            return (
              <>
                <Initials of={customer.name || '?'} />
                <span className="two">
                  {customer.name}
                  <small>{known.filter(Boolean).join(' • ') || 'Sem documento ou contato cadastrado'}</small>
                </span>
                {customer.id === draft.customerId && <Tag>Selecionado</Tag>}
              </>
            )
          }}
        </Finder>
      </div>
      <Field label="Nome / empresa">{text('customerName', { required: true })}</Field>
      <Field label="CPF / CNPJ">
        {text('customerDocument', { 'data-document': true, placeholder: 'Documento do cliente' })}
      </Field>
      <Field label="WhatsApp">{text('customerPhone', { placeholder: 'DDD + número', inputMode: 'tel' })}</Field>
      <Field label="E-mail">{text('customerEmail', { type: 'email' })}</Field>
    </div>
  )
}
