import { useEffect, useRef, useState } from 'react'
import { textOf } from '../../../../common/fields'
import { giveBackText, nothingToGiveBack } from '../../../../common/selling/money-back'
import type { CancelPreview } from '../../../../main/sales-history/cancel/channels'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { type Authorization, PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../../shell/kit/notices/notify'
import { warn } from '../../../shell/kit/notices/warn'
import { saleNumberOf } from '../../list/row'
import { cancellationNotice, cancelledMessage, obstacleTo, toGiveBackElsewhere } from './notice'

export type CancelSaleDialogProps = {
  /** Of a sale stored here or at another register. */
  details: SaleDetailAnswer
  onClose(): void
  /** The sale is cancelled; the message says what became of it, and what goes back. Without one, the screen was behind. */
  onDone(message?: string, toGiveBack?: string): void
}

/** Takes a sale back. Whoever allows it reads first what goes with it. */
export function CancelSaleDialog({ details, onClose, onDone }: CancelSaleDialogProps) {
  const saleId = details.sale.id
  const number = saleNumberOf(details.sale)
  const [, remoteUuid] = textOf(saleId).split('remote:')
  const preview = usePreview(remoteUuid === undefined ? saleId : null, { onClose, onDone })
  if (preview === undefined) return null

  async function confirm({ pin, reason }: Authorization) {
    if (remoteUuid !== undefined) {
      await cancelElsewhere(remoteUuid, { pin, reason })
      return onDone('Cancelamento enviado com segurança ao caixa responsável pela venda.', toGiveBackElsewhere(details))
    }
    await rendererApi.invoke('operator:authorize', {
      permission: 'cancel_sale',
      message: `Cancelar venda ${number}`,
      pin,
    })
    const cancelled = await rendererApi.invoke('sales:cancel', { saleId, reason, pin })
    onDone(cancelledMessage(cancelled), giveBackText({ ...nothingToGiveBack, ...cancelled }))
  }

  return (
    <PinAuthorizationDialog
      title={`Cancelar venda ${number}`}
      description={cancellationNotice(number, preview, details)}
      reasonLabel="Motivo do cancelamento (mínimo 15 caracteres quando houver nota)"
      confirmLabel="Autorizar cancelamento"
      // "Cancelar" would be taken for what the dialog is about.
      cancelLabel="Voltar"
      danger
      onClose={onClose}
      onConfirm={confirm}
    />
  )
}

type After = Pick<CancelSaleDialogProps, 'onClose' | 'onDone'>

/** Undefined until it is known, and for good where there is nothing to confirm; null for another register's sale. */
function usePreview(saleId: number | string | null, after: After): CancelPreview | null | undefined {
  const [preview, setPreview] = useState<CancelPreview | null | undefined>(saleId === null ? null : undefined)
  const screen = useRef(after)
  screen.current = after
  useEffect(() => {
    if (saleId === null) return undefined
    let shown = true
    const ask = async () => {
      try {
        const answer = await rendererApi.invoke('sales:cancel-preview', { saleId })
        if (!shown) return
        const obstacle = obstacleTo(answer)
        if (!obstacle) return setPreview(answer)
        warn(obstacle)
        if (answer.alreadyCancelled) screen.current.onDone()
        else screen.current.onClose()
      } catch (failure) {
        if (!shown) return
        notify(errorMessage(failure), 'error')
        screen.current.onClose()
      }
    }
    ask()
    return () => {
      shown = false
    }
  }, [saleId])
  return preview
}

async function cancelElsewhere(saleUuid: string, { pin, reason }: Authorization): Promise<void> {
  if (!saleUuid) throw new Error('Somente o computador Host pode cancelar a venda deste outro caixa.')
  await rendererApi.invoke('host:sale-action', { action: 'cancel', saleUuid, reason, pin })
  // The register needs a moment to take it up.
  await new Promise(next => setTimeout(next, 650))
}
