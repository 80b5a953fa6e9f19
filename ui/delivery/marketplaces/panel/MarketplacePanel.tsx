import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Notice } from '../../../shell/kit/notices/Notice'
import type { RequestState } from '../../../shell/request'
import { platformNames } from '../../../shell/words/orders/labels'
import { isLinked, type Provider, providers, type SoughtOrder } from '../marketplace'
import { MarketplaceFinance } from './MarketplaceFinance'
import { MarketplaceOrders } from './MarketplaceOrders'
import { MarketplaceService } from './MarketplaceService'

const choices = providers.map(value => ({ value, label: platformNames[value] }))

/** One marketplace: what it has of the shop, what it says it owes, and how to reach it. */
export function MarketplacePanel({
  provider,
  status,
  canReport,
  onProvider,
  onClose,
  onOpen,
}: {
  provider: Provider
  status: RequestState<Fields>
  canReport: boolean
  onProvider(provider: Provider): void
  onClose(): void
  onOpen(order: SoughtOrder): void
}) {
  const [part, setPart] = useState<'orders' | 'finance' | 'service'>('orders')
  const [wish, setWish] = useState(0)
  const shop = recordOf(recordOf(status.data?.channels)[provider])
  const linked = isLinked(shop)
  return (
    <Modal title="iFood e 99Food" extraWide className="marketplace-panel" onClose={onClose}>
      <div className="tools">
        <Segmented label="Canais conectados" choices={choices} value={provider} onChange={onProvider} />
        <Segmented
          label="Recursos do canal"
          choices={[
            { value: 'orders', label: 'Pedidos' },
            ...(canReport ? [{ value: 'finance', label: 'Financeiro' } as const] : []),
            { value: 'service', label: 'Atendimento' },
          ]}
          value={part}
          onChange={setPart}
        />
        <IconButton
          icon={RefreshCw}
          label="Atualizar"
          busy={status.busy}
          onClick={() => {
            status.reload()
            setWish(before => before + 1)
          }}
        />
      </div>
      <Notice of={status} />
      <p className="quiet caption">
        Pedidos, atendimento e financeiro da plataforma, separados por empresa.
        {linked && (
          <>
            <br />
            {standing(shop)}
          </>
        )}
      </p>
      {status.data && !linked && (
        <EmptyState
          title="Conecte esta empresa"
          text="No Admin, abra Configurações → iFood e 99Food. Cadastre o aplicativo e valide a loja autorizada. O acesso em produção depende da aprovação do canal."
        />
      )}
      {linked && part === 'orders' && (
        <MarketplaceOrders key={provider} provider={provider} wish={wish} onOpen={onOpen} />
      )}
      {linked && part === 'finance' && <MarketplaceFinance key={provider} provider={provider} />}
      {part === 'service' && (
        <MarketplaceService provider={provider} shop={linked ? shop : undefined} canReport={canReport} />
      )}
    </Modal>
  )
}

const standing = ({ merchantId, environment, lastVerifiedAt }: Fields): string =>
  [
    `Loja ${merchantId}`,
    environment === 'production' ? 'Produção configurada' : 'Homologação',
    lastVerifiedAt ? 'Vínculo verificado' : 'Aguardando verificação',
  ].join(' • ')
