/*
 * Lays out the fields for a customer's identity and contacts, tied to the record of the
 * surrounding dialog by their names. The record itself is read for one purpose: its id and
 * document go to useSameDocument, whose answer appears as a caution under the document field.
 */
import { numberOf, textOf } from '../../../common/fields'
import { SelectField, TextField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { useSameDocument } from './use-same-document'

/** Who it is and how one reaches them. */
export function ContactPart() {
  // Taken from the dialog's context, so this part works only inside a record dialog and follows
  // the document as it is edited.
  const { record } = useRecord()
  // The customer's own id goes along with the document. Whatever comes back is only shown as a
  // hint: nothing in this part blocks a save because of it, and an empty answer shows no caution.
  const alreadyKnown = useSameDocument(numberOf(record.id), textOf(record.document))
  return (
    <>
      <div className="fields">
        <TextField name="name" label="Nome completo / Razão social" full />
        <TextField name="whatsapp" label="WhatsApp" inputMode="tel" placeholder="(11) 99999-9999" />
        <TextField
          name="document"
          label="CPF/CNPJ"
          data-document
          hint={alreadyKnown && <span className="caution">{alreadyKnown}</span>}
        />
        <TextField name="email" label="E-mail" inputMode="email" />
        <TextField name="birth_date" label="Data de nascimento" type="date" />
        <SelectField
          name="taxpayer_indicator"
          label="Situação no ICMS"
          full
          usual="9"
          options={[
            ['9', 'Não contribuinte / consumidor final'],
            ['1', 'Contribuinte do ICMS'],
            ['2', 'Contribuinte isento de IE'],
          ]}
        />
        <TextField
          name="state_registration"
          label="Inscrição estadual"
          hint="Obrigatória quando marcado como contribuinte"
        />
        <TextField name="phone_alt" label="Telefone alternativo" inputMode="tel" />
        <TextField
          name="external_code"
          label="Código externo"
          hint="Usado para atualizar sem duplicar na próxima importação"
        />
      </div>
      <p className="remark">
        Depois de salvar, o botão do WhatsApp fica disponível na lista e no histórico de compras do cliente.
      </p>
    </>
  )
}
