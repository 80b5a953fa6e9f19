/*
 * Lays out the fields of the supplier editor's three sections. The components take no props: each
 * field is tied to the record by its name, and the catalog file reaches it through useRecord. They
 * therefore have to be rendered inside the record dialog. A field's name must also stand in the
 * column list of its section in supplier.ts, or what is typed there is neither counted nor sent.
 */
import { FileText } from 'lucide-react'
import { textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Notice } from '../../shell/kit/notices/Notice'
import { RecordField, TextAreaField, TextField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { useAction } from '../../shell/request'

/** Who he is and how one reaches him. */
export const ContactPart = () => (
  <div className="fields">
    <TextField name="name" label="Nome fantasia" />
    <TextField name="corporate_name" label="Razão social" />
    <TextField name="document" label="CNPJ/CPF" data-document />
    <TextField name="state_registration" label="Inscrição estadual" />
    <TextField name="contact_name" label="Contato responsável" />
    <TextField name="category" label="Categoria" placeholder="Bebidas, atacado, embalagens..." />
    <TextField name="whatsapp" label="WhatsApp" inputMode="tel" />
    <TextField name="email" label="E-mail" inputMode="email" />
    <TextField name="website" label="Site" inputMode="url" />
    <TextField name="catalog_url" label="Link do catálogo" inputMode="url" placeholder="https://..." />
    <CatalogFile />
  </div>
)

/**
 * The path cannot be typed, only chosen, so the input is read-only and left out of the Tab order;
 * the button is the way in.
 */
function CatalogFile() {
  const { record, edit } = useRecord()
  // A choice that yields no path leaves the record untouched, so an earlier file stays. A chosen
  // path is only an edit like any other and is stored with the next save.
  const choose = useAction('supplier:choose-catalog', path => path && edit({ catalog_path: path }))
  return (
    <RecordField name="catalog_path" label="Arquivo do catálogo" full>
      <span className="catalog-file">
        <input
          className="input"
          readOnly
          tabIndex={-1}
          placeholder="PDF, Excel ou imagem"
          value={textOf(record.catalog_path)}
        />
        <Button icon={FileText} busy={choose.busy} onClick={() => choose()}>
          Selecionar catálogo
        </Button>
      </span>
      <Notice of={choose} />
    </RecordField>
  )
}

/**
 * The state is limited to two characters and turned to capitals as it is typed, so 'sp' enters the
 * record as 'SP'.
 */
export const AddressPart = () => (
  <>
    <div className="fields">
      <TextField name="zip_code" label="CEP" inputMode="numeric" />
      <TextField name="number" label="Número" />
      <TextField name="address" label="Endereço" full />
      <TextField name="complement" label="Complemento" />
      <TextField name="neighborhood" label="Bairro" />
      <TextField name="city" label="Cidade" />
      <TextField name="state" label="UF" maxLength={2} clean={typed => typed.toUpperCase()} />
    </div>
    <p className="remark">O endereço completo facilita compras, notas de entrada e contato com o fornecedor.</p>
  </>
)

/**
 * These are free texts: terms such as '28/56 dias' are kept as written, and nothing here splits
 * them into installments.
 */
export const PaymentPart = () => (
  <div className="fields">
    <TextField name="payment_terms" label="Prazo padrão" placeholder="28/56 dias" />
    <TextField name="pix_key" label="Chave Pix" />
    <TextField name="bank_info" label="Dados bancários" full />
    <TextAreaField name="note" label="Observações" rows={6} />
  </div>
)
