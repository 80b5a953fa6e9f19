import { ExternalLink } from 'lucide-react'
import { type Fields, textOf } from '../../../../common/fields'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRun } from '../../../shell/use-run'
import { askMarketplace } from '../ask'
import type { Provider } from '../marketplace'
import { MarketplaceRequests } from './MarketplaceRequests'

/** How the marketplace is reached, and what its customers ask of the shop. */
export function MarketplaceService({
  provider,
  shop,
  canReport,
}: {
  provider: Provider
  /** Missing while the shop is not linked. */
  shop: Fields | undefined
  canReport: boolean
}) {
  const { busy, run, failure } = useRun()
  if (provider === '99food')
    return (
      <>
        <Head
          title="Atendimento da 99Food"
          below="A documentação disponível desta conta não apresenta uma API de chat. O atendimento continua no painel oficial da 99Food."
        />
        <p>Use o aplicativo ou portal da 99Food já utilizado pela loja.</p>
        {shop && canReport && <MarketplaceRequests />}
      </>
    )

  const open = () =>
    run('widget', async () => {
      const { url } = await askMarketplace('widget')
      await rendererApi.invoke('external:open', { url: textOf(url) })
    })
  return (
    <>
      <Head
        title="Atendimento oficial do iFood"
        below="Abra o chat, as notificações e o acompanhamento no widget oficial da loja. O iFood pode solicitar login."
      />
      <Notice type="error">{failure.message}</Notice>
      <Button
        className="marketplace-widget"
        look="primary"
        icon={ExternalLink}
        busy={!!busy}
        disabled={!shop?.widgetId}
        onClick={open}
      >
        Abrir atendimento iFood
      </Button>
      {!shop?.widgetId && <small className="quiet">Cadastre o ID do widget no Admin para habilitar.</small>}
    </>
  )
}
