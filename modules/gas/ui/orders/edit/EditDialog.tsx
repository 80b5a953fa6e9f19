import '../../../../../ui/quotes/quotes.css'
import { useState } from 'react'
import { toCents } from '../../../../../common/money'
import { rendererApi } from '../../../../../ui/shell/client'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { Dialog } from '../../../../../ui/shell/kit/dialogs/Dialog'
import { mayLeave } from '../../../../../ui/shell/kit/dialogs/may-leave'
import { Notice } from '../../../../../ui/shell/kit/notices/Notice'
import { isChanged } from '../../../../../ui/shell/kit/record/record'
import { formatCents } from '../../../../../ui/shell/words/formats'
import type { Deliveries } from '../../frame/use-deliveries'
import { methodCodeOf, type Order } from '../order'
import { CustomerStep } from './CustomerStep'
import { type Draft, draftOf, totalCents } from './draft'
import { GoodsStep } from './GoodsStep'
import { TermsStep } from './TermsStep'

/** Changes an order that still waits and is not paid: who gets it, what is in it and how it is paid. */
export function EditDialog({ screen, order }: { screen: Deliveries; order: Order }) {
  const { busy, failure, closeLayer, openLayer } = screen
  // As it was opened: what somebody else changes meanwhile is refused, and never written over.
  const [opened] = useState(order)
  const methods = screen.found?.methods ?? []
  const [first] = useState<Draft>(() => ({ ...draftOf(order), methodCode: methodCodeOf(order, methods) }))
  const [draft, setDraft] = useState(first)
  const edit = (change: Partial<Draft>) => setDraft(before => ({ ...before, ...change }))
  const total = totalCents(draft, opened.discount_cents)

  async function save() {
    const { items, changeFor, customer, customerId, ...rest } = draft
    const saved = await screen.step('edit', opened, {
      looksAt: order => order.version,
      send(version) {
        if (!customerId) throw new Error('Busque e selecione um cliente ou cadastre um novo.')
        return rendererApi.invoke('gas:save', {
          ...rest,
          id: opened.id,
          version,
          requestId: opened.request_id,
          customerId,
          customer: { ...customer, id: customerId },
          changeFor: changeFor ?? '',
          items: items.filter(({ charge }) => !charge),
        })
      },
      // What was added may come in a container that is charged for.
      told: ({ number, total_cents }) =>
        `Pedido ${number} salvo.${total_cents === total ? '' : ` Total com vasilhames: ${formatCents(total_cents)}.`}`,
    })
    if (saved?.payment_timing === 'now' && !saved.sale_id) openLayer({ kind: 'receive', completes: false })
  }

  async function leave() {
    if (busy) return
    if (await mayLeave(isChanged(draft, first), 'neste pedido')) closeLayer()
  }

  return (
    <Dialog
      title={`Editar ${order.number}`}
      extraWide
      className="delivery-edit"
      busy={busy !== ''}
      onEscape={leave}
      onClose={closeLayer}
      onSubmit={save}
      actions={
        <>
          <p className="two">
            <small>Total do pedido</small>
            <b>{formatCents(total)}</b>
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
        <GoodsStep draft={draft} edit={edit} fractions={opened.checkout_json !== ''} />
        <TermsStep
          methods={methods}
          draft={draft}
          edit={edit}
          change={draft.changeFor === null ? -1 : toCents(draft.changeFor) - total}
        />
      </div>
    </Dialog>
  )
}
