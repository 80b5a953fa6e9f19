/*
 * Lays out the part's codes, prices, warranty, tax codes and switches as fields of the product
 * record, each tied to it by its `name`. The product is edited directly here, without a nested
 * record like the one the vehicle application has. Photos is the exception among the fields: it
 * turns a stored JSON list into lines of text and back by hand, since one text box stands for many
 * values.
 */
import { storedList } from '../../../../../common/json'
import {
  MoneyField,
  NumberField,
  RecordField,
  SelectField,
  SwitchField,
  TextAreaField,
  TextField,
} from '../../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { inCapitals } from '../fields'

/** By which codes a part is asked for, and what else is known of it. */
export const Codes = () => (
  <div className="fields">
    <TextField name="part_number" data-codes label="Número da peça" placeholder="Ex.: OC-504" />
    <TextField name="manufacturer_code" data-codes label="Código do fabricante" />
    <TextField name="oem_code" data-codes label="Código OEM" />
    <TextField name="manufacturer" label="Fabricante da peça" placeholder="Fabricante, quando diferente da marca" />
    <TextField name="subcategory" label="Subcategoria" placeholder="Ex.: Freios • Pastilhas" />
    <MoneyField name="wholesale_price" label="Preço de atacado" />
    <NumberField name="reserved_stock" label="Estoque reservado" />
    <NumberField name="warranty_months" label="Garantia (meses)" decimals={0} />
    <NumberField name="warranty_days" label="Garantia adicional (dias)" decimals={0} />
    <SelectField
      name="product_condition"
      label="Condição"
      usual="new"
      options={[
        ['new', 'Novo'],
        ['remanufactured', 'Remanufaturado'],
        ['used', 'Usado'],
      ]}
    />
    <SelectField
      name="line_status"
      label="Situação da linha"
      usual="active"
      options={[
        ['active', 'Ativo'],
        ['inactive', 'Inativo'],
        ['discontinued', 'Fora de linha'],
      ]}
    />
    <TextField
      name="cross_reference"
      label="Referências cruzadas"
      placeholder="Códigos equivalentes separados por vírgula"
      full
    />
    <TextField
      name="short_description"
      label="Descrição curta"
      placeholder="Resumo visível na busca e no orçamento"
      full
    />
    <TextAreaField
      name="technical_notes"
      label="Observações técnicas"
      rows={3}
      placeholder="Especificações, montagem, torque, cuidados e informações do fabricante"
    />
    <TextField name="taxable_unit" label="Unidade tributável" placeholder="UN, JG, KT, PAR..." clean={inCapitals} />
    <TextField name="fiscal_benefit_code" label="Cód. benefício fiscal" />
    <TextField name="pis_code" label="CST PIS" />
    <TextField name="cofins_code" label="CST COFINS" />
    <TextField name="ipi_code" label="CST IPI" />
    <SwitchField
      name="allow_fractional"
      title="Venda fracionada"
      text="Permitir quantidade decimal quando aplicável."
    />
    <SwitchField
      name="serial_tracking"
      title="Série / lote obrigatório"
      text="Rastrear número de série, lote e garantia."
    />
    <Photos />
  </div>
)

/** One picture a line, as long as somebody types: an empty line is the next one. */
function Photos() {
  // The box gets its text once, through `defaultValue`, and keeps what is typed from then on. Were
  // it fed from the record at each change, a line break just typed would vanish, because the
  // record drops empty lines: "a.jpg" and a break are stored as one picture and would come back
  // without the break. For the same reason a later change of the record from elsewhere doesn't
  // alter text already typed.
  const { record, edit } = useRecord()
  return (
    <RecordField name="photos_json" label="Fotos adicionais" full>
      <textarea
        className="input"
        name="photos_json"
        rows={2}
        placeholder="Uma URL ou caminho de imagem por linha"
        defaultValue={storedList(record.photos_json).join('\n')}
        onChange={({ target: { value } }) => {
          const lines = value.split('\n').map(line => line.trim())
          // Stored as JSON text, not as a list. The lines "a.jpg", "" and " b.jpg " become
          // ["a.jpg","b.jpg"], and a cleared box becomes "[]".
          edit({ photos_json: JSON.stringify(lines.filter(Boolean)) })
        }}
      />
    </RecordField>
  )
}
