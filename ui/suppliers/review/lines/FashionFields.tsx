/*
 * Draws the fashion fields of a line: which size of the product gets the stock, then size, colour,
 * collection, audience and a credit price. The stock choice rules the rest: a known size locks the
 * size and colour inputs, while a new one goes through asNewSize, which sets variantId to 0 and
 * empties both so that they can be typed. The credit price shows once a size is chosen or a size
 * or colour is typed. Values live in the line, and edits go out through onChange or
 * tools.chooseGoods.
 */
import { textOf } from '../../../../common/fields'
import { ChoiceField } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { isIdentified } from '../model/destination'
import { type InvoiceReviewItem, productOf, sizesOf } from '../model/line'
import type { Change, LineTools } from './tools'

const audiences = ['Feminino', 'Masculino', 'Unissex', 'Infantil feminino', 'Infantil masculino', 'Bebê']
/**
 * Stands among variant ids written as strings, so it must not look like a number.
 */
const newSize = 'new'

/** Size, colour and whom it is made for. */
export function FashionFields({
  line,
  tools,
  onChange,
}: {
  line: InvoiceReviewItem
  tools: LineTools
  onChange: Change
}) {
  const { goods } = line
  const product = productOf(line)
  // Without a product the list is empty, and the stock choice is left out.
  const sizes = product ? sizesOf(product) : []
  // A variantId of 0 counts as not chosen, which is how a new size keeps its inputs open.
  const isChosen = !!goods?.variantId
  // A size that comes with this invoice has its own price, too.
  const hasOwnPrice = isChosen || textOf(line.fashionSize + line.fashionColor) !== ''
  // The match has already settled the exact size, so there is nothing to choose. A line identified
  // in another way still gets the choice, but without the entry for a new size.
  const isOneSize = isIdentified(line) && line.item.matchType === 'variant_identity'
  const text = (
    field: 'fashionSize' | 'fashionColor' | 'fashionCollection',
    label: string,
    maxLength: number,
    disabled = false,
  ) => (
    <Field label={label}>
      <input
        className="input"
        autoComplete="off"
        maxLength={maxLength}
        disabled={disabled}
        value={line[field]}
        onChange={event => onChange(line => ({ ...line, [field]: event.target.value }))}
      />
    </Field>
  )
  return (
    <>
      {goods && sizes.length > 0 && !isOneSize && (
        <ChoiceField
          label="Destino do estoque"
          value={line.newFashionVariant ? newSize : String(goods.variantId || '')}
          choices={[
            ['', 'Escolha tamanho / cor'],
            ...sizes.map(({ variantId, name }) => [String(variantId), name] as const),
            // A barcode that the piece has is none of a size that comes with it.
            ...(isIdentified(line) ? [] : [[newSize, '+ Nova variação nesta peça'] as const]),
          ]}
          onChange={chosen => {
            // The empty entry matches neither branch, so picking it leaves the line as it was.
            const size = sizes.find(({ variantId }) => String(variantId) === chosen)
            if (size) tools.chooseGoods(line.item.sourceIndex, size)
            else if (chosen === newSize) onChange(asNewSize)
          }}
        />
      )}
      {text('fashionSize', 'Tamanho / grade', 80, isChosen)}
      {text('fashionColor', 'Cor', 80, isChosen)}
      {text('fashionCollection', 'Coleção', 120)}
      <ChoiceField
        label="Público"
        value={line.fashionGender}
        choices={[['', 'Público'], ...audiences.map(name => [name, name] as const)]}
        onChange={fashionGender => onChange(line => ({ ...line, fashionGender }))}
      />
      {hasOwnPrice && (
        <Field label="A prazo, com juros">
          <MoneyInput
            ariaLabel="A prazo, com juros"
            placeholder="Manter preço atual"
            value={line.creditPrice}
            onValueChange={creditPrice => onChange(line => ({ ...line, creditPrice }))}
          />
        </Field>
      )}
    </>
  )
}

/** A size that the piece does not have yet: it is written down beside it. */
const asNewSize = (line: InvoiceReviewItem): InvoiceReviewItem => ({
  ...line,
  newFashionVariant: true,
  goods: line.goods && { ...line.goods, variantId: 0, name: String(line.goods.product.name), stock: 0 },
  fashionSize: '',
  fashionColor: '',
})
