import { useState } from 'react'
import { type Fields, listOf, textOf } from '../../../../common/fields'
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { ChoiceField } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Loading } from '../../../shell/kit/lists/Loading'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'
import { labelOf } from '../../../shell/words/labels'
import { orderDecisionLabels } from '../../../shell/words/orders/labels'
import { askMarketplace } from '../ask'
import { useAskedAgain } from '../use-asked-again'

const isRefund = ({ kind }: Fields): boolean => kind === 'refund'
const isPending = ({ state }: Fields): boolean => state === 'pending'

/** Customers of 99Food who want their order cancelled or their money back: the shop decides, within the time it has. */
export function MarketplaceRequests() {
  const { answer, error, reload } = useAskedAgain('requests')
  const { busy, run, failure } = useRun()
  const [opened, setOpened] = useState('')
  const rows = listOf(answer?.rows)
  // One that was answered meanwhile, here or elsewhere, is decided.
  const request = rows.find(row => textOf(row.id) === opened && isPending(row))

  const decide = (decision: Fields) =>
    run('decide', async () => {
      try {
        const { message, unanswered } = await askMarketplace('request-response', decision)
        notify(textOf(message), unanswered ? 'warning' : 'success')
        setOpened('')
      } finally {
        reload()
      }
    })

  return (
    <section className="marketplace-requests">
      <Head
        title="Cancelamentos e reembolsos solicitados pelo cliente"
        below="A loja precisa habilitar o recebimento dessas solicitações na 99Food. Responda dentro do prazo informado pelo canal. A resposta não altera o pagamento local por conta própria."
      />
      <Notice type="error">{error || failure.message}</Notice>
      {!answer && !error && <Loading />}
      {answer && rows.length === 0 && <EmptyState title="Nenhuma solicitação recebida nesta empresa." text="" />}
      <ul className="bill">
        {rows.map(row => (
          <li key={textOf(row.id)}>
            <span className="two">
              {isRefund(row) ? 'Reembolso' : 'Cancelamento'} • Pedido {textOf(row.orderId)}
              <small>{textOf(row.reason)}</small>
            </span>
            <Tag type={isPending(row) ? 'warning' : undefined}>
              {labelOf(orderDecisionLabels, textOf(row.state)) ?? textOf(row.state)}
            </Tag>
            {isPending(row) && <Button onClick={() => setOpened(textOf(row.id))}>Revisar solicitação</Button>}
          </li>
        ))}
      </ul>
      {request && (
        <DecisionDialog
          key={opened}
          request={request}
          busy={!!busy}
          error={failure.message}
          onClose={() => setOpened('')}
          onDecide={decide}
        />
      )}
    </section>
  )
}

function DecisionDialog({
  request,
  busy,
  error,
  onClose,
  onDecide,
}: {
  request: Fields
  busy: boolean
  error: string
  onClose(): void
  onDecide(decision: Fields): void
}) {
  const [answer, setAnswer] = useState('')
  const [reasonId, setReasonId] = useState('')
  const [customReason, setCustomReason] = useState('')
  const refuses = answer === 'refuse'
  const isReady = answer !== '' && (!refuses || reasonId !== '')
  const reasons = listOf(request.reasons).map(
    reason =>
      [
        textOf(reason.base_reason_id) || textOf(reason.reason),
        textOf(reason.base_reason) || textOf(reason.reason),
      ] as const,
  )
  return (
    <Dialog
      title={`Decisão para o pedido ${textOf(request.orderId)}`}
      wide
      busy={busy}
      onClose={onClose}
      onSubmit={() => isReady && onDecide({ id: request.id, agree: !refuses, reasonId, customReason })}
      actions={
        <DialogActions busy={busy && 'Enviando…'} disabled={!isReady} cancelLabel="Voltar" onCancel={onClose}>
          Confirmar e enviar decisão
        </DialogActions>
      }
    >
      <Notice type="error">{error}</Notice>
      <ChoiceField
        label="Resposta"
        value={answer}
        choices={[
          ['', 'Selecione'],
          ['agree', `Aceitar a solicitação de ${isRefund(request) ? 'reembolso' : 'cancelamento'}`],
          ['refuse', 'Recusar a solicitação'],
        ]}
        onChange={value => {
          setAnswer(value)
          setReasonId('')
        }}
      />
      {refuses && (
        <ChoiceField
          label="Motivo fornecido pela 99Food"
          value={reasonId}
          choices={[['', 'Selecione'], ...reasons]}
          onChange={setReasonId}
        />
      )}
      {refuses && isRefund(request) && (
        <Field label="Complemento do motivo">
          <textarea
            className="input"
            rows={3}
            maxLength={500}
            value={customReason}
            onChange={event => setCustomReason(event.target.value)}
          />
        </Field>
      )}
      <small className="quiet">
        Confira a decisão antes de enviar. Aceitar um reembolso autoriza a 99Food a seguir com a devolução solicitada.
      </small>
    </Dialog>
  )
}
