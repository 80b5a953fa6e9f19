import { isSet } from '../../../../common/fields'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { OnOff } from '../../../shell/kit/choices/OnOff'
import { Setting } from '../../../shell/kit/choices/Setting'
import { Field } from '../../../shell/kit/fields/Field'
import { assertConnected, type Providers } from '../use-providers'
import { CardText, ProviderCard } from './ProviderCard'

export function StoneCard({ providers, onDisconnect }: { providers: Providers; onDisconnect(): void }) {
  const { busy, run, save } = providers
  const card = providers.card('stone')
  const keySaved = Boolean(card.fields.hasPrivateKey)
  const sandbox = isSet(card.fields.sandbox)
  const complete =
    ['clientId', 'accountId', 'pixKey'].every(card.text) && (keySaved || card.text('privateKeyPem') !== '')
  return (
    <ProviderCard
      title="Stone OpenBank"
      below="PIX Checkout transparente e conciliado."
      saving={busy === 'stone:save'}
      disabled={busy !== ''}
      onDisconnect={onDisconnect}
      onSave={() =>
        save(
          'stone',
          () => rendererApi.invoke('integration:stone:save', { ...card.fields, sandbox }),
          'Credenciais Stone protegidas. Agora teste a conexão para ativar.',
        )
      }
      actions={
        <>
          <Button
            busy={busy === 'stone:test'}
            disabled={busy !== '' || !(card.fields.configured || complete)}
            onClick={() =>
              run(
                'stone:test',
                async () =>
                  assertConnected(
                    await rendererApi.invoke('integration:stone:test'),
                    'A Stone não confirmou a conexão.',
                  ),
                'Stone conectada e chave PIX confirmada.',
              )
            }
          >
            Testar
          </Button>
          <Button onClick={() => rendererApi.invoke('integration:open-stone')}>Documentação Stone</Button>
        </>
      }
      remark="Cada empresa usa as próprias credenciais. A chave privada permanece criptografada no Cloud e o PDV só recebe o estado da conexão."
    >
      <CardText
        required
        trimmed
        card={card}
        name="clientId"
        label="Client ID"
        placeholder="Client ID fornecido pela Stone"
      />
      <CardText required trimmed card={card} name="accountId" label="ID da conta Stone" placeholder="UUID da conta" />
      <CardText
        required
        trimmed
        full
        card={card}
        name="pixKey"
        label="Chave PIX da conta Stone"
        placeholder="CPF, CNPJ, e-mail, telefone ou chave aleatória"
      />
      <Field
        full
        label="Chave privada RSA (PEM)"
        hint={
          keySaved
            ? 'Já existe uma chave protegida. Deixe vazio para manter a atual.'
            : 'Cole o conteúdo completo da chave privada cadastrada na Stone.'
        }
      >
        <textarea
          className="input"
          rows={5}
          spellCheck={false}
          autoComplete="off"
          maxLength={20_000}
          placeholder={keySaved ? 'Chave privada já salva com criptografia' : '-----BEGIN PRIVATE KEY-----'}
          value={card.text('privateKeyPem')}
          onChange={({ target }) => card.set('privateKeyPem', target.value)}
        />
      </Field>
      <Setting wide title="Ambiente Sandbox" hint="Desative somente depois da homologação em produção.">
        <OnOff on={sandbox} onChange={on => card.set('sandbox', on)} />
      </Setting>
    </ProviderCard>
  )
}
