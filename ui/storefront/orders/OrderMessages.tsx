import './counter.css'
import { useState } from 'react'
import { type Fields, idOf, listOf, textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import { usePush } from '../../shell/layout/live/use-push'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import { onShopClock } from '../../shell/words/shop-clock'

/** What customer and shop wrote about one order. */
export function OrderMessages({ order, onClose }: { order: Fields; onClose(): void }) {
  const id = idOf(order.id)
  const read = useRequest('storefront:order-messages', { id })
  const [news, setNews] = useState<Fields[]>()
  const [message, setMessage] = useState('')
  const { busy, run, failure } = useRun()
  usePush('storefront:order-messages-updated', answer => {
    if (answer.id === id) setNews(listOf(answer.rows))
  })
  const known: Fields = read.data ?? {}
  const rows = news ?? listOf(known.rows)
  const send = () =>
    run('send', async () => {
      const answer: Fields = await rendererApi.invoke('storefront:send-order-message', { id, message: message.trim() })
      setNews(listOf(answer.rows))
      // What was typed meanwhile is the next message.
      setMessage(typed => (typed === message ? '' : typed))
    })
  return (
    <Dialog
      title={`Mensagens • ${textOf(order.customer_name)}`}
      topLayer
      onClose={onClose}
      onSubmit={() => message.trim() && send()}
      actions={
        <DialogActions cancelLabel="Fechar" onCancel={onClose} busy={busy && 'Enviando...'} disabled={!message.trim()}>
          Enviar
        </DialogActions>
      }
    >
      <div className="store-messages">
        <ol aria-live="polite">
          {rows.map((row, at) => (
            <li key={textOf(row.id) || at} data-own={row.sender === 'store' || undefined}>
              <small className="quiet">
                {row.sender === 'store' ? 'Loja' : 'Cliente'} • {timeOf(row)}
              </small>
              <p>{textOf(row.message) || textOf(row.body)}</p>
            </li>
          ))}
        </ol>
      </div>
      {!rows.length && !read.busy && <p className="quiet">Nenhuma mensagem neste pedido.</p>}
      <Notice of={read} />
      <Field label="Responder" error={failure.message} full>
        <textarea
          className="input"
          rows={3}
          autoFocus
          value={message}
          onChange={event => setMessage(event.target.value)}
        />
      </Field>
    </Dialog>
  )
}

function timeOf({ created_at }: Fields): string {
  const at = onShopClock(textOf(created_at))
  return Number.isNaN(at.getTime()) ? '' : at.toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' })
}
