import { isSet } from '../../../../common/fields'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { Postcode526 } from '../../../../ui/shell/kit/fields/Postcode526'
import { SwitchField, TextAreaField, TextField } from '../../../../ui/shell/kit/record/fields'
import { isChanged, useRecord } from '../../../../ui/shell/kit/record/record'
import { whatsappConsentCategories, withCategory, withConsent } from './tutor-form'

/** Who brings the animal, where they live, and what they agreed to hear. */
export function TutorFields() {
  const { record, loaded, edit } = useRecord()
  const consents = isSet(record.whatsappConsent)
  const chosen = record.whatsappCategories as string[]
  return (
    <div className="fields petshop-form">
      <TextField name="name" label="Nome completo" full maxLength={180} />
      <TextField name="document" label="CPF/CNPJ" data-document maxLength={24} />
      <TextField name="phone" label="Telefone" inputMode="tel" />
      <TextField name="whatsapp" label="WhatsApp" inputMode="tel" />
      <TextField name="email" label="E-mail" inputMode="email" maxLength={180} />
      <Postcode526 value={record} onChange={edit} changed={isChanged(record.zip_code, loaded.zip_code)} />
      <TextField name="address" label="Endereço" full maxLength={220} />
      <TextField name="number" label="Número" maxLength={30} />
      <TextField name="neighborhood" label="Bairro" maxLength={100} />
      <TextField name="city" label="Cidade" maxLength={100} />
      <TextField name="state" label="UF" maxLength={2} clean={typed => typed.toUpperCase()} />
      <div className="petshop-whole">
        <SwitchField
          name="whatsappConsent"
          title="Consentimento para WhatsApp"
          text="Registre somente quando o tutor autorizar. O envio também é validado no servidor."
          on={consents}
          onValue={on => edit(record => withConsent(record, on))}
        />
        {consents && (
          <div className="petshop-consents">
            {whatsappConsentCategories.map(([code, label]) => (
              <Check
                key={code}
                checked={chosen.includes(code)}
                onChange={on => edit(record => withCategory(record, code, on))}
              >
                {label}
              </Check>
            ))}
          </div>
        )}
      </div>
      <TextAreaField name="notes" label="Observações" rows={3} />
    </div>
  )
}
