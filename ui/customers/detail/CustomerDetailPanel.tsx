/*
 * Loads one customer and shows the whole record in a wide dialog, with the next step about money
 * in the footer. useDetail supplies the data and the ways to read it again, and WholeCustomer
 * draws it and reports marked receivables back up. Those marks decide what the footer offers. A
 * change in the ledger reads the detail again while the dialog is open.
 */
import { useState } from 'react'
import { numberOf } from '../../../common/fields'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { useLedgerChange } from '../../finance/ledger/changed'
import type { MarkedReceivables } from '../../finance/receivables/CustomerReceivablesPanel'
import { MarkedCorner } from '../../finance/receivables/MarkedCorner'
import { Button } from '../../shell/kit/buttons/Button'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { moneyText } from '../../shell/kit/fields/money-text'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { useScreenOpen } from '../../shell/layout/shell'
import { DataBoundary } from '../DataBoundary'
import { type KnownCustomer, useDetail } from './use-detail'
import { WholeCustomer } from './WholeCustomer'

/** One customer whole. A damaged old record closes this dialog at worst, never the screen or the till. */
export function CustomerDetailPanel({
  customer,
  onClose,
  onEdit,
  onDelete,
}: {
  /**
   * Its id is used for the payment link and for deletion, so both are known before the detail has
   * arrived.
   */
  customer: KnownCustomer
  onClose(): void
  onEdit(customer: CustomerDetail['customer'], tab?: string): void
  onDelete(id: number): void
}) {
  const { detail, open, refresh } = useDetail(customer, onClose)
  // Held here and not in WholeCustomer, because the footer belongs to the Modal and needs it too.
  // While something is marked, MarkedCorner replaces the offer to receive the whole debt.
  const [marked, mark] = useState<MarkedReceivables>()
  useLedgerChange(() => {
    // What was paid is paid: the next opening reads it.
    refresh().catch(() => {})
  })
  // Without access to the credit screen the footer still names the debt, but explains who can
  // receive it in place of the link.
  const receives = useScreenOpen('/fiados')
  const owed = numberOf(detail?.debtTotals.open)
  // Passing detail as `of` means that a newly read record clears an earlier failure and is drawn
  // again. The replacement offers no retry button, just closing, as the same data would fail the
  // same way.
  return (
    <DataBoundary
      route="/clientes/detalhes"
      of={detail}
      instead={() => (
        <Modal title="Não foi possível mostrar este cliente" wide onClose={onClose}>
          <EmptyState
            title="O PDV continua funcionando"
            text="Este cadastro possui um dado antigo incompleto. A ocorrência foi registrada para diagnóstico sem reiniciar o caixa."
          >
            <Button onClick={onClose}>Fechar detalhes</Button>
          </EmptyState>
        </Modal>
      )}
    >
      <Modal
        title={detail?.customer.name ?? 'Carregando cliente'}
        extraWide
        onKeyDown={pressCorner}
        className={detail ? 'desk customer-detail' : 'customer-detail'}
        initialFocus={detail && 'select'}
        onClose={onClose}
        footer={
          marked ? (
            <MarkedCorner of={marked} />
          ) : (
            owed > 0 &&
            (receives ? (
              <a className="next primary" href={`#/fiados?customer=${customer.id}&pay=1`}>
                <span>Receber dívida {moneyText(owed)}</span>
              </a>
            ) : (
              <p className="quiet">
                Deve {moneyText(owed)}. Para receber, entra alguém com acesso ao financeiro, em “Trocar funcionário”.
              </p>
            ))
          )
        }
      >
        {detail ? (
          <WholeCustomer
            detail={detail}
            onRetry={open}
            refresh={refresh}
            onMarked={mark}
            onEdit={tab => onEdit(detail.customer, tab)}
            onDelete={() => onDelete(customer.id)}
          />
        ) : (
          <Loading />
        )}
      </Modal>
    </DataBoundary>
  )
}
