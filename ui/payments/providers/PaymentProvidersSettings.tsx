import '../../../assets/styles/payments.css'
import { RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { Button } from '../../shell/kit/buttons/Button'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { Head } from '../../shell/kit/figures/Head'
import { MercadoPagoCard } from './cards/MercadoPagoCard'
import { PagBankCard } from './cards/PagBankCard'
import { PixKeyCard } from './cards/PixKeyCard'
import { StoneCard } from './cards/StoneCard'
import { DisconnectDialog, type Disconnected } from './DisconnectDialog'
import { PixModes } from './PixModes'
import { type CardId, useProviders } from './use-providers'
import { Webhook } from './Webhook'
import { webhookAddress } from './webhook-address'

const tabs: { value: CardId; label: string }[] = [
  { value: 'mercadopago', label: 'Mercado Pago' },
  { value: 'pagbank', label: 'PagBank / PagSeguro' },
  { value: 'stone', label: 'Stone' },
  { value: 'manual', label: 'PIX por chave' },
]
const cards = { mercadopago: MercadoPagoCard, pagbank: PagBankCard, stone: StoneCard }

/** Which PIX the till charges by, and the accounts behind it. */
export function PaymentProvidersSettings() {
  const providers = useProviders()
  const [shown, setShown] = useState<CardId>('mercadopago')
  const account = useRef<HTMLDivElement>(null)
  const [leaving, setLeaving] = useState<Disconnected | null>(null)
  const name = tabs.find(({ value }) => value === shown)!.label
  /** The keys go to where the account's data are typed. */
  function setUp(card: CardId) {
    flushSync(() => setShown(card))
    account.current?.querySelector<HTMLElement>('input:not(:disabled)')?.focus()
  }
  const Card = shown === 'manual' ? null : cards[shown]

  return (
    <section>
      <Head
        title="Recebimentos conectados"
        below="Escolha um PIX automático ou manual. Cartão manual continua disponível e o Smart POS é uma opção separada."
      >
        <Button look="ghost" icon={RefreshCw} disabled={providers.busy !== ''} onClick={providers.reload}>
          Atualizar
        </Button>
      </Head>
      <PixModes providers={providers} onSetUp={setUp} />
      <Tabs label="Contas de recebimento" tabs={tabs} value={shown} onChange={setShown} panel="payment-account" />
      <div ref={account} id="payment-account" role="tabpanel" aria-label={name} className="payment-account">
        {Card && shown !== 'manual' ? (
          <>
            <Card providers={providers} onDisconnect={() => setLeaving({ id: shown, name })} />
            <Webhook
              key={shown}
              provider={name}
              address={webhookAddress(shown, providers.card(shown).fields, providers.config)}
            />
          </>
        ) : (
          <PixKeyCard providers={providers} />
        )}
      </div>
      {leaving && <DisconnectDialog of={leaving} providers={providers} onClose={() => setLeaving(null)} />}
    </section>
  )
}
