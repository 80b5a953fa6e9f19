/*
 * Edits what is written on the receipt: its model, the separator between products, the messages at
 * top and bottom, and four optional details. Values are read from and written to the shared form,
 * so a change here can be seen by the other sections before it is saved.
 */
import { isSwitchedOn } from '../../../common/settings/values'
import { SelectField, TextField } from '../../settings/form/fields'
import { useForm } from '../../settings/form/form'
import { Check } from '../../shell/kit/choices/Check'
import { Head } from '../../shell/kit/figures/Head'
import * as options from './options'
import { usualFooter } from './payload'
import { isSheet } from './rules'

/**
 * Setting names with their labels, in the order shown. The literal types keep each name usable as
 * a setting key.
 */
const parts = [
  ['printer_show_customer', 'Cliente/CPF'],
  ['printer_show_operator', 'Operador'],
  ['printer_show_tax', 'Tributos'],
  ['printer_show_sku', 'Código/SKU'],
] as const

/** What the customer reads. */
export function ContentSection() {
  // The checkboxes pass the raw value on, so an unset detail reaches `isSwitchedOn` as unset and
  // its default is decided there, by name. A press writes '1' or '0'. The usual footer is worked
  // out from the shop's own receipt message, so it follows that message as it stands in the form.
  const form = useForm()
  return (
    <section>
      <Head title="Conteúdo do comprovante" below="Edite o modelo sem mexer em código." />
      <div className="fields">
        {/* With the compact spacing of all papers, both models print the same. */}
        {!isSwitchedOn('printer_compact_mode', form.text('printer_compact_mode')) && (
          <SelectField
            name="printer_receipt_template"
            label="Modelo"
            options={options.templates(form.text('printer_receipt_template'))}
            usually="professional"
            hint={!isSheet(form.text('printer_width', '80')) && 'Cupons sem nota fiscal já saem no econômico.'}
          />
        )}
        <SelectField
          name="printer_item_separator"
          label="Separador dos produtos"
          options={options.separators}
          usually="dotted"
        />
        <TextField
          name="printer_receipt_header"
          label="Mensagem no topo"
          placeholder="Ex.: Trocas em até 7 dias com o cupom."
          rows={3}
        />
        <TextField
          name="printer_receipt_footer"
          label="Mensagem no rodapé"
          otherwise={usualFooter({ tenant_receipt_message: form.text('tenant_receipt_message') })}
          rows={3}
        />
      </div>
      <div className="receipt-parts">
        {parts.map(([name, label]) => (
          <Check
            key={name}
            name={name}
            checked={isSwitchedOn(name, form.raw(name))}
            onChange={on => form.set({ [name]: on ? '1' : '0' })}
          >
            {label}
          </Check>
        ))}
      </div>
    </section>
  )
}
