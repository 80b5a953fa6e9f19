import { useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../../../main/program/channels'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { Field } from '../../../../../ui/shell/kit/fields/Field'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../../ui/shell/kit/notices/Notice'
import { useAction } from '../../../../../ui/shell/request'

const fields = [
  ['name', 'Nome completo'],
  ['phone', 'WhatsApp'],
  ['document', 'CPF/CNPJ (opcional)'],
  ['email', 'E-mail (opcional)'],
] as const

export type NewCustomerTyped = Record<(typeof fields)[number][0], string>

/** Registers a customer without leaving the order. */
export function NewCustomer({
  typed,
  onTyped,
  onAdded,
  onClose,
}: {
  typed: NewCustomerTyped
  onTyped(typed: NewCustomerTyped): void
  onAdded(customer: ResultOf<'checkout:customer-save'>): void
  onClose(): void
}) {
  const save = useAction('checkout:customer-save', onAdded)
  // The name was written in the search already: a phone typed behind it would be a part of it.
  const [start] = useState(() => fields.findIndex(([field]) => !typed[field]))
  const first = useRef<HTMLInputElement>(null)
  const register = useRef<HTMLButtonElement>(null)
  useEffect(() => first.current?.focus(), [])
  return (
    <section className="repair-new-customer">
      <Head title="Novo cliente" />
      <div className="fields">
        {fields.map(([field, label], at) => (
          <Field key={field} label={label}>
            <input
              ref={at === start ? first : undefined}
              className="input"
              // There whoever saves the order without them is led.
              name={at ? undefined : 'newCustomer'}
              autoComplete="off"
              data-document={field === 'document' || undefined}
              value={typed[field]}
              onChange={event => onTyped({ ...typed, [field]: event.target.value })}
              // Behind the last one Enter would leave them for the order's own fields, and nobody would be registered.
              onKeyDown={event => {
                if (event.key !== 'Enter' || event.ctrlKey || fields[at + 1]) return
                event.preventDefault()
                register.current?.focus()
              }}
            />
          </Field>
        ))}
      </div>
      <Notice of={save} />
      <div className="more">
        <Button
          ref={register}
          busy={save.busy && 'Cadastrando…'}
          disabled={typed.name.trim().length < 2}
          onClick={() => save({ ...typed, createOnly: true })}
        >
          Cadastrar e selecionar
        </Button>
        <Button look="ghost" disabled={save.busy} onClick={onClose}>
          Voltar
        </Button>
      </div>
    </section>
  )
}
