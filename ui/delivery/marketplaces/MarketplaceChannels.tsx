import './marketplaces.css'
import { useState } from 'react'
import { recordOf } from '../../../common/json'
import { Button } from '../../shell/kit/buttons/Button'
import { usePolling } from '../../shell/layout/use-polling'
import { useRequest } from '../../shell/request'
import { platformNames } from '../../shell/words/orders/labels'
import { isLinked, isProvider, type Provider, providers, type SoughtOrder } from './marketplace'
import { MarketplacePanel } from './panel/MarketplacePanel'

/** How the shop stands with iFood and 99Food. Each opens what its marketplace has: orders, finance, service. */
export function MarketplaceChannels({
  channel,
  canReport,
  onOpen,
}: {
  /** Whose orders are listed below; other channels have no marketplace, and then both stand here. */
  channel: string
  canReport: boolean
  /** An order that was chosen there: it stands beside the list then. */
  onOpen(order: SoughtOrder): void
}) {
  const [opened, setOpened] = useState<Provider>()
  const status = useRequest('delivery:channel430', { route: 'status' })
  // Without a network it is asked again until somebody answers.
  usePolling(() => status.error && status.reload(), 10_000)
  const shops = recordOf(status.data?.channels)

  function standing(provider: Provider): string {
    if (!status.data) return status.busy ? 'Consultando…' : 'Sem resposta do canal'
    return isLinked(shops[provider]) ? 'Loja vinculada' : 'Configuração pendente'
  }
  return (
    <fieldset className="marketplaces" aria-label="Canais conectados">
      {(isProvider(channel) ? [channel] : providers).map(provider => (
        <Button
          key={provider}
          look="ghost"
          aria-haspopup="dialog"
          small={standing(provider)}
          onClick={() => setOpened(provider)}
        >
          {platformNames[provider]}
        </Button>
      ))}
      {opened && (
        <MarketplacePanel
          provider={opened}
          status={status}
          canReport={canReport}
          onProvider={setOpened}
          onClose={() => setOpened(undefined)}
          onOpen={order => {
            setOpened(undefined)
            onOpen(order)
          }}
        />
      )}
    </fieldset>
  )
}
