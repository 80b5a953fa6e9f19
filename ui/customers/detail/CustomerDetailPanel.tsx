import type { CustomerDetail } from '../../../main/customers/detail/types'
import { Button } from '../../shell/kit/buttons/Button'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { DataBoundary } from '../DataBoundary'
import { type KnownCustomer, useDetail } from './use-detail'
import { WholeCustomer } from './WholeCustomer'

export type DetailActions = {
  onClose(): void
  onEdit?(customer: CustomerDetail['customer'], tab?: string): void
  onDelete(id: number): void
}

/** One customer whole. A damaged old record closes this dialog at worst, never the screen or the till. */
export function CustomerDetailPanel({ customer, ...actions }: { customer: KnownCustomer } & DetailActions) {
  const { detail, open, refresh } = useDetail(customer, actions.onClose)
  const { onClose } = actions
  if (!detail)
    return (
      <Modal title="Carregando cliente" extraWide className="customer-detail" onClose={onClose}>
        <Loading />
      </Modal>
    )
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
      <WholeCustomer detail={detail} onRetry={open} refresh={refresh} {...actions} />
    </DataBoundary>
  )
}
