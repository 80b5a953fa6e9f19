import { normalizePixProvider, type PixWay } from '../../../common/selling/pix-providers'
import { rendererApi } from '../../shell/client'
import { Tag } from '../../shell/kit/figures/Tag'
import type { CardId, Providers } from './use-providers'

const modes: readonly { mode: PixWay; card: CardId; flag: string; title: string; text: string }[] = [
  {
    mode: 'mercado_pago',
    card: 'mercadopago',
    flag: 'mercadoPagoConnected',
    title: 'Mercado Pago',
    text: 'PIX automático e Smart POS Point',
  },
  {
    mode: 'pagbank',
    card: 'pagbank',
    flag: 'pagBankConnected',
    title: 'PagBank',
    text: 'PIX automático por QR Code',
  },
  {
    mode: 'stone',
    card: 'stone',
    flag: 'stoneConnected',
    title: 'Stone',
    text: 'PIX transparente com baixa automática',
  },
  {
    mode: 'manual',
    card: 'manual',
    flag: 'manualPixConfigured',
    title: 'Chave da loja',
    text: 'QR Code com confirmação manual',
  },
]

/** Where the PIX money of the till goes: one of four. A press on one that does not work yet leads to what it lacks. */
export function PixModes({ providers, onSetUp }: { providers: Providers; onSetUp(card: CardId): void }) {
  const { config, busy, run, card } = providers
  const current = normalizePixProvider(config.pixMode)
  const choose = (mode: PixWay) =>
    run('mode', () => rendererApi.invoke('integration:pix-mode:save', { mode }), 'PIX ativo atualizado no caixa.')
  return (
    <fieldset className="figures payment-modes" aria-label="PIX do caixa">
      {modes.map(({ mode, card: id, flag, title, text }) => {
        const { fields } = card(id)
        const ready = Boolean(config[flag] || (id === 'manual' ? fields.configured : fields.connected))
        const active = ready && mode === current
        return (
          <button
            key={mode}
            type="button"
            aria-pressed={mode === current}
            disabled={busy !== ''}
            onClick={() => (ready ? choose(mode) : onSetUp(id))}
          >
            <span>
              <b>{title}</b>
              <Tag type={active ? 'success' : undefined}>{active ? 'ATIVO' : ready ? 'PRONTO' : 'CONFIGURAR'}</Tag>
            </span>
            <small>{text}</small>
          </button>
        )
      })}
    </fieldset>
  )
}
