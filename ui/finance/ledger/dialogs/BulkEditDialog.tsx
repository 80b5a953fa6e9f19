/*
 * Lets the user pick one field and one new value for all the selected entries. The picked field
 * decides which input NewValue shows; whichever it is, it submits under the name 'value', and
 * answerOf turns that into a change of a single key. ChangeDialog adds the ids and the PIN and
 * sends it.
 */
import { useState } from 'react'
import type { EntryChanges } from '../../../../common/finance/changes'
import type { EntryType } from '../../../../common/finance/ledger'
import { MoneyField } from '../../../cash/form/MoneyField'
import { people } from '../../../cash/form/people-lookup'
import { Options } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { type LookupRecord, RecordLookupField } from '../../../shell/kit/fields/RecordLookupField'
import { MarkedLines } from '../chosen/MarkedLines'
import { ChangeDialog, type ChangeProps } from './ChangeDialog'

/**
 * Also covers the two links to a party, which the common choices leave out.
 */
type EditedField = keyof EntryChanges

const choices: readonly [EditedField, string][] = [
  ['due_date', 'Vencimento'],
  ['category', 'Categoria'],
  ['description', 'Descrição'],
  ['amount', 'Valor total de cada conta'],
  ['document_number', 'Documento'],
  ['installment', 'Identificação da parcela'],
  ['payment_method', 'Forma de pagamento'],
  ['bank_account', 'Conta / banco'],
  ['note', 'Observação'],
]
/**
 * Joined to the choices by type, so a payable bill can be given a supplier but not a customer, and
 * a receivable one the other way round.
 */
const linkOf: Record<EntryType, readonly [EditedField, string]> = {
  payable: ['supplier_id', 'Fornecedor vinculado'],
  receivable: ['customer_id', 'Cliente vinculado'],
}

/** One field of all the selected entries gets the same value. */
export function BulkEditDialog({ type, ...props }: ChangeProps & { type: EntryType }) {
  // State rather than a form value, since both the input shown and the key of the change depend on
  // it.
  const [field, choose] = useState<EditedField>('due_date')
  return (
    <ChangeDialog
      {...props}
      title="Editar contas selecionadas"
      action="edit"
      submit="Salvar alterações"
      answerOf={values => {
        const value = String(values.get('value') ?? '').trim()
        // Form values are text, but amounts and party ids are sent as numbers: '7' for a supplier
        // becomes { supplier_id: 7 }, while a document number '7' stays text.
        const isFigure = field === 'amount' || field === linkOf[type][0]
        return { changes: { [field]: isFigure ? Number(value) : value } }
      }}
    >
      <MarkedLines of={props.entries} most={8} />
      <div className="fields">
        <Field label="O que alterar">
          <select className="input" value={field} onChange={event => choose(event.target.value as EditedField)}>
            <Options of={[...choices, linkOf[type]]} />
          </select>
        </Field>
        <Field label="Novo valor">
          <NewValue key={field} of={field} />
        </Field>
      </div>
    </ChangeDialog>
  )
}

/**
 * Mounted anew for each field through its key, so a date typed before isn't left behind as a
 * description, nor a customer as something else.
 */
function NewValue({ of: field }: { of: EditedField }) {
  const [party, link] = useState<LookupRecord | null>(null)
  if (field === 'customer_id' || field === 'supplier_id')
    return (
      <RecordLookupField
        of={people[field === 'customer_id' ? 'customer' : 'supplier']}
        name="value"
        label="Novo valor"
        required
        value={party}
        onChange={link}
      />
    )
  if (field === 'amount')
    return <MoneyField name="value" ariaLabel="Novo valor" missing="Informe um valor maior que zero." />
  // Covers the remaining fields; only the due date needs an input of another type.
  return (
    <input
      className="input"
      name="value"
      type={field === 'due_date' ? 'date' : 'text'}
      required
      maxLength={2000}
      autoComplete="off"
    />
  )
}
