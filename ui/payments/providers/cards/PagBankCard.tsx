import { isSet, textOf } from '../../../../common/fields'
import { ScreenLink } from '../../../settings/form/ScreenLink'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { OnOff } from '../../../shell/kit/choices/OnOff'
import { Setting } from '../../../shell/kit/choices/Setting'
import { assertConnected, type Providers } from '../use-providers'
import { CardText, ProviderCard, savedToken } from './ProviderCard'

export function PagBankCard({ providers, onDisconnect }: { providers: Providers; onDisconnect(): void }) {
  const { busy, save } = providers
  const card = providers.card('pagbank')
  const tokenSaved = Boolean(card.fields.hasAccessToken)
  const sandbox = isSet(card.fields.sandbox)

  const saveAndTest = async () => {
    await rendererApi.invoke('integration:pagbank:save', { accessToken: card.text('accessToken'), sandbox })
    return assertConnected(await rendererApi.invoke('integration:pagbank:test'), 'O PagBank não confirmou a conexão.')
  }
  return (
    <ProviderCard
      title="PagBank / PagSeguro"
      below="PIX automático com consulta autenticada."
      saving={busy === 'pagbank:save'}
      disabled={busy !== ''}
      onDisconnect={onDisconnect}
      onSave={() =>
        save(
          'pagbank',
          () => rendererApi.invoke('integration:pagbank:save', { ...card.fields, sandbox }),
          'PagBank salvo com segurança.',
        )
      }
      actions={
        <>
          <Button
            disabled={busy !== '' || !(tokenSaved || card.text('accessToken'))}
            onClick={() =>
              save(
                'pagbank',
                saveAndTest,
                answer =>
                  textOf(answer.message) ||
                  `Teste PagBank concluído em ${answer.environment === 'sandbox' ? 'testes' : 'produção'}.`,
              )
            }
          >
            Salvar e testar
          </Button>
          <Button onClick={() => rendererApi.invoke('integration:open-pagbank')}>Documentação</Button>
          <ScreenLink to="/tutoriais">Ver tutorial</ScreenLink>
        </>
      }
      remark="O token fica criptografado no Cloud. O webhook é confirmado consultando o pedido no PagBank antes de aprovar a venda."
    >
      <CardText
        secret
        trimmed
        card={card}
        name="accessToken"
        label="Token de autenticação"
        placeholder={tokenSaved ? savedToken : 'Cole o token completo'}
      />
      <Setting wide title="Ambiente de testes" hint="Desative para receber pagamentos reais.">
        <OnOff on={sandbox} onChange={on => card.set('sandbox', on)} />
      </Setting>
    </ProviderCard>
  )
}
