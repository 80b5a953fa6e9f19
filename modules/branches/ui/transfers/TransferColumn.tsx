import { X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { confirmAction } from '../../../../ui/shell/kit/dialogs/confirm-action'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import type { TransferDetail } from '../../main/transfers/detail'
import type { PlannedLine } from '../../main/transfers/receive'
import type { Branches, OpenTransfer } from '../frame/use-branches'
import { ChooseProduct } from './ChooseProduct'
import { TransferLines } from './TransferLines'
import { shortCode, statusWords } from './words'

type Props = { screen: Branches; transfer: OpenTransfer; corner: Ref<HTMLButtonElement> }

/** One transfer: its goods in both companies, and the one thing that this company can do now. */
export function TransferColumn({ screen, transfer, corner }: Props) {
  const { busy, step, failure } = screen
  const { detail, plan, refusal } = transfer
  const { id, status } = detail
  const [checked, check] = useState(false)
  const [choosing, choose] = useState<PlannedLine>()
  const open = ['draft', 'requested'].includes(status)

  async function cancel() {
    if (!(await confirmAction('O pedido será cancelado sem movimentar estoque.'))) return
    step('cancel', () => rendererApi.invoke('branches:cancel', { id }))
  }

  return (
    <>
      <section className="aside branch-transfer" aria-label="Conferência da remessa">
        <Head
          above={`Remessa ${shortCode(id)} • ${formatDateTimeShort(detail.createdAt)}`}
          title={`${detail.sourceName} → ${detail.destinationName}`}
          below={`${statusWords[status]} • criada por ${detail.createdBy.name}`}
        >
          <IconButton icon={X} label="Fechar" onClick={screen.closeTransfer} />
        </Head>
        {detail.note && <p>{detail.note}</p>}
        <Notice type="error">
          {['dispatch', 'receive', 'cancel', 'match'].includes(failure.of) && failure.message}
        </Notice>
        <TransferLines detail={detail} plan={plan} busy={busy !== ''} onChoose={choose} />
        <Moments of={detail} />
        {refusal && <Notice>{refusal}</Notice>}
        {plan && (
          <Check checked={checked} onChange={check} long>
            Conferi todos os produtos e as quantidades recebidas
          </Check>
        )}
        {open && (
          <Keys
            label="Esta remessa"
            keys={[{ id: 'cancel', label: 'Cancelar pedido', icon: X, disabled: busy !== '' }]}
            onPress={cancel}
          />
        )}
      </section>
      <Step screen={screen} transfer={transfer} checked={checked} corner={corner} />
      {choosing && (
        <ChooseProduct
          screen={screen}
          line={choosing}
          onClose={() => choose(undefined)}
          onChosen={async target => {
            check(false)
            if (await screen.match(choosing.productId, target)) choose(undefined)
          }}
        />
      )}
    </>
  )
}

const Moments = ({ of: { dispatchedAt, dispatchedBy, receivedAt, receivedBy } }: { of: TransferDetail }) => (
  <p className="quiet">
    {dispatchedAt && `Saída: ${formatDateTimeShort(dispatchedAt)} • ${dispatchedBy?.name}`}
    {receivedAt && <br />}
    {receivedAt && `Recebimento: ${formatDateTimeShort(receivedAt)} • ${receivedBy?.name}`}
  </p>
)

function Step({ screen, transfer, checked, corner }: Props & { checked: boolean }) {
  const { own, found, busy, step } = screen
  const { detail, plan } = transfer
  const { id, status, lines, source, sourceName } = detail
  const next = { ref: corner, shortcut: 'Ctrl+Enter' }
  const atHost = found?.isHost === true

  async function dispatch() {
    const sure = await confirmAction(
      `A saída de ${lines.length} produto(s) será registrada em ${sourceName}. O destino ainda precisará confirmar o recebimento.`,
    )
    if (sure) step('dispatch', () => rendererApi.invoke('branches:dispatch', { id }))
  }
  async function receive() {
    const sure = await confirmAction(
      'O estoque será somado uma única vez. Os produtos ausentes serão cadastrados com seu fornecedor principal.',
    )
    if (sure)
      step('receive', () => rendererApi.invoke('branches:receive', { id, matches: transfer.matches, confirmed: true }))
  }

  if (['draft', 'requested'].includes(status) && source === own) {
    const blocked = lines.find(({ previewError }) => previewError)
    return (
      <NextStep
        {...next}
        busy={busy === 'dispatch'}
        disabled={!atHost || blocked !== undefined || busy !== ''}
        hint={blocked ? blocked.name : atHost ? `${lines.length} produto(s)` : 'No computador Host desta empresa'}
        onClick={dispatch}
      >
        Confirmar saída
      </NextStep>
    )
  }
  if (plan) {
    const open = plan.lines.filter(({ error }) => error).length
    return (
      <NextStep
        ref={corner}
        busy={busy === 'receive'}
        disabled={open > 0 || !checked || busy !== ''}
        hint={
          open ? `Faltam ${open} decisão(ões)` : checked ? 'O estoque existente será somado' : 'Confira as quantidades'
        }
        onClick={receive}
      >
        Confirmar recebimento
      </NextStep>
    )
  }
  const waits: Partial<Record<typeof status, string>> = {
    draft: 'Entre na empresa de origem para autorizar a saída.',
    requested: 'Entre na empresa de origem para autorizar a saída.',
    transit: 'Entre na loja de destino para conferir e receber.',
  }
  return (
    <NextStep {...next} hint={waits[status]} onClick={() => screen.show('stock')}>
      Nova transferência
    </NextStep>
  )
}
