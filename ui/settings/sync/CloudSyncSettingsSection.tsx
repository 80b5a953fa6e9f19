/*
 * Shows how synchronisation stands and lets the user force a full comparison. A read fetches the
 * local status first if none is known yet, then the full status that includes the cloud; it runs
 * when the panel becomes active, on a timer, and after each forced run. The status, together with
 * the message of a failed read, goes through syncState to pick the tag, while the error texts are
 * chosen separately. A ref keeps reads from overlapping, and a state flag does the same for forced
 * runs.
 */
import { useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../main/program/channels'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { isSettingsPanelActive } from '../../shell/settings/SettingsSectionFrame'
import { formatDayAndTime } from '../../shell/words/dates'
import { type SyncState, syncState } from './state'

/**
 * All fields are optional because the status starts empty and then holds `local` alone until the
 * cloud's answer arrives.
 */
type Status = Partial<ResultOf<'sync:status'>>

const everyMs = 30_000
/**
 * Missing or non-numeric values become 0, so the figures can be drawn before any status is there.
 * 1234 is shown as 1.234.
 */
const count = (value: unknown) => (Number(value) || 0).toLocaleString('pt-BR')

/**
 * The Record type makes the compiler demand an entry here for each state that syncState can
 * return.
 */
const states: Record<SyncState, { name: string; tag: 'success' | 'error' | 'warning' }> = {
  online: { name: 'Sincronizado', tag: 'success' },
  error: { name: 'Atenção', tag: 'error' },
  waiting: { name: 'Aguardando', tag: 'warning' },
}

/** How this computer, the cloud and the phones stand to each other, and the one button that compares everything. */
export function CloudSyncSettingsSection() {
  const active = isSettingsPanelActive()
  const [status, setStatus] = useState<Status>({})
  const [failed, setFailed] = useState('')
  const [forcing, setForcing] = useState(false)
  // A ref, because it changes at once. State would change only with the next render, and two calls
  // in between could both pass the check.
  const reading = useRef(false)

  async function read() {
    if (reading.current) return
    reading.current = true
    try {
      // The cloud may take long to answer; what this computer knows itself stands here at once.
      if (!status.local) setStatus({ local: await rendererApi.invoke('sync:local-status') })
      // Replaces the whole status, including the local part set above. If either call fails, the
      // last status stays on screen and only the message is added.
      setStatus(await rendererApi.invoke('sync:status'))
      setFailed('')
    } catch (failure) {
      // A text here keeps syncState from answering 'online', whatever the older status still says.
      setFailed(errorMessage(failure, 'Não foi possível consultar a sincronização.'))
    } finally {
      reading.current = false
    }
  }
  const latest = useRef(read)
  // Renewed on each render so that the timer calls a read that sees the current status. The read
  // from the first render would find no local part each time and would briefly replace the full
  // status with the local one, emptying the cloud figures.
  latest.current = read
  useEffect(() => {
    if (!active) return
    latest.current()
    // A tick while the document is hidden is skipped, not made up for; the next tick after it is
    // visible again reads.
    const timer = setInterval(() => isDocumentVisible() && latest.current(), everyMs)
    return () => clearInterval(timer)
  }, [active])

  async function force() {
    if (forcing) return
    setForcing(true)
    try {
      const { result } = await rendererApi.invoke('sync:now', { forceFull: true })
      // An answer without catalog figures counts as 0 products applied and gets the general
      // message.
      const applied = result.catalog?.applied ?? 0
      notify(
        applied > 0
          ? `${applied} produto(s) reconciliados; vendas e estoque conferidos em todos os caixas.`
          : 'Host, caixas, vendas, estoque e lista de compras conferidos.',
      )
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível sincronizar.'), 'error')
    } finally {
      setForcing(false)
      // Runs after success and failure alike, so the figures reflect whatever the forced run
      // achieved.
      read()
    }
  }

  const { local, cloud } = status
  // The first non-empty text wins: the failed read, then the error within the status, then this
  // computer's last one.
  const error = failed || status.error || local?.lastError
  // Can be 'online' while an error text exists: with 2 devices online, no failed read and a last
  // local status of 'error', the tag says synchronised and the Notice below still shows the error.
  const state = syncState({ failed, local, cloud })
  const role = local?.deviceRole
  return (
    <section>
      <Head
        title="PDV ↔ Cloud ↔ celular"
        below="Vendas, produtos, estoque, empresa e lista de compras separados por empresa, com sincronização automática ativada por padrão."
      >
        <Button busy={forcing && 'Conferindo tudo...'} onClick={force}>
          Forçar sincronização completa
        </Button>
      </Head>
      <div className="figures three">
        <div>
          <small>STATUS</small>
          <Tag type={states[state].tag}>{states[state].name}</Tag>
          <small>
            {state === 'online' ? 'Cloud respondendo normalmente' : error || 'Faça a primeira sincronização'}
          </small>
        </div>
        <div>
          <small>ÚLTIMA SINCRONIZAÇÃO</small>
          <b>{local?.lastSyncAt ? formatDayAndTime(local.lastSyncAt) : 'Ainda não sincronizado'}</b>
          <small>
            Cloud {local?.cloudVersion || latestVersion(cloud) || '—'} • PDV {local?.appVersion || '—'}
          </small>
        </div>
        <div>
          <small>FILA LOCAL</small>
          <b>{count(local?.pendingSales)} venda(s)</b>
          <small>
            {count(local?.productCount)} produtos • {count(local?.purchaseCount)} itens para comprar
          </small>
        </div>
        <div>
          <small>COMPUTADORES ONLINE</small>
          <b>{count(cloud?.onlineDevices)}</b>
          <small>{count(cloud?.commandsPending)} alteração(ões) do celular aguardando o PDV</small>
        </div>
        <div>
          <small>FUNÇÃO DESTE COMPUTADOR</small>
          <b>{role?.isHost ? 'Host principal' : 'Caixa conectado'}</b>
          <small>
            {role?.isHost
              ? 'Cadastros e fiscal saem deste computador'
              : `Recebe tudo de ${role?.hostName || 'seu Host'}`}
          </small>
          {role?.role === 'terminal' && role.managed && <small>A troca do Host e exclusiva do Admin Cloud</small>}
        </div>
      </div>
      <p>
        {local?.apiUrl || 'Servidor não configurado'}{' '}
        <small className="quiet">
          Dados locais permanecem no computador; o Cloud mantém o histórico operacional configurado.
        </small>
      </p>
      <Notice type="error">{error}</Notice>
      <Notice type="error">{local?.catalogLastError}</Notice>
    </section>
  )
}

/**
 * The cloud's fields are untyped here, so the version is checked before use. Anything but a string
 * gives an empty text, and the caller falls through to the dash.
 */
function latestVersion(cloud: Status['cloud']): string {
  const latest = cloud?.latest as { app_version?: unknown } | undefined
  return typeof latest?.app_version === 'string' ? latest.app_version : ''
}
