/*
 * Lays out the address fields of the customer in the surrounding record dialog. Plain fields are
 * tied to the record by name alone, while city, state and IBGE code also hand their new value to
 * edit. The postcode comes first, because what it finds is merged into the same record.
 */
import { brazilianStates } from '../../../common/fiscal/states'
import { digitsOf } from '../../../common/text'
import { SelectField, TextField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { withPlace } from './customer'
import { PostcodeForm526 } from './PostcodeForm526'

/**
 * The empty first choice stands for no state; after it, each code is both the value and the label.
 */
const states = [['', 'Selecione'], ...brazilianStates.map(([code]) => [code, code] as const)] as const

/** Where it is, as a fiscal document asks for it. */
export function AddressPart() {
  // City and state are changed through withPlace, working on the record as it is at that moment.
  // The IBGE code is cut to seven characters after digitsOf, and typing it resets _coded, just as
  // a postcode does.
  const { edit } = useRecord()
  return (
    <>
      <div className="fields">
        <PostcodeForm526 />
        <TextField name="address" label="Endereço" full />
        {/* Behind a postcode the number is typed next, and then the complement: the street stands there already. */}
        <TextField name="number" label="Número" />
        <TextField name="complement" label="Complemento" />
        <TextField name="neighborhood" label="Bairro" />
        <TextField name="city" label="Cidade" onValue={city => edit(record => withPlace(record, { city }))} />
        <SelectField
          name="state"
          label="UF do cliente"
          hint="Define venda interna ou interestadual"
          options={states}
          onValue={state => edit(record => withPlace(record, { state }))}
        />
        <TextField
          name="city_code"
          label="Código IBGE"
          hint="7 números; obrigatório na NF-e"
          inputMode="numeric"
          onValue={code => edit({ city_code: digitsOf(code).slice(0, 7), _coded: undefined })}
        />
        <TextField name="reference" label="Ponto de referência" maxLength={300} full />
      </div>
      <p className="remark">
        <b>Operação automática pela UF:</b> quando a UF do cliente for diferente da UF da empresa, o PDV usa o CFOP
        interestadual e exige NF-e. NFC-e é destinada à venda presencial interna.
      </p>
    </>
  )
}
