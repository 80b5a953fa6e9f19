/*
 * Shows one message with its status and whatever stands against it, and offers what can be done.
 * Sending, printing, saving and copying all pass through one `useSteps`, so only one of them runs
 * at a time; what the work answers is told as a notice, and what it throws becomes `failure`.
 * After an attempt to send, `onTried` has the list read again, and the new status comes back
 * through `message`. Where a remedy is known, a button leads to the tutor's form or to the rule of
 * the event.
 */
import { Copy, FileDown, Printer, X } from 'lucide-react'
import type { Ref } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { petStatusLabel } from '../../common/status-labels'
import { reasonOf } from '../../common/unsent-message'
import type { NotificationListRow } from '../../main/messages/list'
import type { Petshop } from '../frame/use-petshop'
import { useSteps } from '../frame/use-steps'
import { Bill } from '../papers/PaperColumn'
import { printPaper, savePaper } from '../papers/paper'
import { canBeProcessed, channelName, remedyOf, toWhom } from './message'

/**
 * A refused send comes as an answer with `ok` false. Throwing its message makes it a failure like
 * any other, so `step` shows it in the column and does not report success.
 */
async function process(id: number): Promise<string> {
  const answer = await rendererApi.invoke('petshop:notification:send', { id })
  if (!answer.ok) throw new Error(answer.message)
  return 'Comunicação processada.'
}

/**
 * The words are asked for by id and then handed to the clipboard. If either call rejects, `step`
 * tells the error, and success is told only after both.
 */
async function copy(id: number): Promise<string> {
  const { text } = await rendererApi.invoke('petshop:notification:copy', { id })
  await rendererApi.invoke('clipboard:write', { text })
  return 'Mensagem copiada.'
}

/** Other ways to the tutor, where WhatsApp is none. */
const others = [
  { id: 'print', label: 'Imprimir alternativa', icon: Printer, work: (id: number) => printPaper('notification', id) },
  { id: 'pdf', label: 'Gerar PDF', icon: FileDown, work: (id: number) => savePaper('notification', id) },
  { id: 'copy', label: 'Copiar alternativa', icon: Copy, work: copy },
] as const

/** One message: its words, what became of it, and what can be done about that. */
export function MessageColumn({
  message,
  screen,
  corner,
  onRule,
  onTried,
  onClose,
}: {
  message: NotificationListRow
  screen: Petshop
  corner: Ref<HTMLButtonElement>
  /** What became of it stands in the list. */
  onTried(): void
  /** Leads to the rule of this event. */
  onRule(event: string): void
  onClose(): void
}) {
  const { id, customer_id: customerId, title, status, channel, created_at, sent_at, attempts, recipient } = message
  // The title goes before the answer when this column is gone by the time the work ends.
  // `QueueView` keys the column by message id, so choosing another message does unmount it.
  const { busy, step, failure } = useSteps(title)
  // When false, "Processar" is disabled and the status label beside it says why. A running step
  // disables it as well.
  const waits = canBeProcessed(message)
  const remedy = remedyOf(message)
  // A failed send may bring back the very words that already stand here as the reason. They are
  // then shown once, as the warning, and `failure` is left out.
  const reason = reasonOf(message)
  return (
    <>
      <section className="aside petshop-message" aria-label="Comunicação escolhida">
        <Head above={petStatusLabel(status)} title={title} below={`${toWhom(message)} • ${channelName(channel)}`}>
          <IconButton icon={X} label="Fechar" onClick={onClose} />
        </Head>
        <Notice type="warning">{reason}</Notice>
        <Notice type="error">{failure !== reason && failure}</Notice>
        {remedy === 'tutor' && customerId && (
          <Button onClick={() => screen.open({ kind: 'tutor', id: customerId })}>Editar tutor</Button>
        )}
        {remedy === 'rule' && <Button onClick={() => onRule(message.event_code)}>Configurar regra</Button>}
        <p className="petshop-words">{message.message}</p>
        <Bill
          lines={[
            ['Destinatário', recipient],
            ['Criada', formatDateTimeShort(created_at)],
            ['Enviada', sent_at && formatDateTimeShort(sent_at)],
            ['Tentativas', attempts > 0 && attempts],
          ]}
        />
        <Keys
          label="Esta comunicação"
          keys={others.map(({ work, ...key }) => ({ ...key, disabled: busy !== '' }))}
          onPress={key => step(key, () => others.find(other => other.id === key)!.work(id))}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={busy === 'send'}
        disabled={!waits || busy !== ''}
        hint={waits ? undefined : petStatusLabel(status)}
        onClick={() => step('send', () => process(id).finally(onTried))}
      >
        Processar
      </NextStep>
    </>
  )
}
