/*
 * Lets the user build a garment's list of sizes and colours: unit, size buttons, search, the table
 * of rows and the details of the one open row. The list lives in the editor's product; useVariants
 * reads it from there and writes each change back, while this component keeps only the size group,
 * the search text and the open key. Rows are drawn from the filtered list, but names and repeats
 * go by the place in the full one.
 */
import { Plus } from 'lucide-react'
import { Fragment, useRef, useState } from 'react'
import { productUnitOptions } from '../../../../common/catalog/units'
import { textOf } from '../../../../common/fields'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { Button } from '../../../shell/kit/buttons/Button'
import { Field } from '../../../shell/kit/fields/Field'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Notice } from '../../../shell/kit/notices/Notice'
import { formatQuantity3 } from '../../../shell/words/formats'
import { fashionSizeGrids } from '../../../shell/words/products/sizes'
import { useEditor } from '../editor'
import { moveInCells } from './cells'
import { FashionDetails } from './FashionDetails'
import { FashionRow } from './FashionRow'
import { useVariants } from './use-variants'
import { validateFashionVariants } from './validate'
import {
  applyFashionSaleUnit,
  type EditedVariant,
  fashionUnitOf,
  isActive,
  keyOf,
  newFashionVariant,
  stockOfSizes,
  takesFractions,
} from './variants'

/**
 * Both the searched text and the words go through this, so that capitals make no difference.
 */
const lower = (text: string) => text.toLocaleLowerCase('pt-BR')

/**
 * Looks for the words as one piece in the name, codes and attribute values joined by blanks. They
 * must come in lower case already: "azul" finds "Azul / M", "Azul" would find nothing. No words at
 * all find every variant.
 */
const isFound = (variant: EditedVariant, words: string) =>
  lower(
    [variant.name, variant.sku, variant.barcode, ...Object.values(parseProductAttributes(variant))]
      .map(textOf)
      .join(' '),
  ).includes(words)

/** A garment in its sizes and colours. */
export function FashionVariationsEditor() {
  // edit takes a function of the latest product, so a change of unit is applied to what is stored
  // at that moment and not to the product drawn here.
  const { product, edit } = useEditor()
  // The entries of repeated follow the order of variants, so both must be read with the same
  // index. The text is what a failed photo falls back on; it comes before the validation message
  // in the notice at the bottom.
  const { variants, before, repeated, add, remove, change, choosing, choosePhoto, failure } = useVariants(
    'Não foi possível abrir a foto.',
  )
  // Must be a key of fashionSizeGrids, since the size buttons read that entry without a check. The
  // select offers nothing but its keys.
  const [group, setGroup] = useState('Adulto')
  // Kept as typed; blanks at the ends and capitals are dropped only when filtering. It has no
  // effect with three variants or fewer, when the search field is not shown either.
  const [search, setSearch] = useState('')
  // The key of the one variant whose details are open. Being a key and not an index, it stays with
  // its variant when rows are filtered or removed.
  const [open, setOpen] = useState('')
  // Where Enter leads from the last visible cell of the last row, so that typing on does not spill
  // into what stands below the table.
  const more = useRef<HTMLButtonElement>(null)
  const unit = fashionUnitOf(product)
  const fractions = takesFractions(unit)
  // Feeds the summary line only. Inactive variants stay in the table and are validated with the
  // others.
  const active = variants.filter(isActive)
  // Four variants are the fewest that get a search: with four, " AZ " is looked for as "az". The
  // filter passes on the same objects, which the indexOf below depends on.
  const shown = variants.length > 3 ? variants.filter(variant => isFound(variant, lower(search.trim()))) : variants
  /** Of a size that was touched the next one may be touched at once; any other waits for its own. */
  const addOne = (size = '', source?: EditedVariant) => add(newFashionVariant(product, size, source), !size)
  // addOne is wrapped in an arrow wherever a button or key calls it, because its first parameter
  // is a size and a click event would be taken for one. A current unit that is not among the
  // options gets an option of its own, or the select could not show it.
  return (
    <section aria-label="Variações de moda">
      <Head
        above="UMA PEÇA, TODAS AS OPÇÕES"
        title="Variações da peça"
        below="Cadastre cada tamanho e cor com sua foto, preços e estoque."
      >
        <Button ref={more} icon={Plus} onClick={() => addOne()}>
          Nova variação
        </Button>
      </Head>
      <div className="fields">
        <Field
          label="Unidade da peça e das variações"
          hint={`Preço e estoque usam a mesma unidade em todas as opções. ${
            fractions
              ? 'Aceita quantidades fracionadas com três casas decimais.'
              : 'Ex.: 3 caixas representam 3 CX; não há conversão automática em peças.'
          }`}
        >
          <select
            className="input"
            name="fashion_sale_unit"
            value={unit}
            onChange={event => edit(product => applyFashionSaleUnit(product, event.target.value))}
          >
            {!productUnitOptions.some(({ code }) => code === unit) && <option>{unit}</option>}
            {productUnitOptions.map(({ code, label }) => (
              <option key={code} value={code}>
                {label} • {code}
              </option>
            ))}
          </select>
        </Field>
        <Field
          label="Adicionar tamanho"
          hint="Toque em um tamanho para criar sua ficha. Cor é opcional. Sem códigos, o PDV gera e salva automaticamente ao salvar a peça."
        >
          <select className="input" value={group} onChange={event => setGroup(event.target.value)}>
            {Object.keys(fashionSizeGrids).map(name => (
              <option key={name}>{name}</option>
            ))}
          </select>
        </Field>
      </div>
      <div className="tabs sizes">
        {fashionSizeGrids[group]!.map(size => (
          <Button key={size} onClick={() => addOne(size)}>
            {size}
          </Button>
        ))}
      </div>
      <p className="quiet">
        {active.length} variações ativas • {formatQuantity3(stockOfSizes(product))} {unit} em estoque •{' '}
        {active.filter(({ image_path }) => textOf(image_path)).length} com foto própria
      </p>
      {variants.length > 3 && (
        <SearchInput
          label="Encontrar variação"
          placeholder="Tamanho, cor, nome ou código"
          value={search}
          onChange={setSearch}
        />
      )}
      {!variants.length && (
        <EmptyState
          title="Comece pela primeira variação"
          text="Exemplo: toque em P, escolha a foto e informe estoque e preços. Depois adicione M, G ou outra opção."
        />
      )}
      {shown.length > 0 && (
        <table className="table cells" onKeyDown={event => moveInCells(event, () => addOne(), more.current)}>
          <thead>
            <tr>
              <th className="n">Tamanho</th>
              <th>Cor opcional</th>
              <th>Nome da variação</th>
              <th className="n" title={`Estoque desta opção (${unit})`}>
                Estoque
              </th>
              <th className="n" title={`Preço à vista / ${unit}`}>
                À vista
              </th>
              <th className="n" title={`Preço a prazo final / ${unit}, com juros`}>
                A prazo
              </th>
              <th data-extra>Código de barras</th>
              <td />
            </tr>
          </thead>
          <tbody>
            {shown.map(variant => {
              // One key ties together the row, its open details and the photo being chosen for it.
              const key = keyOf(variant)
              // The index of map would be wrong under a search: of P, M, G and GG with only GG
              // found it is 0, while the repeats and cell names of GG stand at 3.
              const at = variants.indexOf(variant)
              // The details take a second row across all eight columns. It has no data-variant, so
              // the arrow keys step from one variant's row to the next and pass over it.
              return (
                <Fragment key={key}>
                  <FashionRow
                    variant={variant}
                    before={before(variant)}
                    at={at}
                    repeatedSize={repeated[at]!.size}
                    repeatedBarcode={repeated[at]!.barcode}
                    fractions={fractions}
                    open={open === key}
                    change={change}
                    onOpen={setOpen}
                  />
                  {open === key && (
                    <tr>
                      <td colSpan={8}>
                        <FashionDetails
                          variant={variant}
                          fractions={fractions}
                          repeatedSku={repeated[at]!.sku}
                          busy={choosing === key}
                          change={change}
                          onPhoto={() => choosePhoto(key)}
                          onCopy={() => addOne('', variant)}
                          onRemove={() => remove(key)}
                        />
                      </td>
                    </tr>
                  )}
                </Fragment>
              )
            })}
          </tbody>
        </table>
      )}
      <Notice type="warning">{failure || (variants.length ? validateFashionVariants(variants) : '')}</Notice>
      <small className="quiet">
        Salve o produto para gravar todas as variações. O estoque total será a soma das opções ativas.
      </small>
    </section>
  )
}
