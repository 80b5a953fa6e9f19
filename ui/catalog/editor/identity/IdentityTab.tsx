/*
 * Lays out the fields that identify a product: name, codes, category, supplier and the way it is
 * sold. The mode and the stored kind decide which of them appear, with autoparts taking precedence
 * over fashion. Each field writes to the shared product through the editor, so choosing another
 * kind or category changes at once which remarks, scale settings or subcategories are shown. A
 * change of kind goes through changeKind on the latest record, because it may touch more than one
 * field.
 */
import { idOf, textOf } from '../../../../common/fields'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { type Option, RecordField, SelectField, TextField, withoutBlanks } from '../../../shell/kit/record/fields'
import { SupplierPicker } from '../../../stock/suppliers/SupplierPicker'
import { BarcodeAutoRegistration } from '../../barcode/BarcodeAutoRegistration'
import { useEditor } from '../editor'
import { productIdOf } from '../product'
import { CategoryPicker } from './CategoryPicker'
import { InternalCode } from './InternalCode'
import { changeKind } from './kind'
import { ScaleLabel } from './ScaleLabel'

/**
 * The first word of each pair is what product_type stores and what other code compares with, such
 * as 'weight' below; the second is just the text on screen and can be reworded freely.
 */
const kinds: readonly Option[] = [
  ['product', 'Por unidade / embalagem'],
  ['weight', 'Por peso — preço por kg'],
  ['meter', 'Por metro — preço por m'],
  ['service', 'Serviço / mão de obra'],
  ['kit', 'Receita / estoque compartilhado / kit'],
]
/**
 * The shorter choice offered in autoparts mode. Its codes are a subset of those above, so a
 * product keeps its meaning when the mode changes.
 */
const partKinds: readonly Option[] = [
  ['product', 'Peça / mercadoria'],
  ['service', 'Serviço automotivo'],
]

/** Who the product is and how it is sold. */
export function IdentityTab() {
  const { product, edit, mode } = useEditor()
  const { fashion, autoparts } = mode
  // A product without an id above zero is not saved yet. For it the barcode field is left out and
  // the name does not take the focus by itself.
  const stored = productIdOf(product) > 0
  // Read from the record and not from the options on offer: a product stored as 'weight' still
  // shows its scale settings in autoparts mode, where that kind cannot be chosen.
  const kind = textOf(product.product_type) || 'product'
  // A garment has no choice of kind here; a remark with its unit stands in its place, and 'PC' is
  // shown when the unit is blank. The remark about metres also looks at the unit, so a garment
  // with unit 'M' gets it too.
  const piece = fashion && !autoparts
  return (
    <>
      <BarcodeAutoRegistration />
      <div className="fields">
        <Head
          title={
            autoparts
              ? 'Identificação da peça ou serviço'
              : fashion
                ? 'Identificação da peça'
                : 'Identificação do produto'
          }
          below={
            piece
              ? 'Cadastre a peça uma vez. Tamanhos, cores, fotos e estoques ficam organizados na próxima etapa.'
              : 'Comece pelo nome. Os códigos ajudam o operador a encontrar o produto mais rápido.'
          }
        />
        <TextField
          name="name"
          label="Nome do produto"
          full
          autoFocus={stored}
          placeholder="Ex.: Refrigerante cola 2 litros"
        />
        {stored && (
          <TextField
            name="barcode"
            data-codes
            label="Código de barras"
            hint="Leia com o leitor ou digite. Enter não salva sozinho."
            placeholder="789..."
            clean={withoutBlanks}
            onKeyDown={event => {
              // Other keys go on to the input untouched. Enter moves the focus on to the category.
              if (event.key !== 'Enter') return
              // Taken out before the timer starts, because React clears currentTarget once the
              // handler has returned.
              const { form } = event.currentTarget
              // Looks the field up by name within the same form. CategoryPicker gives that name to
              // its select and to its text input, so this works in both of its states. Without a
              // form or a match, nothing happens.
              setTimeout(() => form?.querySelector<HTMLElement>('[name="category"]')?.focus(), 20)
            }}
          />
        )}
        <InternalCode />
        <CategoryPicker />
        <Subcategory />
        <RecordField
          name="supplier_id"
          label="Fornecedor vinculado"
          hint="Fornecedor usado na reposição e nos relatórios. A entrada de nota também atualiza este vínculo."
        >
          <SupplierPicker
            label="Fornecedor vinculado"
            value={idOf(product.supplier_id) || ''}
            onChange={id => edit({ supplier_id: idOf(id) || null })}
          />
        </RecordField>
        <TextField name="brand" label="Marca" placeholder="Opcional" />
        <TextField
          name="location"
          label="Localização no estoque"
          hint="Opcional. Ex.: Corredor 2 • Prateleira B • Gaveta 4."
          maxLength={120}
          placeholder="Onde encontrar este produto"
        />
        {!piece && (
          <SelectField
            name="product_type"
            label="Como este item é vendido"
            usual="product"
            options={autoparts ? partKinds : kinds}
            onValue={kind => edit(product => changeKind(product, kind))}
          />
        )}
      </div>
      {piece && (
        <p className="remark">
          <b>Unidade: {textOf(product.unit) || 'PC'}</b> Escolha peça, unidade, caixa, peso ou metro na aba Variações da
          peça. <Tag>VESTIVAL</Tag>
        </p>
      )}
      {kind === 'weight' && (
        <>
          <ScaleLabel />
          <p className="remark">
            <b>Estoque sempre em quilogramas</b> Cada etiqueta vira uma linha separada no carrinho. Ao concluir, o PDV
            baixa exatamente o peso daquela embalagem.
          </p>
        </>
      )}
      {(kind === 'meter' || product.unit === 'M') && (
        <p className="remark">
          <b>Estoque e preço em metros</b> No caixa digite o comprimento em milímetros: 1500 = 1,5 m. O total e a baixa
          de estoque são calculados automaticamente.
        </p>
      )}
      {piece && kind !== 'service' && <Collection />}
    </>
  )
}

/**
 * Offers the subcategories of the chosen main category and stays disabled until there is one.
 * CategoryPicker empties the subcategory whenever the category changes, so a choice made here does
 * not outlive its parent.
 */
function Subcategory() {
  const { product, categories } = useEditor()
  const category = textOf(product.category)
  // Children are found by the exact name of their parent, since the product holds a name and no
  // id. A new category that is still being typed has none, and the list then holds just the empty
  // choice. filter returns a new array, so the sort leaves the shared categories in their order.
  const own = categories
    .filter(({ parent_id, parent_name }) => parent_id && parent_name === category)
    .sort((one, other) => one.name.localeCompare(other.name, 'pt-BR'))
  return (
    <SelectField
      name="subcategory"
      label="Subcategoria"
      hint={category ? 'Opcional. Ajuda a filtrar produtos e relatórios.' : 'Escolha primeiro a categoria principal.'}
      disabled={!category}
      options={[
        ['', 'Sem subcategoria'],
        ...own.map(({ name, active }) => [name, active === 0 ? `${name} (desativada)` : name] as const),
      ]}
    />
  )
}

/**
 * Each word is both the label and the stored value. Rewording one changes what is saved from then
 * on, while products saved earlier keep the old word.
 */
const audiences = ['Feminino', 'Masculino', 'Unissex', 'Infantil feminino', 'Infantil masculino', 'Bebê']

/**
 * Shown for a garment that is not a service. Its fields write straight to the product under their
 * own names, so nothing has to be collected or passed back to IdentityTab.
 */
function Collection() {
  return (
    <>
      <div className="fields">
        <Head
          title="Vestival módulo da empresa"
          below="Organize coleção, público e temporada. A grade profissional de tamanho × cor fica na etapa Preço e estoque."
        />
        <TextField
          name="fashion_collection"
          label="Coleção"
          hint="Aparece como filtro rápido no frente de caixa."
          placeholder="Ex.: Alto Verão 2027"
        />
        <SelectField
          name="fashion_gender"
          label="Gênero / público"
          options={[['', 'Não informado'], ...audiences.map(name => [name, name] as const)]}
        />
        <TextField name="fashion_season" label="Temporada" placeholder="Verão, Inverno, Meia-estação..." />
        <TextField name="fashion_style" label="Estilo / linha" placeholder="Casual, festa, fitness, social..." />
      </div>
      <p className="remark">
        <b>Produto simples ou grade completa</b> Salve sem variações para peça única, ou abra “Preço e estoque” e gere
        tamanho × cor automaticamente.
      </p>
    </>
  )
}
