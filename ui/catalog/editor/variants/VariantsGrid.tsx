import { Ellipsis, Plus, Trash2 } from 'lucide-react'
import { Fragment, memo, useState } from 'react'
import { numberOf, textOf } from '../../../../common/fields'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { formatQuantity3 } from '../../../shell/tables/formats'
import { useEditor } from '../editor'
import { FigureCell, moveInCells, TextCell } from './cells'
import { type ChangeVariant, useVariants } from './use-variants'
import { VariantDetails } from './VariantDetails'
import {
  type EditedVariant,
  isActive,
  keyOf,
  marginOf,
  newVariant,
  withVariantCost,
  withVariantMargin,
} from './variants'

const withoutBlanks = (typed: string) => typed.replace(/\s/g, '')

/** Colours, sizes, voltages: what a product is sold in, each with its own stock. */
export function VariantsGrid() {
  const { product } = useEditor()
  const { variants, add, remove, change, choosing, choosePhoto, failure } = useVariants()
  const [open, setOpen] = useState('')
  const active = variants.filter(isActive)
  const addOne = () => add(newVariant(product))
  return (
    <section>
      <Head
        title="Grade e variações opcional"
        below={
          variants.length
            ? 'Use para cor, tamanho, voltagem ou qualquer combinação. Cada opção possui foto, estoque, custo, preço, SKU e código de barras próprios.'
            : 'Produto sem grade. Ele continua usando o preço, custo, estoque e código de barras principais. Adicione uma variação somente quando precisar.'
        }
      >
        {!variants.length && (
          <Button icon={Plus} onClick={addOne}>
            Criar primeira variação
          </Button>
        )}
      </Head>
      <Notice type="error">{failure}</Notice>
      {variants.length > 0 && (
        <>
          <p className="quiet">
            {active.length} opção(ões) ativa(s) •{' '}
            {formatQuantity3(active.reduce((sum, { stock }) => sum + numberOf(stock), 0))} unidades na grade. Quando
            existe grade, o estoque total do produto é calculado automaticamente.
          </p>
          <table className="table cells" onKeyDown={event => moveInCells(event, addOne)}>
            <thead>
              <tr>
                <th>Nome da variação</th>
                <th>Código de barras</th>
                <th className="n">Custo</th>
                <th className="n" data-extra title="Calculada sobre o custo desta variação.">
                  Margem (%)
                </th>
                <th className="n">Venda</th>
                <th className="n">Estoque</th>
                <th className="n" data-extra>
                  Mínimo
                </th>
                <td />
              </tr>
            </thead>
            <tbody>
              {variants.map((variant, at) => {
                const key = keyOf(variant)
                return (
                  <Fragment key={key}>
                    <Row
                      variant={variant}
                      at={at}
                      product={product}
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
                              rule: 'Atacarejo desta variação',
                              ofProduct: 'Usar regra do produto principal',
                              own: 'Configurar separadamente / sem atacarejo',
                              title: 'Atacarejo da variação',
                            }}
                            onChange={changed => change(key, () => changed)}
                            onPhoto={() => choosePhoto(key)}
                          >
                            <Field label="SKU">
                              <input
                                className="input"
                                placeholder="CAM-AZ-M"
                                value={String(variant.sku ?? '')}
                                onChange={event =>
                                  change(key, variant => ({ ...variant, sku: event.target.value.trimStart() }))
                                }
                              />
                            </Field>
                            <Switch
                              checked={isActive(variant)}
                              onChange={on => change(key, variant => ({ ...variant, active: on ? 1 : 0 }))}
                            >
                              Ativa
                            </Switch>
                            <Button look="ghost" icon={Trash2} onClick={() => remove(key)}>
                              Remover variação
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
          <p className="hints">
            <Button look="ghost" icon={Plus} shortcut="Insert" onClick={addOne}>
              Adicionar variação
            </Button>
            <span>
              <kbd>↑</kbd>
              <kbd>↓</kbd>mesma coluna
            </span>
            <span>
              <kbd>Ctrl+D</kbd>repetir o de cima
            </span>
          </p>
        </>
      )}
    </section>
  )
}

const Row = memo(function Row({
  variant,
  at,
  product,
  open,
  change,
  onOpen,
}: {
  variant: EditedVariant
  at: number
  product: EditedVariant
  open: boolean
  change: ChangeVariant
  onOpen(key: string): void
}) {
  const key = keyOf(variant)
  const set = (fields: EditedVariant) => change(key, variant => ({ ...variant, ...fields }))
  const name = textOf(variant.name) || `variação ${at + 1}`
  return (
    <tr data-variant={key} data-off={isActive(variant) ? undefined : true}>
      <td>
        <TextCell
          label="Nome da variação"
          name={`variant_name_${at + 1}`}
          placeholder="Ex.: Azul / M"
          value={String(variant.name ?? '')}
          onChange={name => set({ name })}
        />
      </td>
      <td>
        <TextCell
          label={`Código de barras de ${name}`}
          placeholder="789..."
          value={String(variant.barcode ?? '')}
          onChange={code => set({ barcode: withoutBlanks(code) })}
        />
      </td>
      <td className="n">
        <FigureCell
          label={`Custo de ${name}`}
          money
          decimals={4}
          value={numberOf(variant.cost)}
          onChange={cost => change(key, variant => withVariantCost(variant, cost, product))}
        />
      </td>
      <td className="n" data-extra>
        <FigureCell
          label={`Margem (%) de ${name}`}
          value={marginOf(variant)}
          onChange={margin => change(key, variant => withVariantMargin(variant, margin))}
        />
      </td>
      <td className="n">
        <FigureCell
          label={`Venda de ${name}`}
          money
          value={numberOf(variant.price)}
          onChange={price => set({ price })}
        />
      </td>
      <td className="n">
        <FigureCell
          label={`Estoque de ${name}`}
          decimals={3}
          value={numberOf(variant.stock)}
          onChange={stock => set({ stock })}
        />
      </td>
      <td className="n" data-extra>
        <FigureCell
          label={`Mínimo de ${name}`}
          decimals={3}
          value={numberOf(variant.min_stock)}
          onChange={min_stock => set({ min_stock })}
        />
      </td>
      <td>
        <IconButton
          icon={Ellipsis}
          label={`Foto, SKU, atacarejo e situação de ${name}`}
          aria-expanded={open}
          onClick={() => onOpen(open ? '' : key)}
        />
      </td>
    </tr>
  )
}, sameRow)

type RowProps = { variant: EditedVariant; at: number; open: boolean; product: EditedVariant }

/** Of the product a row only needs the margin for a first cost. */
function sameRow(before: RowProps, now: RowProps): boolean {
  return (
    before.variant === now.variant &&
    before.at === now.at &&
    before.open === now.open &&
    before.product.margin_percent === now.product.margin_percent
  )
}
