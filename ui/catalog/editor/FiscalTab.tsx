/*
 * Edits the fiscal fields of a product, with one set of inputs for goods and another for services.
 * The type select decides which set is drawn, and all parts read and change the same product
 * through the editor context. Inputs for codes are cleaned down to a limited number of digits as
 * the user types.
 */
import { digitsOf } from '../../../common/text'
import { Head } from '../../shell/kit/figures/Head'
import { type Option, SelectField, TextAreaField, TextField } from '../../shell/kit/record/fields'
import { useEditor } from './editor'
import { changeFiscalType } from './identity/kind'

/**
 * Pairs of stored code and label. The codes are strings, and '0' is also the usual value of the
 * select below.
 */
const origins: readonly Option[] = [
  ['0', '0 — Nacional'],
  ['1', '1 — Importação direta'],
  ['2', '2 — Adquirida no mercado interno'],
  ['3', '3 — Nacional, importação acima de 40%'],
  ['4', '4 — Nacional, processo produtivo básico'],
  ['5', '5 — Nacional, importação até 40%'],
  ['6', '6 — Importação direta sem similar'],
  ['7', '7 — Mercado interno sem similar'],
  ['8', '8 — Nacional, importação acima de 70%'],
]

/**
 * Builds a cleaner for one code length: `digits(8)` turns "2202.10.00" into "22021000". The inputs
 * allow 32 characters so that a pasted code arrives whole; a limit of 8 would cut that one to
 * "2202.10." and lose its last two digits.
 */
const digits = (most: number) => (typed: string) => digitsOf(typed).slice(0, most)

/** What a note must know of the product itself. The rest is the company's, in the fiscal centre. */
export function FiscalTab() {
  const { product, edit } = useEditor()
  // Anything other than 'service', a missing type included, is treated as goods, in line with the
  // select's usual value.
  const service = product.fiscal_item_type === 'service'

  // The type is changed through a function of the product and not a single field, so
  // `changeFiscalType` can work from the product's current state.
  return (
    <>
      <Head
        above="CONFIGURAÇÃO FISCAL CENTRAL ATIVA"
        title="O produto precisa de poucos dados fiscais"
        below="CFOP interno ou interestadual, UF, CST/CSOSN, ICMS e IBS/CBS são puxados da Central Fiscal conforme a empresa, o regime e o estado do cliente."
      />
      <div className="fields">
        <SelectField
          name="fiscal_item_type"
          label="Tipo fiscal"
          usual="goods"
          options={[
            ['goods', 'Mercadoria / produto'],
            ['service', 'Serviço / mão de obra'],
          ]}
          onValue={type => edit(product => changeFiscalType(product, type))}
        />
        {service ? <Service /> : <Goods />}
      </div>
      {!service && (
        <p className="remark">
          <b>CFOP automático por estado</b> Venda dentro do estado usa o padrão interno; cliente de outro estado usa o
          interestadual e NF-e quando necessário.
        </p>
      )}
    </>
  )
}

/**
 * Fields for merchandise. Choosing a commercial source also sets `cfop_mode` back to 'auto', so
 * both change in one edit.
 */
function Goods() {
  const { product, edit } = useEditor()
  // An NCM of exactly eight zeros is shown as empty; any other value passes `undefined` and leaves
  // the display to the field. Only the display is overridden, so opening the tab changes nothing
  // in the product.
  return (
    <>
      <TextField
        name="ncm"
        label="NCM"
        hint="8 dígitos; pode colar com pontos. Vazio, zeros ou formato inválido usam o NCM padrão da Tributação."
        inputMode="numeric"
        maxLength={32}
        placeholder="Usar NCM padrão"
        clean={digits(8)}
        // Zeros are no code: the field is empty, and stays as it is stored until somebody types.
        shown={/^0{8}$/.test(digitsOf(product.ncm)) ? '' : undefined}
      />
      <TextField
        name="cest"
        label="CEST"
        hint="Opcional, quando aplicável."
        inputMode="numeric"
        maxLength={32}
        placeholder="0000000"
        clean={digits(7)}
      />
      <SelectField
        name="merchandise_source"
        label="Origem comercial"
        usual="third_party"
        options={[
          ['third_party', 'Comprado para revenda'],
          ['own', 'Fabricação / produção própria'],
        ]}
        onValue={source => edit({ merchandise_source: source, cfop_mode: 'auto' })}
      />
      <SelectField name="origin" label="Origem do ICMS" usual="0" options={origins} />
    </>
  )
}

/**
 * Fields for services, drawn in place of the merchandise ones, so no NCM, CEST or origin is asked
 * for here.
 */
function Service() {
  const { product } = useEditor()
  // The fiscal description shows the product's name while it has none of its own. An empty string
  // counts as none too, so clearing the field brings the name back.
  return (
    <>
      <Head
        title="Dados do serviço"
        below="Cadastre a mão de obra como Serviço e as peças como Mercadoria. Serviço não movimenta estoque nem usa NCM. A NFS-e precisa da integração habilitada para o município do prestador; o cadastro, sozinho, não libera a emissão."
      />
      <TextField name="service_list_code" label="Item da lista de serviços" placeholder="Ex.: 01.01" />
      <TextField name="service_municipal_code" label="Código municipal" />
      <TextField name="service_cnae" label="CNAE" inputMode="numeric" clean={digits(7)} />
      <TextAreaField
        name="service_description"
        label="Descrição fiscal"
        rows={3}
        value={String(product.service_description || product.name || '')}
      />
    </>
  )
}
