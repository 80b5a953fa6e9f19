/*
 * Draws the rows of the purchase as a table that can be filled without the mouse. Changes go to
 * usePurchase by row key, and the changed rows come back as props. Moving the focus takes two
 * steps: a handler notes the row and field it seeks, and an effect focuses them after drawing,
 * since a new row isn't in the document before that. Enter is caught on the way down to the cells,
 * while the other keys are handled on their way up.
 */
import { Plus, Trash2, X } from 'lucide-react'
import { type KeyboardEvent, memo, useCallback, useLayoutEffect, useRef, useState } from 'react'
import { roundCurrency, toCents } from '../../../common/money'
import { FigureCell, moveInCells } from '../../catalog/editor/variants/cells'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { GoodsField } from '../goods/GoodsField'
import { type PurchaseRow, unitOf, withGoods, withoutGoods } from './rows'
import type { Purchase } from './use-purchase'

/** The goods of the invoice, each line typed from left to right with Enter. */
export function Rows({ purchase, fromPhotos }: { purchase: Purchase; fromPhotos: boolean }) {
  const { rows, lines, changeRow, removeRow, addRow, clearRows } = purchase
  const table = useRef<HTMLDivElement>(null)
  // A row is there once it is drawn.
  const [sought, seek] = useState<{ row: number; field: string }>()
  // Each call of `seek` passes a new object, so the effect runs even when the same field is sought
  // twice. A row that has gone meanwhile is simply not found.
  useLayoutEffect(() => {
    if (sought) table.current?.querySelector<HTMLElement>(`[data-variant="${sought.row}"] ${sought.field}`)?.focus()
  }, [sought])
  // `addRow` gives back the key at once, though the row is drawn later; both state changes fall
  // into the same render, after which the effect finds the row's product field.
  const add = () => seek({ row: addRow(), field: '[role="combobox"]' })
  // Kept stable because it is a prop of the memoised Row; a new function at each render would
  // redraw every row.
  const toQuantity = useCallback((row: number) => seek({ row, field: '[name="quantity"]' }), [])

  /** Enter goes on to the next field, and from the last one to a new line. */
  function leadOn(event: KeyboardEvent) {
    // Ctrl+Enter is let through for the form to register with, and an open list keeps Enter for
    // choosing its option. Buttons aren't inputs, so Enter still presses them.
    const { target, key, ctrlKey } = event
    if (key !== 'Enter' || ctrlKey || !(target instanceof HTMLInputElement) || target.ariaExpanded === 'true') return
    event.preventDefault()
    // As this runs in the capture phase, the key reaches neither the cell's own handlers nor the
    // dialog's, which would move the focus a second time.
    event.stopPropagation()
    // Checkboxes are passed over, so Enter in the cost of one row goes to the product of the next.
    // The list is read anew at each press and follows the order of the document, so added and
    // removed rows need no bookkeeping.
    const all = [...event.currentTarget.querySelectorAll<HTMLElement>('tbody input:not([type="checkbox"])')]
    const following = all[all.indexOf(target) + 1]
    if (following) following.focus()
    else add()
  }

  return (
    <section>
      <Head
        above="ITENS DA COMPRA"
        title="Produtos, quantidades e custos"
        below={
          fromPhotos && (
            <>
              Vincule os produtos e marque <b>Estoque</b> apenas após conferir a unidade e a quantidade. Itens sem
              vínculo ficam registrados na nota para vincular depois. As fotos ficam neste computador.
            </>
          )
        }
      >
        {lines.length > 1 && (
          <IconButton
            icon={Trash2}
            label="Limpar itens"
            onClick={async () => {
              // The count is of the rows that hold something, but clearing replaces all of them,
              // empty ones included, by one new row.
              if (await confirmAction(`Retirar os ${lines.length} itens desta nota?`)) clearRows()
            }}
          />
        )}
      </Head>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the cells inside. */}
      <div ref={table} onKeyDownCapture={leadOn} onKeyDown={event => moveInCells(event, add)}>
        <table className={fromPhotos ? 'table cells purchase-rows from-photos' : 'table cells purchase-rows'}>
          <thead>
            <tr>
              <th>Produto</th>
              <th>Descrição do item</th>
              {fromPhotos && <th className="unit">Unidade</th>}
              <th className="n">Quantidade</th>
              <th className="n">Custo</th>
              <th className="n">Total</th>
              <th className="stock">Estoque</th>
              <td />
            </tr>
          </thead>
          <tbody>
            {rows.map((row, at) => (
              <Row
                key={row.key}
                row={row}
                number={at + 1}
                fromPhotos={fromPhotos}
                change={changeRow}
                remove={removeRow}
                onGoods={toQuantity}
              />
            ))}
          </tbody>
        </table>
        <p className="hints">
          <Button look="ghost" icon={Plus} shortcut="Insert" onClick={add}>
            Adicionar item
          </Button>
          <span>
            <kbd>Enter</kbd>próximo campo
          </span>
          <span>
            <kbd>↑</kbd>
            <kbd>↓</kbd>mesma coluna
          </span>
        </p>
      </div>
    </section>
  )
}

/**
 * Memoised so that typing in one row leaves the others undrawn: `changeRow` keeps the other row
 * objects as they are, and the callbacks passed in are stable. Removing a row redraws those after
 * it, whose numbers change.
 */
const Row = memo(function Row({
  row,
  number,
  fromPhotos,
  change,
  remove,
  onGoods,
}: {
  row: PurchaseRow
  /**
   * The place in the table, from 1, used for labels only; edits go by `key`, which stays when rows
   * above are removed.
   */
  number: number
  fromPhotos: boolean
  change: Purchase['changeRow']
  remove: Purchase['removeRow']
  onGoods(row: number): void
}) {
  const { key, read, productId, stockUnit } = row
  // Merges into the row as the state holds it at that moment, not into the one this render was
  // drawn with, so changes in quick succession don't undo each other.
  const set = (fields: Partial<PurchaseRow>) => change(key, row => ({ ...row, ...fields }))
  const named = row.description || `item ${number}`
  // With photos the unit on the paper wins: 'FD' on a product counted in 'KG' shows 'FD'. Where
  // the row has none, the product's unit shows, and 'UN' when both are empty.
  const unit = unitOf(row, fromPhotos)
  // The cost takes six decimals, so the product is rounded: 3 × 1.333333 is 3.999999 and shows as
  // 4.00.
  const total = roundCurrency(row.quantity * row.unitCost)
  // Up to two cents of difference are put down to rounding: 10.02 against a printed 10.00 passes,
  // 10.03 is marked. Comparing in cents keeps fractions out of the limit.
  const otherTotal = read && Math.abs(toCents(total) - toCents(read.total)) > 2
  // Case doesn't matter, so 'kg' and 'KG' agree, while 'FD' against 'KG' is marked. Without a
  // linked product there is no unit to compare with.
  const otherUnit = productId > 0 && stockUnit.toUpperCase() !== unit.toUpperCase()
  return (
    <tr data-variant={key}>
      <td>
        <GoodsField
          name={row.goods}
          label={`Produto do item ${number}`}
          placeholder="Pesquisar produto (opcional)"
          onChoose={(goods, left) => {
            change(key, row => withGoods(row, goods))
            if (!left) onGoods(key)
          }}
          onClear={() => change(key, withoutGoods)}
        />
        {fromPhotos && (
          <small className={otherUnit ? 'caution' : 'quiet'}>
            {productId ? `Cadastro: ${stockUnit}` : 'Vincule um produto para lançar estoque.'}
          </small>
        )}
      </td>
      <td>
        <input
          name="description"
          aria-label="Descrição do item"
          autoComplete="off"
          maxLength={2000}
          value={row.description}
          onChange={event => set({ description: event.target.value })}
        />
        {fromPhotos && (
          <small className={otherTotal ? 'caution' : 'quiet'}>
            {read ? `Página ${read.page} · impresso ${moneyText(read.total)}` : 'Item adicionado'}
          </small>
        )}
      </td>
      {fromPhotos && (
        <td className="unit">
          <input
            aria-label={`Unidade do item ${number}`}
            autoComplete="off"
            maxLength={8}
            value={unit}
            onChange={event => set({ unit: event.target.value.toUpperCase() })}
          />
        </td>
      )}
      <FigureCell
        label={`Quantidade de ${named}`}
        name="quantity"
        decimals={3}
        value={row.quantity}
        onChange={quantity => set({ quantity })}
      />
      <FigureCell
        label={`Custo de ${named}`}
        money
        decimals={6}
        value={row.unitCost}
        onChange={unitCost => set({ unitCost })}
      />
      <td className="n">{moneyText(total)}</td>
      <td className="stock">
        <label className="check">
          <input
            type="checkbox"
            aria-label={`Lançar ${named} no estoque`}
            disabled={!productId}
            checked={productId > 0 && row.updateStock}
            onChange={event => set({ updateStock: event.target.checked })}
          />
        </label>
      </td>
      <td>
        <IconButton
          icon={X}
          label={`Remover ${named}`}
          // The second click of a double one would meet the next line.
          onClick={event => event.detail < 2 && remove(key)}
        />
      </td>
    </tr>
  )
})
