import { useState } from 'react'
import { idOf } from '../../../common/fields'
import { CreditStatusDialog } from '../../credit/dialogs/CreditStatusDialog'
import { SaleSlipsDialog } from '../../finance/charges/SaleSlipsDialog'
import { SaleReturnDialog } from '../../returns/sale/SaleReturnDialog'
import { tellDone } from '../../shell/kit/notices/tell-done'
import { CancelSaleDialog } from '../actions/cancel/CancelSaleDialog'
import { EditItemsDialog } from '../actions/items/EditItemsDialog'
import { ChangePaymentDialog } from '../actions/payment/ChangePaymentDialog'
import type { OpenSaleState } from './use-open-sale'

export type SaleDialog = 'cancel' | 'payment' | 'items' | 'return' | 'credit' | 'slips'

/** What is done to the open sale, one thing at a time. Afterwards the sale and the list are read again. */
export function useSaleDialogs(
  { open, refresh }: OpenSaleState,
  reloadList: () => Promise<void>,
  /** The key that was pressed may be gone: the next one belongs to the list. */
  focusList: () => void,
) {
  const [kind, show] = useState<SaleDialog>()
  const details = open?.details
  const onClose = () => show(undefined)

  /** What was done is done: when reading it again fails, the next news brings it. */
  const reread = async () => {
    await Promise.all([reloadList(), open && refresh(open.id).catch(() => {})])
  }
  const onDone = (message?: string, toGiveBack?: string) => {
    onClose()
    if (message) tellDone(message, toGiveBack)
    reread().then(focusList)
  }
  const props = { onClose, onDone }
  const { sale, credit } = details ?? {}
  const creditStatus = credit?.status === 'paid' || credit?.status === 'cancelled' ? credit.status : 'open'
  const dialog = details && sale && (
    <>
      {kind === 'cancel' && <CancelSaleDialog details={details} {...props} />}
      {kind === 'payment' && <ChangePaymentDialog details={details} {...props} />}
      {kind === 'items' && <EditItemsDialog details={details} {...props} />}
      {kind === 'return' && <SaleReturnDialog saleId={idOf(sale.id)} {...props} />}
      {kind === 'credit' && credit && (
        <CreditStatusDialog
          creditSaleId={credit.id}
          status={creditStatus}
          onClose={onClose}
          onDone={() => onDone('Recebimento atualizado em Vendas.')}
        />
      )}
      {kind === 'slips' && credit && (
        <SaleSlipsDialog title="Boleto bancário da venda" creditSaleId={credit.id} onClose={onClose} />
      )}
    </>
  )
  return { kind, show, dialog, reread }
}

export type SaleDialogs = ReturnType<typeof useSaleDialogs>
