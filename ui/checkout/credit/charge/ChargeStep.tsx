import { pixProviderName } from '../../../../common/selling/pix-providers'
import type { CreditMode } from '../../../pos/windows'
import { Check } from '../../../shell/kit/choices/Check'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { Field } from '../../../shell/kit/fields/Field'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Tag } from '../../../shell/kit/figures/Tag'
import { everyDays, type WorkingTerms } from '../terms'
import type { BookletDefaults, CreditCharge } from './charge'
import type { slipProviders } from './slip'

type ChargeStepProps = {
  mode: CreditMode
  charge: CreditCharge
  booklet: BookletDefaults
  dueDays: number
  issuers: ReturnType<typeof slipProviders>
  onChoose(type: 'pix' | 'boleto'): void
  onEdit(change: Partial<WorkingTerms>): void
}

const pixProviders: Record<string, string> = {
  auto: 'Automático: provedor conectado com contingência manual',
  mercadopago: 'Mercado Pago com baixa automática',
  manual: 'PIX manual da empresa',
}

/** What each installment is paid with, and what the customer reads beside it. */
export function ChargeStep({ mode, charge, booklet, dueDays, issuers, onChoose, onEdit }: ChargeStepProps) {
  const { type, provider } = charge
  const single = mode === 'boleto'
  const providers =
    type === 'boleto'
      ? issuers.map(({ id, name }) => [id, `${name} • baixa automática`])
      : // The shop may have settled on one that is not among the usual.
        Object.entries({ [provider]: `${pixProviderName(provider)} com baixa automática`, ...pixProviders })
  return (
    <>
      {single ? (
        <Head
          title="Cobrança vinculada à venda e ao cliente"
          below="Visualize o boleto do provedor e acompanhe a confirmação do pagamento."
        />
      ) : (
        <>
          <Head
            title="Gerar capa, parcelas e QR Codes em PDF"
            below="Quatro comprovantes por folha A4, prontos para cortar."
          />
          <Segmented
            label="Cobrança de cada parcela"
            value={type}
            choices={[
              { value: 'pix', label: 'PIX com QR Code' },
              {
                value: 'boleto',
                label: issuers.length ? 'Boleto bancário' : 'Boleto bancário — conecte um provedor',
                disabled: !issuers.length,
              },
            ]}
            onChange={onChoose}
          />
        </>
      )}
      <div className="fields charge-terms">
        <Field label={type === 'boleto' ? 'Provedor do boleto' : 'PIX do carnê'}>
          <select
            className="input"
            data-first="charge"
            value={provider}
            onChange={event => onEdit({ bookletProvider: event.target.value })}
          >
            {providers.map(([id, name]) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </select>
        </Field>
        {!single && (
          <Field label="Intervalo entre parcelas" hint="Usa o mesmo prazo informado acima">
            <NumberInput
              ariaLabel="Intervalo entre parcelas"
              decimals={0}
              min={1}
              max={365}
              value={dueDays}
              onValueChange={days => days !== dueDays && onEdit(everyDays(days))}
            />
          </Field>
        )}
      </div>
      {!single && (
        <>
          <Field
            label="Instruções de pagamento deste cliente"
            hint="Vem do cadastro do cliente; altere aqui somente para este carnê"
          >
            <textarea
              className="input"
              rows={2}
              maxLength={1500}
              placeholder={booklet.instructions || 'Após pagar, envie o comprovante para a loja.'}
              value={charge.instructions}
              onChange={event => onEdit({ bookletInstructions: event.target.value })}
            />
          </Field>
          <Check checked={charge.sendWhatsapp} onChange={bookletSendWhatsapp => onEdit({ bookletSendWhatsapp })}>
            <span className="two">
              Preparar envio pelo WhatsApp
              <small className="quiet">
                Mensagem com parcelas, vencimento e {type === 'boleto' ? 'link do boleto' : 'PIX'}; PDF pronto para
                anexar.
              </small>
            </span>
          </Check>
        </>
      )}
      <dl className="bill">
        {readiness(mode, type, booklet, issuers).map(([name, text, ready]) => (
          <Line key={name} name={name}>
            <Tag type={ready ? 'success' : 'warning'}>{text}</Tag>
          </Line>
        ))}
      </dl>
      {single && (
        <small className="quiet">
          Após emitir, você poderá visualizar, salvar ou compartilhar o boleto bancário. O valor fica em Contas a
          receber até a confirmação do pagamento.
        </small>
      )}
    </>
  )
}

type Readiness = [name: string, text: string, ready: boolean]

function readiness(
  mode: CreditMode,
  type: string,
  { manualPixConfigured, mercadoPagoConnected, stoneConnected }: BookletDefaults,
  issuers: ChargeStepProps['issuers'],
): Readiness[] {
  if (mode === 'boleto')
    return issuers.map(({ id, name }) => [
      name,
      id === 'mercadopago' ? 'Vencimento de amanhã até 29 dias' : 'Vencimento sujeito à validação do provedor',
      true,
    ])
  const mercadoPago = mercadoPagoConnected
    ? type === 'boleto'
      ? 'PIX e boleto disponíveis'
      : 'Baixa automática pronta'
    : type === 'boleto'
      ? 'Conecte para emitir boleto'
      : 'Será usado PIX manual'
  return [
    ['PIX manual', manualPixConfigured ? 'Contingência pronta' : 'Configure a chave PIX', !!manualPixConfigured],
    ['Mercado Pago', mercadoPago, !!mercadoPagoConnected],
    ['Stone', stoneConnected ? 'Baixa automática pronta' : 'Configure em Pagamentos', !!stoneConnected],
  ]
}
