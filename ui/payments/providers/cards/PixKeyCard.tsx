import { rendererApi } from '../../../shell/client'
import { Field } from '../../../shell/kit/fields/Field'
import type { Providers } from '../use-providers'
import { CardText, ProviderCard } from './ProviderCard'

const types = [
  ['random', 'Aleatória'],
  ['cpf', 'CPF'],
  ['cnpj', 'CNPJ'],
  ['email', 'E-mail'],
  ['phone', 'Telefone'],
] as const

export function PixKeyCard({ providers }: { providers: Providers }) {
  const { busy, save } = providers
  const card = providers.card('manual')
  return (
    <ProviderCard
      title="PIX por chave"
      below="Para quem confirma no extrato ou na maquininha."
      saveLabel="Validar e salvar"
      saving={busy === 'manual:save'}
      disabled={busy !== ''}
      onSave={() =>
        save(
          'manual',
          () => rendererApi.invoke('integration:pix-manual:save', card.fields),
          'Chave PIX validada e salva.',
        )
      }
      remark="Neste modo o operador confere o recebimento. Nenhuma integração bancária é simulada."
    >
      <Field label="Tipo da chave">
        <select
          className="input"
          value={card.text('keyType')}
          onChange={({ target }) => card.set('keyType', target.value)}
        >
          {types.map(([type, name]) => (
            <option key={type} value={type}>
              {name}
            </option>
          ))}
        </select>
      </Field>
      <CardText
        required
        card={card}
        name="pixKey"
        label="Chave PIX"
        data-document={['cpf', 'cnpj'].includes(card.text('keyType')) || undefined}
      />
      <CardText card={card} name="merchantName" label="Nome no QR Code" />
      <CardText card={card} name="city" label="Cidade" />
    </ProviderCard>
  )
}
