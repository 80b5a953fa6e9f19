/*
 * Puts together the settings page for the card terminal: state tag, on/off switches, the
 * configuration form, device detection, warnings and the list of transactions. One call of
 * useCardTerminal supplies the state, and the same terminal object is handed to TefFields and
 * TefTransactions, so an edit or a running action in one part shows in the others. Switches write
 * to a draft that reaches the computer through the save or test button, or not at all. While an
 * action runs, busy holds its name, which disables the buttons and picks the one that shows
 * progress.
 */
import { Search } from 'lucide-react'
import { Remark } from '../../settings/form/Remark'
import { Button } from '../../shell/kit/buttons/Button'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { Loading } from '../../shell/kit/lists/Loading'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { Notice } from '../../shell/kit/notices/Notice'
import { TefFields } from './TefFields'
import { TefTransactions } from './TefTransactions'
import { useCardTerminal } from './use-card-terminal'

/**
 * Each first item is both the boolean field of the configuration and the key looked up in changed,
 * so it must match the config's own spelling.
 */
const methods = [
  ['pixEnabled', 'PIX'],
  ['debitEnabled', 'Débito'],
  ['creditEnabled', 'Crédito'],
] as const

/** The card terminal of this computer. It saves for itself: the settings' own next step knows nothing of it. */
export function TefSettings() {
  // Called once here and passed down; a second call in a child would have a draft of its own, and
  // edits made there would not be part of what this page saves.
  const terminal = useCardTerminal()
  // config is built from status, so both are absent until the first load has answered. Up to then
  // an error shows the retry view and its absence the loading view. Once status is there, a later
  // failure no longer replaces the form, and unsaved edits stay in sight.
  const { status, config, changed, detection, busy, change } = terminal
  if (!status || !config)
    return terminal.error ? (
      <RequestFailed error={terminal.error} onRetry={terminal.load} />
    ) : (
      <Loading title="Conferindo TEF..." />
    )

  // Becomes undefined while nothing has been detected. A device without a model falls back to its
  // name, and empty parts are dropped: an empty model, name "USB Serial" and path "COM3" give "USB
  // Serial • COM3".
  const devices = detection?.devices.map(({ model, name, path }) => [model || name, path].filter(Boolean).join(' • '))
  // The tag mixes two sources: status.available is what was last reported, while config.enabled
  // includes unsaved edits. Switching TEF on while it is not available therefore turns
  // "Desativado" into "Configurar" before anything is saved. The configuration warning follows the
  // same draft switch, but the one about pending transactions does not, as those need a decision
  // even when TEF is off. Testing needs a bridge path, saving does not.
  return (
    <>
      <section>
        <Head
          title="TEF + Pin Pad integrado"
          below="PayGo, SiTef, Linx TEF ou outro bridge homologado instalado neste computador."
        >
          {status.available ? (
            <Tag type="success">Pronto</Tag>
          ) : config.enabled ? (
            <Tag type="warning">Configurar</Tag>
          ) : (
            <Tag>Desativado</Tag>
          )}
        </Head>
        <div className="settings">
          <Setting
            wide
            title="Usar TEF neste caixa"
            hint="Quando ativo, cartão e PIX selecionados são enviados ao Pin Pad antes de registrar a venda."
            changed={'enabled' in changed}
          >
            <OnOff on={config.enabled} onChange={enabled => change({ enabled })} />
          </Setting>
        </div>
        <TefFields terminal={terminal} config={config} />
        <div className="settings">
          <div className="setting wide">
            <span className="two">
              Reconhecimento automático
              <small>
                {detection?.guidance || 'Conecte o Pin Pad por USB e deixe o driver do fabricante instalado.'}
              </small>
              {!!devices?.length && <small>{devices.join(' | ')}</small>}
            </span>
            <Button
              icon={Search}
              disabled={!!busy}
              busy={busy === 'detect' && 'Procurando...'}
              onClick={terminal.detect}
            >
              Reconhecer Pin Pad
            </Button>
          </div>
          {methods.map(([field, name]) => (
            <Setting
              key={field}
              title={name}
              hint={config[field] ? 'Ligado no TEF' : 'Não enviar ao Pin Pad'}
              changed={field in changed}
            >
              <OnOff on={config[field]} onChange={on => change({ [field]: on })} />
            </Setting>
          ))}
          {config.acquiringProvider === 'mercado_pago' && (
            <Remark title="PIX Mercado Pago e cartão no Pin Pad são credenciais diferentes">
              {status.mercadoPagoPixConnected
                ? 'O PIX Mercado Pago deste PDV já está conectado. Para receber débito/crédito no Lane/3000 ou outro Pin Pad, vincule também o estabelecimento Mercado Pago no gerenciador TEF contratado.'
                : 'Conecte o Mercado Pago para o PIX e vincule o estabelecimento no gerenciador TEF contratado para receber débito/crédito no Pin Pad.'}
            </Remark>
          )}
          <Remark title="Dados de cartão protegidos">
            O PDV guarda somente referência, NSU, autorização, bandeira e últimos 4 dígitos. O bridge precisa estar
            contratado e homologado com o adquirente e o Pin Pad usados pela empresa.
          </Remark>
        </div>
        {status.configurationError && config.enabled && (
          <Notice type="warning">
            <b>Configuração pendente</b> {status.configurationError}
          </Notice>
        )}
        {status.requiresPendingReview && (
          <Notice type="warning">
            <b>{status.pendingConfirmationCount} transação(ões) aguardando conferência</b> Confirme somente se a venda
            foi salva. Se a venda não existe, use Desfazer para liberar a pendência com segurança.
          </Notice>
        )}
      </section>
      <TefTransactions terminal={terminal} terminalCode={config.terminalCode} />
      <section className="settings">
        <div className="setting wide">
          <span className="two">
            TEF e Pin Pad deste caixa
            <small>
              {Object.keys(changed).length ? 'Há alterações ainda não salvas.' : 'Tudo salvo neste computador.'}
            </small>
          </span>
          <span className="check">
            <Button
              disabled={!!busy || !config.bridgePath}
              busy={busy === 'test' && 'Testando...'}
              onClick={terminal.test}
            >
              Testar TEF
            </Button>
            <Button disabled={!!busy} busy={busy === 'save' && 'Salvando...'} onClick={terminal.save}>
              Salvar TEF
            </Button>
          </span>
        </div>
      </section>
    </>
  )
}
