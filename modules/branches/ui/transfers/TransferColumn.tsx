/*
 * Shows one transfer and leads this company through its share of it. The column holds the goods,
 * the notices and the cancelling of what has not left yet; the button below offers the one next
 * step. Cancelling, departure and receipt take the same path: a question is put into state, and
 * its yes runs `step` of the shared screen, which makes the call and then reads the overview and
 * the transfer anew. What can be done follows from the status, from which company is open and from
 * whether there is a plan for receiving.
 */
import { List, ListChecks, X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import type { TransferDetail } from '../../main/transfers/detail'
import type { ReceivePlan } from '../../main/transfers/receive'
import { type Question, QuestionDialog } from '../frame/Question'
import type { Branches, OpenTransfer } from '../frame/use-branches'
import { TransferLines } from './TransferLines'
import { productCount, shortCode, statusWords } from './words'

type Props = { screen: Branches; transfer: OpenTransfer; corner: Ref<HTMLButtonElement> }

/** One transfer: its goods in both companies, and the one thing that this company can do now. */
export function TransferColumn({
  screen,
  transfer,
  corner,
  wide,
  onWiden,
  onClose,
}: Props & {
  /** The goods stand where the list was. */
  wide: boolean
  /**
   * The owner keeps this state, because it is the owner who gives up the place of the list; the
   * column only stops showing the goods itself.
   */
  onWiden(wide: boolean): void
  onClose(): void
}) {
  const { own, busy, step, failure } = screen
  const { detail, plan, refusal } = transfer
  const { id, status } = detail
  // Whoever has counted the goods has done so for what stood there: another choice is another look.
  const [checked, check] = useState<ReceivePlan>()
  // One question at a time, put here by the column's own cancelling as well as by the button
  // below.
  const [question, ask] = useState<Question>()
  // In these two states no goods have left, so the transfer can still be cancelled; afterwards the
  // key is gone.
  const open = ['draft', 'requested'].includes(status)

  const cancel = () =>
    ask({
      title: 'Cancelar pedido',
      text: 'O pedido será cancelado sem movimentar estoque.',
      // The name handed to `step` is the one that the error notice looks for in `failure.of`, so
      // both have to change together.
      onYes: () => step('cancel', () => rendererApi.invoke('branches:cancel', { id })),
    })

  // The tick is no flag but the plan that was checked, compared by identity. A refresh or another
  // match brings a new plan object, and the tick falls away without anybody resetting it.
  return (
    <>
      <section className="aside branch-transfer" aria-label="Conferência da remessa">
        <Head
          above={`Remessa ${shortCode(id)} • ${formatDateTimeShort(detail.createdAt)}`}
          // The list below may end with a whole line, and go on.
          title={`${productCount(detail.lines.length)}: ${detail.sourceName} → ${detail.destinationName}`}
          below={`${statusWords[status]} • criada por ${detail.createdBy.name}`}
        >
          <IconButton icon={X} label="Fechar" onClick={onClose} />
        </Head>
        {detail.note && <p>{detail.note}</p>}
        <Notice type="error">
          {['dispatch', 'receive', 'cancel', 'match'].includes(failure.of) && failure.message}
        </Notice>
        {!wide && <TransferLines screen={screen} transfer={transfer} />}
        <Moments of={detail} />
        {refusal && <Notice>{refusal}</Notice>}
        {open && detail.source !== own && <Notice>Entre na empresa de origem para autorizar a saída.</Notice>}
        {status === 'transit' && !plan && (
          <Notice>Os itens estão em trânsito. Entre na loja de destino para conferir e receber.</Notice>
        )}
        {plan && (
          <>
            <p className="remark">
              Confira as quantidades físicas. O recebimento é integral; se houver diferença, mantenha a remessa em
              trânsito até a conferência com a origem.
            </p>
            <Check checked={checked === plan} onChange={on => check(on ? plan : undefined)} long>
              Conferi todos os produtos e as quantidades recebidas
            </Check>
          </>
        )}
        <p className="remark">Este registro é um controle interno de estoque. Ele não emite documento fiscal.</p>
        <Keys
          label="Esta remessa"
          keys={[
            wide
              ? { id: 'lines', label: 'Voltar à lista', icon: List }
              : { id: 'lines', label: 'Ver todos os itens', icon: ListChecks },
            ...(open ? [{ id: 'cancel', label: 'Cancelar pedido', icon: X, disabled: busy !== '' }] : []),
          ]}
          onPress={key => (key === 'lines' ? onWiden(!wide) : cancel())}
        />
      </section>
      <Step screen={screen} transfer={transfer} checked={checked === plan} corner={corner} onAsk={ask} />
      {question && <QuestionDialog of={question} onClose={() => ask(undefined)} />}
    </>
  )
}

/**
 * Shows nothing before the departure. The receipt is a second line under it and does not appear on
 * its own.
 */
const Moments = ({ of: { dispatchedAt, dispatchedBy, receivedAt, receivedBy } }: { of: TransferDetail }) =>
  dispatchedAt && (
    <p className="remark">
      Saída: {formatDateTimeShort(dispatchedAt)} • {dispatchedBy?.name}
      {receivedAt && <br />}
      {receivedAt && `Recebimento: ${formatDateTimeShort(receivedAt)} • ${receivedBy?.name}`}
    </p>
  )

/**
 * Tries three cases in order: departure, where this company is the source and nothing has left
 * yet; receipt, where there is a plan; and otherwise the way to a new transfer. A plan is read
 * only for goods in transit to the own company, so its presence answers status and destination in
 * one.
 */
function Step({
  screen,
  transfer,
  checked,
  corner,
  onAsk,
}: Props & { checked: boolean; onAsk(question: Question): void }) {
  const { own, found, opening, step } = screen
  const { detail, plan } = transfer
  const { id, status, lines, source, sourceName } = detail
  const next = { ref: corner, shortcut: 'Ctrl+Enter' }
  // Before the overview is there `isHost` is undefined and counts as no, which keeps the departure
  // locked until it is known.
  const atHost = found?.isHost === true
  // Whoever has chosen another one, and is faster than the answer, means that one.
  const waits = screen.busy !== '' || (opening !== '' && opening !== id)

  // Only asks; stock is touched by the call inside `onYes`, and that runs after the dialog has
  // been confirmed.
  const dispatch = () =>
    onAsk({
      title: 'Confirmar saída do estoque',
      text: `A saída de ${lines.length} produto(s) será registrada em ${sourceName}. O destino ainda precisará confirmar o recebimento.`,
      onYes: () => step('dispatch', () => rendererApi.invoke('branches:dispatch', { id })),
    })
  const receive = () =>
    onAsk({
      title: 'Confirmar entrada na filial',
      text: 'O estoque será somado uma única vez. Os produtos ausentes serão cadastrados com seu fornecedor principal.',
      // The choices made line by line go along, since the plan on the screen was worked out with
      // them. For example, `{ 12: 0, 15: 88 }` means a new record for product 12, while the goods
      // of product 15 go to record 88.
      onYes: () =>
        step('receive', () =>
          rendererApi.invoke('branches:receive', { id, matches: transfer.matches, confirmed: true }),
        ),
    })

  if (['draft', 'requested'].includes(status) && source === own) {
    // One line with an error holds back the whole departure. The hint then names the first such
    // product, which goes before the remark about the Host and the plain count.
    const blocked = lines.find(({ previewError }) => previewError)
    return (
      <NextStep
        {...next}
        busy={screen.busy === 'dispatch'}
        disabled={!atHost || blocked !== undefined || waits}
        hint={blocked ? blocked.name : atHost ? `${lines.length} produto(s)` : 'No computador Host desta empresa'}
        onClick={dispatch}
      >
        Confirmar saída
      </NextStep>
    )
  }
  if (plan) {
    // Decisions come before the tick. With two lines in error the hint reads 'Faltam 2 decisões',
    // with one 'Falta 1 decisão'; with none it asks for the check of the quantities, and only
    // after that is the button free.
    const open = plan.lines.filter(({ error }) => error).length
    return (
      <NextStep
        {...next}
        busy={screen.busy === 'receive'}
        disabled={open > 0 || !checked || waits}
        hint={
          open === 1
            ? 'Falta 1 decisão'
            : open
              ? `Faltam ${open} decisões`
              : checked
                ? 'O estoque existente será somado'
                : 'Confira as quantidades'
        }
        onClick={receive}
      >
        Confirmar recebimento
      </NextStep>
    )
  }
  // Reached when this company has nothing to do for the transfer, for instance while the goods
  // travel to another company or when the plan was refused. It only changes the part, so it does
  // not wait for running work.
  return (
    <NextStep {...next} onClick={() => screen.show('stock')}>
      Nova transferência
    </NextStep>
  )
}
