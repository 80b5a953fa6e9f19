/*
 * Shows the state of the program's updates and lets the user check by hand. The state arrives by
 * three ways that all fill the same record: a push whenever it changes, one request at the start,
 * and the answer to a manual check. The line at the bottom is built from that record alone.
 */
import { useState } from 'react'
import type { UpdateState } from '../../../main/updates/records'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { useOnce } from '../../shell/layout/use-once'
import { SwitchSetting } from '../form/fields'

/**
 * Keys are optional, so a status may go without a title. 'idle' has none and falls back to the
 * general title in the markup.
 */
const titles: { [Status in UpdateState['status']]?: string } = {
  current: 'Aplicativo atualizado',
  published_older: 'Versão publicada anterior',
  available: 'Atualização encontrada',
  ready: 'Atualização pronta',
  backup: 'Criando backup preventivo',
  installing: 'Instalando e reabrindo',
  error: 'Falha na verificação',
  downloading: 'Baixando atualização',
}

/**
 * Used twice: as the first message, and in place of an empty one later.
 */
const waiting = 'Aguardando verificação.'

/** Which version runs, which one there is, and whether it comes by itself. */
export function Updates() {
  const [record, setRecord] = useState<Partial<UpdateState>>({ status: 'idle', message: waiting })
  const [checking, setChecking] = useState(false)
  // Each push replaces the whole record instead of merging into it, so fields that the new state
  // lacks disappear from the line.
  usePush('app:update-state', setRecord)
  useOnce(() => {
    rendererApi.invoke('app:update:status').then(setRecord, () => {
      // The next push says how it stands.
    })
  })

  async function check() {
    setChecking(true)
    try {
      const found = await rendererApi.invoke('app:update:check')
      setRecord(found)
      // A check can fail in two ways. An answer with status 'error' is stored and announced in the
      // error tone; a rejected call goes to the catch and leaves the record as it was.
      notify(found.message || 'Verificação concluída', found.status === 'error' ? 'error' : 'success')
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível verificar.'), 'error')
    } finally {
      setChecking(false)
    }
  }

  // The record may be partial. These defaults step in for undefined fields, not for empty texts,
  // which is why the markup still tests the message and the version.
  const { status = 'idle', relation = 'unknown', currentVersion, availableVersion, message, error } = record
  // With '2.1.0' this adds ' • Publicada: 2.1.0' after the installed version; without a version
  // the line simply ends there.
  const published = availableVersion ? ` • Publicada: ${availableVersion}` : ''
  return (
    <section className="settings">
      <div className="wide">
        <Head
          title="Atualização automática"
          below="Verifica ao abrir e novamente a cada 30 minutos, usando a versão publicada no Cloud."
        >
          <Button busy={checking && 'Verificando...'} onClick={check}>
            Verificar agora
          </Button>
        </Head>
      </div>
      <SwitchSetting
        wide
        name="auto_update_enabled"
        title="Baixar atualizações automaticamente"
        hint="O pacote é baixado em segundo plano, validado pelo SHA-256 e protegido por backup. Ao confirmar, o PDV fecha por alguns segundos e abre novamente sozinho."
      />
      <p className="remark wide" data-status={status} data-relation={relation} role="status">
        <b>{(status && titles[status]) ?? 'Sistema de atualização ativo'}</b> Instalada: {currentVersion || '—'}
        {published}. {message || waiting}
        {error && ` Detalhe: ${error}`}
      </p>
    </section>
  )
}
