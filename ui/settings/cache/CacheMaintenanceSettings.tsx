import { useState } from 'react'
import type { CacheMaintenanceStatus } from '../../../main/program/cache-maintenance'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { useOnce } from '../../shell/layout/use-once'
import { Remark } from '../form/Remark'
import { momentText, sizeText } from './texts'

const unknown: CacheMaintenanceStatus = {
  enabled: true,
  lastRunAt: '',
  nextRunAt: '',
  lastFreedBytes: 0,
  lastRemovedFiles: 0,
  lastWarning: '',
  running: false,
}

/** What the program clears from this computer by itself, and when it last did. */
export function CacheMaintenanceSettings() {
  const [status, setStatus] = useState(unknown)
  const [cleaning, setCleaning] = useState(false)

  const read = () =>
    rendererApi.invoke('maintenance:cache-status').then(setStatus, () => {
      // The next push says how it stands.
    })
  usePush('maintenance:cache-status-changed', setStatus)
  useOnce(() => {
    read()
  })

  async function clean() {
    setCleaning(true)
    try {
      const done = await rendererApi.invoke('maintenance:cache-clean')
      setStatus(done)
      notify(
        `Limpeza concluída: ${sizeText(done.lastFreedBytes)} liberados e ${done.lastRemovedFiles} arquivo(s) temporário(s) removido(s).`,
      )
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível limpar o cache.'), 'error')
    } finally {
      setCleaning(false)
    }
  }

  async function turn(enabled: boolean) {
    setStatus({ ...status, enabled })
    try {
      setStatus(await rendererApi.invoke('maintenance:cache-enabled', { enabled }))
      notify(enabled ? 'Limpeza semanal ativada.' : 'Limpeza semanal desativada.', 'info')
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível alterar a limpeza semanal.'), 'error')
      read()
    }
  }

  return (
    <section>
      <Head
        title="Limpeza automática do computador"
        below="Remove cache do navegador interno, temporários, logs grandes e compilações antigas do projeto. Vendas, produtos, imagens e backups não são apagados."
      >
        <Button busy={cleaning && 'Limpando...'} onClick={clean}>
          Limpar agora
        </Button>
      </Head>
      <Setting
        title="Limpar automaticamente uma vez por semana"
        hint="O PDV executa em segundo plano depois de abrir, sem interromper uma venda."
      >
        <OnOff on={status.enabled !== false} onChange={turn} />
      </Setting>
      <div className="figures">
        <span>
          <small>ÚLTIMA LIMPEZA</small>
          {momentText(status.lastRunAt)}
        </span>
        <span>
          <small>ESPAÇO LIBERADO</small>
          {sizeText(status.lastFreedBytes)}
        </span>
        <span>
          <small>TEMPORÁRIOS</small>
          {status.lastRemovedFiles} removidos
        </span>
        <span>
          <small>PRÓXIMA VERIFICAÇÃO</small>
          {status.enabled === false ? 'Desativada' : momentText(status.nextRunAt)}
        </span>
      </div>
      {status.lastWarning && (
        <Notice type="warning">
          <b>Limpeza parcial</b> {status.lastWarning}
        </Notice>
      )}
      <Remark title="Dados importantes protegidos">
        O banco SQLite, fotos dos produtos, certificados, comprovantes, backups e código-fonte ficam fora da limpeza.
      </Remark>
    </section>
  )
}
