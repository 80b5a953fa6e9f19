/*
 * Edits one invoice line and previews its effect on the stock before anything is confirmed. The
 * component keeps no state of its own: it reads the line and its edits from the invoice hook,
 * sends each change back through editLine and is drawn again with the result. stockOf reckons the
 * figures from the stored item, the typed line and the chosen mode, so they follow the edits and
 * the mode alike. The button hands the item to checkLine.
 */
import type { StoredInvoiceItem } from '../../../main/invoices/archive/types'
import { Button } from '../../shell/kit/buttons/Button'
import { Switch } from '../../shell/kit/choices/Switch'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Figure } from '../../shell/kit/figures/Figure'
import { formatQuantity3 } from '../../shell/words/formats'
import { GoodsField } from '../goods/GoodsField'
import { stockOf, type TypedLine } from './line'
import type { OpenInvoice } from './use-invoice'

/** One line of the invoice: what came, where it is kept, and what confirming it would do to the stock. */
export function LineEditor({
  invoice,
  item,
  locked,
}: {
  invoice: OpenInvoice
  item: StoredInvoiceItem
  locked: boolean
}) {
  const { busy, mode } = invoice
  // The line is what the fields show, while item stays as stored; an emptied cost falls back to
  // item.unit_cost.
  const line = invoice.lineOf(item)
  // The fields ask whether a key is present and not what it holds, since an edit may be null:
  // goods that were cleared still count as changed.
  const changed = invoice.lineEdits(item)
  // Takes just the fields that change. Clearing the goods sends updateStock: 0 along with the
  // null, so a line that lost its product does not go on asking for a stock update until the
  // switch is turned on again.
  const edit = (change: TypedLine) => invoice.editLine(item, change)
  // applied is what this line has already brought into the stock, quantity what it states now.
  // after looks at this item alone; lines of the same product are put together only in the review.
  const { applied, same, needsRecovery, quantity, balance, after } = stockOf(item, line, mode)
  return (
    <div className="line-editor">
      <fieldset className="fields" disabled={locked}>
        <Field label="Vincular ao meu produto" changed={'goods' in changed}>
          <GoodsField
            name={line.goods?.name ?? ''}
            onChoose={({ productId, variantId, name, stock }) => edit({ goods: { productId, variantId, name, stock } })}
            onClear={() => edit({ goods: null, updateStock: 0 })}
          />
        </Field>
        <Field label="Descrição na nota" changed={'description' in changed}>
          <input
            className="input"
            autoComplete="off"
            maxLength={300}
            value={line.description}
            onChange={event => edit({ description: event.target.value })}
          />
        </Field>
        <Field label="Quantidade" changed={'quantity' in changed}>
          <NumberInput
            ariaLabel="Quantidade"
            min={0.001}
            value={line.quantity}
            onValueChange={quantity => edit({ quantity })}
          />
        </Field>
        <Field label="Custo interno unitário" hint={costText(item)} changed={'unitCost' in changed}>
          <MoneyInput
            ariaLabel="Custo interno unitário"
            decimals={6}
            value={line.unitCost}
            onValueChange={unitCost => edit({ unitCost: unitCost ?? item.unit_cost })}
          />
        </Field>
        <Switch disabled={!!busy} checked={line.updateStock === 1} onChange={on => edit({ updateStock: on ? 1 : 0 })}>
          <span className="two">
            Atualizar estoque
            <small className="quiet">{needsRecovery ? 'Recuperar ou criar pela nota' : 'Aplicar só a diferença'}</small>
          </span>
        </Switch>
      </fieldset>
      <div className="figures three">
        <Figure
          name="SALDO ATUAL"
          hint={needsRecovery ? 'cadastro será conferido na prévia' : 'estoque registrado agora'}
        >
          {formatQuantity3(balance)}
        </Figure>
        <Figure name="QUANTIDADE DA NOTA" hint={`${formatQuantity3(applied)} já lançado(s) neste item`}>
          {formatQuantity3(quantity)}
        </Figure>
        <Figure
          name="PRÉVIA DESTE ITEM"
          hint={needsRecovery ? 'confira o resultado final ao atualizar' : 'linhas do mesmo produto serão agrupadas'}
        >
          {formatQuantity3(after)}
        </Figure>
      </div>
      {!locked && (
        <div className="line-foot">
          <small className="quiet">{appliedText(applied, same)}</small>
          <Button busy={busy === `line-${item.id}`} disabled={!!busy} onClick={() => invoice.checkLine(item)}>
            {needsRecovery && line.updateStock ? 'Recuperar e atualizar' : 'Confirmar vínculo'}
          </Button>
        </div>
      )}
    </div>
  )
}

/** What the supplier's file says, beside the cost that the shop reckons with. */
function costText({ original_unit_cost, unit_cost, cost_adjustment_percent: percent }: StoredInvoiceItem): string {
  // Shares up to 0.004 would read as 0 with two decimals, so they count as no adjustment. 2.5
  // gives "ajuste +2,5%"; -3 gives "ajuste -3%", its minus coming from the number itself.
  const adjusted =
    Math.abs(percent) > 0.004
      ? `ajuste ${percent > 0 ? '+' : ''}${percent.toLocaleString('pt-BR', { maximumFractionDigits: 2 })}%`
      : 'sem ajuste'
  // Where the original cost is missing or 0, the present unit cost is shown instead.
  return `XML ${moneyText(original_unit_cost || unit_cost, 4)} • ${adjusted}`
}

function appliedText(applied: number, same: boolean): string {
  // An applied quantity of 0 ends here, so the sentences below can count on an earlier entry.
  if (!applied) return 'Este item ainda não alterou nenhum estoque.'
  // With 5 already applied and the same product, only the difference is announced; with another
  // product chosen, the text tells that the 5 leave the former one.
  const rest = same
    ? 'Será aplicada apenas a diferença.'
    : 'Ao trocar o vínculo, a entrada é retirada do produto anterior e aplicada ao escolhido.'
  return `Já foram lançados ${formatQuantity3(applied)}. ${rest}`
}
