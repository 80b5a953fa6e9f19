/*
 * Edits the variants of a product as a table, or offers to create the first one when there are
 * none. The list is part of the editor's product: useVariants reads it, and each cell sends a
 * function that turns the latest variant into the new one. Cost, margin and sale price go through
 * helpers of their own, the other cells set their field directly. Every edit makes a new product,
 * so the rows are memoized with a comparison that looks past that.
 */
import { Ellipsis, Plus, Trash2 } from 'lucide-react'
import { Fragment, memo, useRef, useState } from 'react'
import { numberOf, textOf } from '../../../../common/fields'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { withoutBlanks } from '../../../shell/kit/record/fields'
import { isChanged } from '../../../shell/kit/record/record'
import { formatQuantity3 } from '../../../shell/words/formats'
import { useEditor } from '../editor'
import { FigureCell, moveInCells, TextCell } from './cells'
import { type ChangeVariant, useVariants } from './use-variants'
import { VariantDetails } from './VariantDetails'
import { cellName } from './validate'
import {
  type EditedVariant,
  isActive,
  keyOf,
  marginOf,
  newVariant,
  stockOfSizes,
  withVariantCost,
  withVariantMargin,
  withVariantPrice,
} from './variants'

/** Colours, sizes, voltages: what a product is sold in, each with its own stock. */
export function VariantsGrid() {
  // Read for the total stock, as the model for a new variant, and by the rows for a first cost.
  const { product } = useEditor()
  // repeated follows the order of variants, and nothing is filtered here, so the index of map
  // serves for both.
  const { variants, before, repeated, add, remove, change, choosing, choosePhoto, failure } = useVariants(
    'Não foi possível carregar a imagem da variação.',
  )
  // Holds a single key, so opening one row's details closes those of another.
  const [open, setOpen] = useState('')
  // Only counted for the summary; variants switched off keep their row, marked with data-off.
  const active = variants.filter(isActive)
  // Asks for no exception on focus, so the cursor goes to the first input of the new row once it
  // is drawn. It takes no parameters and can therefore be handed straight to a click or to
  // moveInCells.
  const addOne = () => add(newVariant(product))
  // Stays null until there is a first variant, as the button is drawn with the table. The key
  // handler reads it at each key press and so finds the button that is there by then.
  const more = useRef<HTMLButtonElement>(null)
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
            {active.length} opção(ões) ativa(s) • {formatQuantity3(stockOfSizes(product))} unidades na grade. Quando
            existe grade, o estoque total do produto é calculado automaticamente.
          </p>
          <table className="table cells" onKeyDown={event => moveInCells(event, addOne, more.current)}>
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
                // The edits below find their variant by this key and not by its place, so a photo
                // that comes late still reaches the right one after a row above was removed.
                const key = keyOf(variant)
                // The details form a second row over all eight columns, without data-variant, so
                // arrow keys moving between variants skip it. The SKU loses blanks only at its
                // start: trimming the end as well would swallow a blank in the middle of a code at
                // the moment it is typed.
                return (
                  <Fragment key={key}>
                    <Row
                      variant={variant}
                      before={before(variant)}
                      at={at}
                      repeated={repeated[at]!.barcode}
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
                                data-codes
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
            <Button ref={more} look="ghost" icon={Plus} shortcut="Insert" onClick={addOne}>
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

/**
 * Compared by sameRow instead of memo's own check of each prop, which would fail at every edit
 * because the product is a new object each time.
 */
const Row = memo(function Row({
  variant,
  before,
  at,
  repeated,
  product,
  open,
  change,
  onOpen,
}: {
  variant: EditedVariant
  /**
   * The variant as loaded; undefined for one added since, which then shows no change marks.
   */
  before: EditedVariant | undefined
  /**
   * Counts from zero. It goes into the cell names and, plus one, into the label of a variant
   * without a name: at 2 reads "variação 3".
   */
  at: number
  /** Who has its barcode already. */
  repeated: string | undefined
  /**
   * May be older than the stored product, since sameRow lets a row stand while margin_percent is
   * the same. Anything else read from it here has to be added to sameRow too.
   */
  product: EditedVariant
  open: boolean
  /**
   * The same function at every draw, looking up the latest change itself, so a row that was not
   * redrawn does not write through an old one.
   */
  change: ChangeVariant
  onOpen(key: string): void
}) {
  const key = keyOf(variant)
  // For fields that stand alone. Cost, margin and price are not set this way but through
  // withVariantCost, withVariantMargin and withVariantPrice. The inner variant is the latest
  // record, so fields changed since the last draw are kept.
  const set = (fields: EditedVariant) => change(key, variant => ({ ...variant, ...fields }))
  const name = textOf(variant.name) || `variação ${at + 1}`
  // False without a loaded variant. The margin cell does not ask it, because its value is worked
  // out by marginOf rather than read from a field.
  const changed = (field: string) => !!before && isChanged(variant[field], before[field])
  // Stock may go below zero, which least null allows; the minimum keeps the cell's default floor
  // of zero. Cost takes four decimals, price the default two, both stock figures three. Blanks are
  // taken out of the barcode before it is stored.
  return (
    <tr data-variant={key} data-off={isActive(variant) ? undefined : true}>
      <TextCell
        label="Nome da variação"
        name={cellName('name', at)}
        changed={changed('name')}
        placeholder="Ex.: Azul / M"
        value={String(variant.name ?? '')}
        onChange={name => set({ name })}
      />
      <TextCell
        label={`Código de barras de ${name}`}
        name={cellName('barcode', at)}
        holdsCode
        changed={changed('barcode')}
        error={repeated && `Repetido na ${repeated}`}
        placeholder="789..."
        value={String(variant.barcode ?? '')}
        onChange={code => set({ barcode: withoutBlanks(code) })}
      />
      <FigureCell
        label={`Custo de ${name}`}
        changed={changed('cost')}
        money
        decimals={4}
        value={numberOf(variant.cost)}
        onChange={cost => change(key, variant => withVariantCost(variant, cost, product))}
      />
      <FigureCell
        extra
        label={`Margem (%) de ${name}`}
        value={marginOf(variant)}
        onChange={margin => change(key, variant => withVariantMargin(variant, margin))}
      />
      <FigureCell
        label={`Venda de ${name}`}
        name={cellName('price', at)}
        changed={changed('price')}
        money
        value={numberOf(variant.price)}
        onChange={price => change(key, variant => withVariantPrice(variant, price))}
      />
      <FigureCell
        label={`Estoque de ${name}`}
        least={null}
        changed={changed('stock')}
        decimals={3}
        value={numberOf(variant.stock)}
        onChange={stock => set({ stock })}
      />
      <FigureCell
        extra
        label={`Mínimo de ${name}`}
        changed={changed('min_stock')}
        decimals={3}
        value={numberOf(variant.min_stock)}
        onChange={min_stock => set({ min_stock })}
      />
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

/**
 * The props sameRow compares. A new prop that affects what a row shows belongs here and in the
 * comparison, or the row keeps its old look when it changes.
 */
type RowProps = {
  variant: EditedVariant
  at: number
  repeated: string | undefined
  open: boolean
  product: EditedVariant
}

/** Of the product a row only needs the margin for a first cost. */
function sameRow(before: RowProps, now: RowProps): boolean {
  // Comparing variants by identity is enough because an edit replaces the touched one and passes
  // the others on as they are. Typing a stock in row 5 of 20 gives a new product and one new
  // variant: row 5 is drawn again, the other 19 are not. A barcode that becomes a repeat changes
  // repeated, and a row removed above changes at, so those rows are drawn again although their
  // variant is the same.
  return (
    before.variant === now.variant &&
    before.at === now.at &&
    before.repeated === now.repeated &&
    before.open === now.open &&
    before.product.margin_percent === now.product.margin_percent
  )
}
