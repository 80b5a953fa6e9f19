/*
 * Draws the invoice's own data as controlled inputs. Values come from `head` and every edit goes
 * back through `set` as a change of one field, so no state is held here. The plain fields share
 * one input builder, while the access key has an input of its own because its text passes through
 * typedAccessKey first.
 */
import type { ComponentProps } from 'react'
import { accessKeyLength, typedAccessKey } from '../../../common/fiscal/access-key'
import { Field } from '../../shell/kit/fields/Field'
import type { PurchaseHead } from './use-purchase'

type Texts = 'invoiceNumber' | 'invoiceSeries' | 'issueDate' | 'entryDate' | 'paymentTerms'

/** What stands at the head of the paper. */
export function InvoiceFields({ head, set }: { head: PurchaseHead; set(change: Partial<PurchaseHead>): void }) {
  // `more` is spread last so that a field can add to or replace the common attributes, as the
  // dates do with their type. The name is also what PurchaseEntryForm looks for when it moves the
  // focus.
  const input = (name: Texts, more?: ComponentProps<'input'>) => (
    <input
      className="input"
      name={name}
      autoComplete="off"
      maxLength={200}
      value={head[name]}
      onChange={event => set({ [name]: event.target.value })}
      {...more}
    />
  )
  // The counter shows only for a key that has been begun and is still short; an empty or a full
  // one shows none.
  const { length } = head.accessKey
  return (
    <section className="fields purchase-head" aria-label="Dados da nota">
      <Field label="Número da nota">{input('invoiceNumber')}</Field>
      <Field label="Série">{input('invoiceSeries')}</Field>
      <Field label="Data de emissão">{input('issueDate', { type: 'date' })}</Field>
      <Field label="Data de entrada">{input('entryDate', { type: 'date', required: true })}</Field>
      <Field label="Chave de acesso" full>
        <span className="input">
          <input
            data-codes
            autoComplete="off"
            value={head.accessKey}
            onChange={event => set({ accessKey: typedAccessKey(event.target.value) })}
          />
          {length > 0 && length < accessKeyLength && (
            <small className="waits">
              {length}/{accessKeyLength}
            </small>
          )}
        </span>
      </Field>
      <Field label="Condição de pagamento" full>
        {input('paymentTerms')}
      </Field>
    </section>
  )
}
