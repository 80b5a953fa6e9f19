/*
 * Lets somebody change the goods of a stored sale and saves them only after a PIN. The stored
 * items become editable lines, and their sum gives an estimated total while one edits. Submitting
 * builds a request and asks the main process which money it would move; that answer opens the PIN
 * dialog, and confirming sends the same request again with PIN and reason. A sale that has an
 * obstacle when the dialog opens never gets as far as the editor: the obstacle is told and the
 * dialog closed.
 */
import { useEffect, useState } from 'react'
import { type Fields, idOf, isSet, numberOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { editedSaleTotals, priceBeforeSurcharge } from '../../../../common/selling/edited-sale'
import { giveBackText, type ToGiveBack } from '../../../../common/selling/money-back'
import type { OtherGoods } from '../../../../main/sales-history/corrections/items'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { rendererApi } from '../../../shell/client'
import { PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { warn } from '../../../shell/kit/notices/warn'
import { useRun } from '../../../shell/use-run'
import { saleNumberOf } from '../../list/row'
import { GoodsDialog } from '../goods/GoodsDialog'
import { asRequested, type GoodsLine, goodsTotal, type Offer } from '../goods/lines'

export type EditItemsProps = {
  details: SaleDetailAnswer
  onClose(): void
  /** The sale has its new goods. */
  onDone(message?: string, toGiveBack?: string): void
}

/** Puts right what was sold. Stock, total and payment follow once somebody has allowed it. */
export function EditItemsDialog(props: EditItemsProps) {
  // As it was when somebody began: later the service says it.
  const [obstacle] = useState(props.details.editObstacle)
  const { onClose } = props
  // Warning and closing reach outside this component, so they wait for the effect and do not run
  // while rendering.
  useEffect(() => {
    if (!obstacle) return
    warn(obstacle)
    onClose()
  }, [obstacle, onClose])
  // The editor is a component of its own, so none of its state exists for a sale that may not be
  // edited.
  return obstacle ? null : <ItemsEditor {...props} />
}

function ItemsEditor({ details: { sale, items }, onClose, onDone }: EditItemsProps) {
  // Worked out once, when the editor mounts: details that arrive later do not overwrite what was
  // edited.
  const [lines, setLines] = useState(() => items.map(item => storedLine(item, sale)))
  /** The change that somebody is asked for, with the money that it moves: what is typed on meanwhile is no part of it. */
  const [asking, ask] = useState<{ edit: OtherGoods; money: ToGiveBack }>()
  const { busy, run } = useRun()
  // The lines hold prices without the surcharge, and the totals bring in the sale's surcharge and
  // discount. This is for the screen only: the request carries products, quantities and unit
  // prices, but no sums.
  const { base, surcharge, discount, total } = editedSaleTotals(sale, goodsTotal(lines))
  function authorize() {
    const edit = { saleId: idOf(sale.id), items: asRequested(lines) }
    // The state is set only after the preview has answered, so the PIN dialog has its money text
    // from the start. If the preview fails, `asking` stays as it was and no PIN is asked for.
    run('preview', async () => ask({ edit, money: await rendererApi.invoke('sales:update-items-preview', edit) }))
  }

  return (
    <>
      <GoodsDialog
        title={`Editar produtos • ${saleNumberOf(sale)}`}
        lines={lines}
        onLines={setLines}
        lineOf={newLine}
        search={{ most: 30, stockLabel: 'estoque', autoFocus: true }}
        sums={
          (surcharge.amount > 0 || discount > 0) && (
            <dl className="sums">
              <div>
                <dt>Base</dt>
                <dd>{moneyText(base)}</dd>
              </div>
              {surcharge.amount > 0 && (
                <div>
                  <dt>Acréscimo</dt>
                  <dd>+ {moneyText(surcharge.amount)}</dd>
                </div>
              )}
              {discount > 0 && (
                <div>
                  <dt>Desconto</dt>
                  <dd>− {moneyText(discount)}</dd>
                </div>
              )}
            </dl>
          )
        }
        submit={{
          disabled: !lines.length || !!busy,
          children: 'Autorizar e salvar',
          hint: `Novo total estimado ${currency(total)}`,
        }}
        onSubmit={authorize}
        onClose={onClose}
      />
      {asking && (
        <PinAuthorizationDialog
          title="Autorizar edição da venda"
          description={`${giveBackText(asking.money)} O estoque, o total, o lucro e o recebimento serão recalculados. A alteração ficará registrada na auditoria.`.trim()}
          reasonLabel="Motivo da alteração"
          confirmLabel="Salvar nova venda"
          onClose={() => ask(undefined)}
          onConfirm={async ({ pin, reason }) => {
            // If the update is refused, the await throws and onDone is not reached, so nothing is
            // reported as saved.
            const edited = await rendererApi.invoke('sales:update-items', { ...asking.edit, pin, reason })
            // What to give back is told from the answer of the update itself, not from the
            // preview, which was worked out before the PIN was given.
            onDone('Produtos da venda atualizados, estoque e totais recalculados.', giveBackText(edited))
          }}
        />
      )}
    </>
  )
}

const available = (stock: unknown) => `estoque disponível ${numberText(stock)}`

/**
 * The key comes from the item and not from the product, so two stored items of one product stay
 * apart: items 4 and 5 of product 7 get item:4 and item:5, where offerKey would give both the
 * same. A quantity that is missing or 0 becomes 1, and the first description that is not empty
 * serves as the name.
 */
function storedLine(item: Fields, sale: Fields): GoodsLine {
  return {
    key: `item:${item.id}`,
    productId: idOf(item.product_id),
    name: [item.description, item.name, item.product_name].map(textOf).find(Boolean) ?? 'Produto',
    hint: textOf(item.product_status_label) || available(item.stock),
    unit: textOf(item.unit) || 'UN',
    quantity: numberOf(item.quantity) || 1,
    unitPrice: priceBeforeSurcharge(sale, item),
  }
}

/** What takes more than a quantity to say what leaves the shelf is sold anew. The service would refuse it after the PIN. */
function newLine({ key, productId, variantId, name, unit, unitPrice, stock, product }: Offer): GoodsLine | undefined {
  // Both checks are needed: offersOf makes no sizes for a product with fraction sale, so its offer
  // has no variantId and only the flag gives it away.
  if (variantId || isSet(product.fraction_sale_enabled)) {
    warn(`${name}: para vender variações ou frações, cancele a venda e refaça os itens.`)
    return undefined
  }
  // offersOf looks at the plain price alone, so a running promotion is applied here: a price of 10
  // with an effective price of 8 makes a line at 8.
  const price = product.promotion_active ? numberOf(product.effective_price) : unitPrice
  return { key, productId, name, hint: available(stock), unit, quantity: 1, unitPrice: price }
}
