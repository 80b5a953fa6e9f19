/*
 * Ties the postcode field to the customer being edited: it reads the whole record, and whatever it
 * reports is merged back with _coded reset.
 */
import { Postcode526 } from '../../shell/kit/fields/Postcode526'
import { isChanged, useRecord } from '../../shell/kit/record/record'

const words = {
  button: 'Buscar endereço pelo CEP',
  hint: 'Obrigatório para NF-e',
  found: 'Endereço encontrado. Confira o número.',
}

/** The postcode of the customer on the table. */
export function PostcodeForm526() {
  // The loaded version serves only to tell whether the postcode was changed.
  const { record, loaded, edit } = useRecord()
  return (
    <Postcode526
      value={record}
      onChange={found => edit({ ...found, _coded: undefined })}
      changed={isChanged(record.zip_code, loaded.zip_code)}
      words={words}
    />
  )
}
