/*
 * Draws one variant as a table row of input cells and sends each edit back through the change
 * function it is given, keeping no state of its own. Name, stock, price and barcode sit on the
 * variant itself, while size, colour and credit price come from its parsed attributes, so the two
 * groups are compared and written along separate paths. FashionVariationsEditor holds the list and
 * the key of the open row.
 */
import { Ellipsis } from 'lucide-react'
import { memo } from 'react'
import { numberOf, textOf } from '../../../../common/fields'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { withoutBlanks } from '../../../shell/kit/record/fields'
import { isChanged } from '../../../shell/kit/record/record'
import { FigureCell, TextCell } from './cells'
import type { ChangeVariant } from './use-variants'
import { cellName } from './validate'
import { type EditedVariant, editAttributes, isActive, keyOf } from './variants'

/** A garment's size and colour in the table. */
export const FashionRow = memo(function FashionRow({
  variant,
  before,
  at,
  repeatedSize,
  repeatedBarcode,
  fractions,
  open,
  change,
  onOpen,
}: {
  variant: EditedVariant
  before: EditedVariant | undefined
  /**
   * Place in the full list, not among the rows a search left over. Cell names are built from it,
   * so they stay the same while the table is filtered.
   */
  at: number
  /** Who has its size and colour already, and its barcode. */
  repeatedSize: string | undefined
  repeatedBarcode: string | undefined
  /**
   * Lets stock take three decimals; otherwise it takes whole figures.
   */
  fractions: boolean
  open: boolean
  /**
   * Keeps one identity for the table's life, as useVariants hands it out. A new function at each
   * draw would make memo useless.
   */
  change: ChangeVariant
  onOpen(key: string): void
}) {
  const key = keyOf(variant)
  // The inner variant is the latest record, not the one drawn. Spreading the drawn one would undo
  // a photo that arrived in between.
  const set = (fields: EditedVariant) => change(key, variant => ({ ...variant, ...fields }))
  // Size, colour and credit price are read below with parseProductAttributes, so they are written
  // through editAttributes and not spread onto the variant as set does.
  const attribute = (fields: EditedVariant) => change(key, variant => editAttributes(variant, fields))
  const { size, color, credit_price } = parseProductAttributes(variant)
  // Without a name the labels count from one: at 0 gives "variação 1".
  const name = textOf(variant.name) || `variação ${at + 1}`
  // Undefined for a variant that was not there when the editor opened, so its attribute cells
  // carry no change mark.
  const attributesBefore = before && parseProductAttributes(before)
  const changed = (field: string) => !!before && isChanged(variant[field], before[field])
  return (
    <tr data-variant={key} data-off={isActive(variant) ? undefined : true}>
      <TextCell
        number
        label={`Tamanho de ${name}`}
        changed={attributesBefore && isChanged(size, attributesBefore.size)}
        placeholder="P, M, 38…"
        value={String(size ?? '')}
        onChange={size => attribute({ size })}
      />
      <TextCell
        label={`Cor de ${name}`}
        name={cellName('color', at)}
        error={repeatedSize && `Igual a ${repeatedSize}`}
        changed={attributesBefore && isChanged(color, attributesBefore.color)}
        placeholder="Preto, azul…"
        value={String(color ?? '')}
        onChange={color => attribute({ color })}
      />
      <TextCell
        label="Nome da variação"
        name={cellName('name', at)}
        changed={changed('name')}
        placeholder="Ex.: Preto / P"
        value={String(variant.name ?? '')}
        onChange={name => set({ name })}
      />
      <FigureCell
        label={`Estoque de ${name}`}
        least={null}
        changed={changed('stock')}
        decimals={fractions ? 3 : 0}
        value={numberOf(variant.stock)}
        onChange={stock => set({ stock })}
      />
      <FigureCell
        label={`Preço à vista de ${name}`}
        name={cellName('price', at)}
        changed={changed('price')}
        money
        value={numberOf(variant.price)}
        onChange={price => set({ price })}
      />
      <FigureCell
        label={`Preço a prazo de ${name}`}
        changed={attributesBefore && isChanged(credit_price, attributesBefore.credit_price)}
        money
        value={numberOf(credit_price)}
        onChange={credit_price => attribute({ credit_price })}
      />
      <TextCell
        extra
        label={`Código de barras de ${name}`}
        name={cellName('barcode', at)}
        holdsCode
        changed={changed('barcode')}
        error={repeatedBarcode && `Repetido na ${repeatedBarcode}`}
        placeholder="Bipe ou digite"
        value={String(variant.barcode ?? '')}
        onChange={code => set({ barcode: withoutBlanks(code) })}
      />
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
