/*
 * Collects products in a dialog and, on submit, puts them on the purchase list with one request
 * after the other. Until then they live only in `goods`. Each one that is accepted leaves `goods`,
 * and the list that came back goes to the parent at once, so a refusal midway leaves just the rest
 * for the next try. The supplier and the note of the form apply to all of them.
 */
import '../../../assets/styles/corrections.css'
import { useState } from 'react'
import type { PurchaseListData } from '../../../main/stock/purchase-list/types'
import { CashForm496 } from '../../cash/form/CashForm496'
import { escapeFromFigure, leadToSearch } from '../../sales/actions/goods/GoodsDialog'
import { GoodsSearch } from '../../sales/actions/goods/GoodsSearch'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { SupplierField } from '../suppliers/SupplierField'
import { WantedRoll } from './WantedRoll'
import { costOfWanted, type Wanted, wantedFrom, withOneMore } from './wanted'

/** Puts products on the shop's own list: found by name, or read one after the other along the shelves. */
export function AddDialog({
  onClose,
  onAdded,
  onDone,
}: {
  onClose(): void
  /**
   * Called after each product that was accepted, so the parent is up to date even if a later one
   * is refused.
   */
  onAdded(list: PurchaseListData): void
  /**
   * Called once, after the last product went through. A refusal keeps the dialog open instead.
   */
  onDone(): void
}) {
  const [goods, setGoods] = useState<readonly Wanted[]>([])
  const { busy, run, failure } = useRun()

  // The requests wait for each other, and the first refusal ends the loop. Its message is given
  // the product's name, as the form could not otherwise tell which of several was meant.
  function add(values: FormData) {
    if (!goods.length) return notify('Pesquise e selecione um produto.', 'error')
    run('add', async () => {
      const text = (name: string) => String(values.get(name) ?? '')
      for (const { key, name, productId, variantId, quantity } of goods) {
        const addition = { productId, variantId, quantity, supplierId: text('supplier'), note: text('note') }
        const list = await rendererApi.invoke('purchase-list:add', addition).catch(refusal => {
          throw new Error(`${name}: ${errorMessage(refusal)}`)
        })
        // What is on the list already is not planned anew with the next try.
        setGoods(now => now.filter(other => other.key !== key))
        onAdded(list)
      }
      // `goods` is still the array from the moment of submitting, although the state has been
      // emptied since. Three products give "3 produtos"; if one of them went through before a
      // refusal, the next try counts 2.
      notify(goods.length > 1 ? `${goods.length} produtos adicionados à lista` : 'Produto adicionado à lista')
      onDone()
    })
  }

  async function close() {
    // Only a collection of two or more is worth a question; with one product or none the dialog
    // closes at once.
    if (goods.length > 1 && !(await confirmAction(`Descartar os ${goods.length} produtos que faltam adicionar?`)))
      return
    onClose()
  }

  return (
    <CashForm496
      title="Adicionar à lista de compras"
      extraWide
      className="goods-dialog"
      busy={!!busy}
      onClose={close}
      onSubmit={add}
      onKeyDownCapture={leadToSearch}
      onKeyDown={escapeFromFigure}
      submit={{
        shortcut: 'Ctrl+Enter',
        busy: busy && 'Adicionando...',
        disabled: !goods.length,
        hint: `${goods.length} produto(s) • custo estimado ${moneyText(costOfWanted(goods))}`,
        children: 'Adicionar',
      }}
      entry={<WantedRoll goods={goods} onChange={setGoods} />}
    >
      <Notice of={{ error: failure.message }} />
      <fieldset className="fields" disabled={!!busy}>
        <SupplierField name="supplier" emptyLabel="Do cadastro do produto" />
        <Field label="Observação">
          <input className="input" name="note" maxLength={500} autoComplete="off" />
        </Field>
      </fieldset>
      <GoodsSearch
        most={30}
        stockLabel="estoque"
        autoFocus
        onPick={offer => {
          const found = wantedFrom(offer)
          // Goods for which wantedFrom gives nothing are turned away with a notice. The others are
          // merged into the current state, so quick picks in a row build on one another.
          if (found) setGoods(now => withOneMore(now, found))
          else notify(`${offer.name}: serviços não se compram para o estoque.`, 'warning')
        }}
      />
    </CashForm496>
  )
}
