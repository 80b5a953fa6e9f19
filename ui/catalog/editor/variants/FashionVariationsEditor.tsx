import { Ellipsis, Plus } from 'lucide-react'
import { Fragment, memo, useState } from 'react'
import { idOf, numberOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Notice } from '../../../shell/kit/notices/Notice'
import { formatQuantity3 } from '../../../shell/tables/formats'
import { fashionSizeGrids } from '../../../shell/tables/products/sizes'
import { productUnitOptions } from '../../../shell/tables/products/units'
import { useEditor } from '../editor'
import { FigureCell, moveInCells, TextCell } from './cells'
import { type ChangeVariant, useVariants } from './use-variants'
import { VariantDetails } from './VariantDetails'
import { validateFashionVariants } from './validate'
import {
  applyFashionSaleUnit,
  type EditedVariant,
  editAttributes,
  fashionUnitOf,
  isActive,
  keyOf,
  newFashionVariant,
  takesFractions,
} from './variants'

const lower = (text: string) => text.toLocaleLowerCase('pt-BR')

const isFound = (variant: EditedVariant, words: string) =>
  lower(
    [variant.name, variant.sku, variant.barcode, ...Object.values(parseProductAttributes(variant))]
      .map(textOf)
      .join(' '),
  ).includes(words)

/** A garment in its sizes and colours. */
export function FashionVariationsEditor() {
  const { product, edit } = useEditor()
  const { variants, add, remove, change, choosing, choosePhoto, failure } = useVariants()
  const [group, setGroup] = useState('Adulto')
  const [search, setSearch] = useState('')
  const [open, setOpen] = useState('')
  const unit = fashionUnitOf(product)
  const fractions = takesFractions(unit)
  const active = variants.filter(isActive)
  const shown = variants.length > 3 ? variants.filter(variant => isFound(variant, lower(search.trim()))) : variants
  const addOne = (size = '', source?: EditedVariant) => add(newFashionVariant(product, size, source))
  return (
    <section aria-label="Variações de moda">
      <Head
        above="UMA PEÇA, TODAS AS OPÇÕES"
        title="Variações da peça"
        below="Cadastre cada tamanho e cor com sua foto, preços e estoque."
      >
        <Button icon={Plus} onClick={() => addOne()}>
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
        <Field label="Adicionar tamanho">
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
      <small className="quiet">
        Toque em um tamanho para criar sua ficha. Cor é opcional. Sem códigos, o PDV gera e salva automaticamente ao
        salvar a peça.
      </small>
      <div className="figures three">
        <Figure name="variações ativas">{active.length}</Figure>
        <Figure name={`${unit} em estoque`}>
          {formatQuantity3(active.reduce((sum, { stock }) => sum + numberOf(stock), 0))}
        </Figure>
        <Figure name="com foto própria">{active.filter(({ image_path }) => textOf(image_path)).length}</Figure>
      </div>
      {variants.length > 3 && (
        <SearchInput
          label="Encontrar variação"
          placeholder="Tamanho, cor, nome ou código"
          value={search}
          onChange={setSearch}
        />
      )}
      <Notice type="warning">{failure || (variants.length ? validateFashionVariants(variants) : '')}</Notice>
      {!variants.length && (
        <EmptyState
          title="Comece pela primeira variação"
          text="Exemplo: toque em P, escolha a foto e informe estoque e preços. Depois adicione M, G ou outra opção."
        />
      )}
      {shown.length > 0 && (
        <table className="table cells" onKeyDown={event => moveInCells(event, () => addOne())}>
          <thead>
            <tr>
              <th className="n">Tamanho</th>
              <th>Cor opcional</th>
              <th>Nome da variação</th>
              <th className="n">Estoque ({unit})</th>
              <th className="n">À vista / {unit}</th>
              <th className="n" title={`final / ${unit}, com juros`}>
                A prazo
              </th>
              <th data-extra>Código de barras</th>
              <td />
            </tr>
          </thead>
          <tbody>
            {shown.map(variant => {
              const key = keyOf(variant)
              const stored = idOf(variant.id) > 0
              const credit = numberOf(parseProductAttributes(variant).credit_price)
              return (
                <Fragment key={key}>
                  <Row
                    variant={variant}
                    at={variants.indexOf(variant)}
                    fractions={fractions}
                    open={open === key}
                    change={change}
                    onOpen={setOpen}
                  />
                  {open === key && (
                    <tr>
                      <td colSpan={8}>
                        <VariantDetails
                          variant={variant}
                          busy={choosing === key}
                          words={{
                            rule: 'Preço por quantidade',
                            ofProduct: 'Usar regra da peça',
                            own: 'Configurar nesta variação',
                            title: 'Preço à vista por quantidade',
                          }}
                          onChange={changed => change(key, () => changed)}
                          onPhoto={() => choosePhoto(key)}
                        >
                          <Field label="Código interno / SKU opcional">
                            <input
                              className="input"
                              placeholder="Automático se os dois estiverem vazios"
                              value={String(variant.sku ?? '')}
                              onChange={event => change(key, variant => ({ ...variant, sku: event.target.value }))}
                            />
                          </Field>
                          <Field
                            label="Custo"
                            hint={`Lucro bruto à vista: ${currency(numberOf(variant.price) - numberOf(variant.cost))}`}
                          >
                            <MoneyInput
                              ariaLabel="Custo"
                              value={numberOf(variant.cost)}
                              onValueChange={cost => change(key, variant => ({ ...variant, cost: cost ?? 0 }))}
                            />
                          </Field>
                          <Field label="Estoque mínimo">
                            <NumberInput
                              ariaLabel="Estoque mínimo"
                              decimals={fractions ? 3 : 0}
                              value={numberOf(variant.min_stock)}
                              onValueChange={min_stock => change(key, variant => ({ ...variant, min_stock }))}
                            />
                          </Field>
                          <Switch
                            checked={isActive(variant)}
                            onChange={on => change(key, variant => ({ ...variant, active: on ? 1 : 0 }))}
                          >
                            Ativa
                          </Switch>
                          <small className="quiet">
                            {credit > 0
                              ? 'Fiado e carnê usam o preço a prazo, sem somar juros novamente.'
                              : 'Sem preço a prazo: mantém o preço de venda habitual.'}
                          </small>
                          <Button look="ghost" onClick={() => addOne('', variant)}>
                            Duplicar ficha
                          </Button>
                          <Button
                            look="ghost"
                            onClick={() => (stored ? change(key, variant => ({ ...variant, active: 0 })) : remove(key))}
                          >
                            {stored ? 'Desativar' : 'Remover'}
                          </Button>
                        </VariantDetails>
                      </td>
                    </tr>
                  )}
                </Fragment>
              )
            })}
          </tbody>
        </table>
      )}
      <small className="quiet">
        Salve o produto para gravar todas as variações. O estoque total será a soma das opções ativas.
      </small>
    </section>
  )
}

const Row = memo(function Row({
  variant,
  at,
  fractions,
  open,
  change,
  onOpen,
}: {
  variant: EditedVariant
  at: number
  fractions: boolean
  open: boolean
  change: ChangeVariant
  onOpen(key: string): void
}) {
  const key = keyOf(variant)
  const set = (fields: EditedVariant) => change(key, variant => ({ ...variant, ...fields }))
  const attribute = (fields: EditedVariant) => change(key, variant => editAttributes(variant, fields))
  const { size, color, credit_price } = parseProductAttributes(variant)
  const name = textOf(variant.name) || `variação ${at + 1}`
  return (
    <tr data-variant={key} data-off={isActive(variant) ? undefined : true}>
      <td className="n">
        <TextCell
          label={`Tamanho de ${name}`}
          placeholder="P, M, 38…"
          value={String(size ?? '')}
          onChange={size => attribute({ size })}
        />
      </td>
      <td>
        <TextCell
          label={`Cor de ${name}`}
          placeholder="Preto, azul…"
          value={String(color ?? '')}
          onChange={color => attribute({ color })}
        />
      </td>
      <td>
        <TextCell
          label="Nome da variação"
          name={`variant_name_${at + 1}`}
          placeholder="Ex.: Preto / P"
          value={String(variant.name ?? '')}
          onChange={name => set({ name })}
        />
      </td>
      <td className="n">
        <FigureCell
          label={`Estoque de ${name}`}
          decimals={fractions ? 3 : 0}
          value={numberOf(variant.stock)}
          onChange={stock => set({ stock })}
        />
      </td>
      <td className="n">
        <FigureCell
          label={`Preço à vista de ${name}`}
          money
          value={numberOf(variant.price)}
          onChange={price => set({ price })}
        />
      </td>
      <td className="n">
        <FigureCell
          label={`Preço a prazo de ${name}`}
          money
          value={numberOf(credit_price)}
          onChange={credit_price => attribute({ credit_price })}
        />
      </td>
      <td data-extra>
        <TextCell
          label={`Código de barras de ${name}`}
          placeholder="Bipe ou digite"
          value={String(variant.barcode ?? '')}
          onChange={code => set({ barcode: code.replace(/\s/g, '') })}
        />
      </td>
      <td>
        <IconButton
          icon={Ellipsis}
          label={`Foto, custo e outras condições de ${name}`}
          aria-expanded={open}
          onClick={() => onOpen(open ? '' : key)}
        />
      </td>
    </tr>
  )
})
