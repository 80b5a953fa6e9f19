/*
 * Holds an edited copy of one order and sends it back as a whole when the form is submitted. The
 * draft lives here as state; the three steps get it together with `edit`, so a change in one of
 * them runs through this component and reaches the others with the next render. The total is
 * worked out anew from the draft and the order as it was opened. Saving goes through
 * `screen.step`, whose `send` refuses a draft without a customer or with the container question
 * still open, and a refusal shows in the notice on top.
 */
import '../../../../../ui/quotes/quotes.css'
import { useRef, useState } from 'react'
import { currency, toCents } from '../../../../../common/money'
import { rendererApi } from '../../../../../ui/shell/client'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { Dialog } from '../../../../../ui/shell/kit/dialogs/Dialog'
import { mayLeave } from '../../../../../ui/shell/kit/dialogs/may-leave'
import { leadToNextField } from '../../../../../ui/shell/kit/fields/next-field'
import { Notice } from '../../../../../ui/shell/kit/notices/Notice'
import { isChanged } from '../../../../../ui/shell/kit/record/record'
import { formatCents } from '../../../../../ui/shell/words/formats'
import type { Deliveries } from '../../frame/use-deliveries'
import { methodCodeOf, type Order } from '../order'
import { CustomerStep } from './CustomerStep'
import { addedContainers, type Draft, draftOf, goodsOf, totalOf } from './draft'
import { GoodsStep } from './GoodsStep'
import { TermsStep } from './TermsStep'

/** Changes an order that still waits and is not paid: who gets it, what is in it and how it is paid. */
export function EditDialog({ screen, order }: { screen: Deliveries; order: Order }) {
  const { busy, failure, closeLayer, openLayer } = screen
  // As it was opened: what somebody else changes meanwhile is refused, and never written over.
  const [opened] = useState(order)
  // Empty until the screen has found its data; `methodCodeOf` then keeps the code that the order
  // has.
  const methods = screen.found?.methods ?? []
  // Worked out once, on the first render, and kept as what `isChanged` compares with. A method
  // that was switched off is replaced here already, so that replacement doesn't count as something
  // the user changed.
  const [first] = useState<Draft>(() => ({ ...draftOf(order), methodCode: methodCodeOf(order, methods) }))
  const [draft, setDraft] = useState(first)
  // Builds on the latest draft and not on the rendered one, so two changes before the next render
  // both stay.
  const edit = (change: Partial<Draft>) => setDraft(before => ({ ...before, ...change }))
  const total = totalOf(opened, draft)
  // Only an empty answer asks, and only while something added has a container with a price. Taking
  // that product out again lets the order be saved without an answer.
  const asksContainers = draft.containers === '' && addedContainers(draft) > 0
  const question = useRef<HTMLFieldSetElement>(null)

  async function save() {
    // The focus moves first, but the step runs all the same: the message for the user is thrown
    // inside `send`.
    if (asksContainers) question.current?.focus()
    // What is pulled out here is sent in another form or not at all. The answer on containers
    // travels as `withContainer` on each line of goods.
    const { items, containers, changeFor, customer, customerId, ...rest } = draft
    const saved = await screen.step('edit', opened, {
      looksAt: order => order.version,
      send(version) {
        // The draft holds 0 where the order has no customer.
        if (!customerId) throw new Error('Busque e selecione um cliente ou cadastre um novo.')
        if (asksContainers) throw new Error('Escolha se o cliente pagou o vasilhame antes de salvar o pedido.')
        return rendererApi.invoke('gas:save', {
          ...rest,
          id: opened.id,
          version,
          requestId: opened.request_id,
          customerId,
          customer: { ...customer, id: customerId },
          changeFor: changeFor ?? '',
          items: goodsOf(items),
        })
      },
      // Of many the catalog may ask less for each.
      told: ({ number, total_cents }) =>
        `Pedido ${number} salvo.${total_cents === toCents(total) ? '' : ` Total: ${formatCents(total_cents)}.`}`,
    })
    // Nothing opens when no order came back, or when it has a sale already.
    if (saved?.payment_timing === 'now' && !saved.sale_id) openLayer({ kind: 'receive', completes: false })
  }

  async function leave() {
    if (busy) return
    // Compares with the first draft, so a change that was undone by hand needs no question.
    if (await mayLeave(isChanged(draft, first), 'neste pedido')) closeLayer()
  }

  // The terms get the change in cents: a total of 115 with 150 to be changed gives 15000 - 11500 =
  // 3500. Where no amount was entered they get -1.
  return (
    <Dialog
      title={`Editar ${order.number}`}
      extraWide
      className="delivery-edit"
      busy={busy !== ''}
      onEscape={leave}
      onKeyDown={leadToNextField}
      onClose={closeLayer}
      onSubmit={save}
      actions={
        <>
          <p className="two">
            <small>Total do pedido</small>
            <b>{currency(total)}</b>
          </p>
          <Button onClick={closeLayer} disabled={busy !== ''}>
            Voltar
          </Button>
          <Button
            look="primary"
            type="submit"
            busy={busy === 'edit' && 'Salvando…'}
            disabled={busy !== '' || !draft.customerId || !draft.items.length}
          >
            Salvar pedido
          </Button>
        </>
      }
    >
      <Notice type="error">{failure.of === 'edit' && failure.message}</Notice>
      <CustomerStep screen={screen} draft={draft} edit={edit} />
      <div>
        <GoodsStep draft={draft} edit={edit} fromTill={opened.checkout_json !== ''} question={question} />
        <TermsStep
          methods={methods}
          draft={draft}
          edit={edit}
          change={draft.changeFor === null ? -1 : toCents(draft.changeFor) - toCents(total)}
        />
      </div>
    </Dialog>
  )
}
