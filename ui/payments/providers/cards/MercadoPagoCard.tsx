import { ScreenLink } from '../../../settings/form/ScreenLink'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { assertConnected, type Providers } from '../use-providers'
import { CardText, ProviderCard, savedToken } from './ProviderCard'

export function MercadoPagoCard({ providers, onDisconnect }: { providers: Providers; onDisconnect(): void }) {
  const { busy, run, save } = providers
  const card = providers.card('mercadopago')
  const tokenSaved = Boolean(card.fields.hasAccessToken)
  return (
    <ProviderCard
      title="Mercado Pago + Smart POS"
      below="PIX online e maquininha Point conciliada."
      saving={busy === 'mercadopago:save'}
      disabled={busy !== ''}
      onDisconnect={onDisconnect}
      onSave={() =>
        save(
          'mercadopago',
          () => rendererApi.invoke('integration:mercadopago:save', card.fields),
          'Mercado Pago salvo com segurança.',
        )
      }
      actions={
        <>
          <Button
            busy={busy === 'mercadopago:test'}
            disabled={busy !== '' || !(tokenSaved || card.text('accessToken'))}
            onClick={() =>
              run(
                'mercadopago:test',
                async () =>
                  assertConnected(
                    await rendererApi.invoke('integration:mercadopago:test'),
                    'O Mercado Pago não confirmou a conexão.',
                  ),
                'Mercado Pago conectado.',
              )
            }
          >
            Testar
          </Button>
          <Button onClick={() => rendererApi.invoke('integration:open-mercadopago')}>Abrir credenciais</Button>
          <ScreenLink to="/tutoriais">Ver tutorial</ScreenLink>
        </>
      }
      remark="Os botões “Maquininha • Crédito/Débito” continuam manuais. “Crédito/Débito Smart POS” envia o valor direto ao terminal e aguarda a aprovação."
    >
      <CardText
        secret
        trimmed
        card={card}
        name="accessToken"
        label="Access Token"
        placeholder={tokenSaved ? savedToken : 'APP_USR-…'}
      />
      <CardText card={card} name="publicKey" label="Public Key" />
      <CardText card={card} name="terminalId" label="ID do terminal Point" placeholder="Terminal Smart POS" />
    </ProviderCard>
  )
}
