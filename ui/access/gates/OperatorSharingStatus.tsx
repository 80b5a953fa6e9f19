import { CloudCheck, CloudUpload, RefreshCw, TriangleAlert } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../main/program/channels'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { onShopClock } from '../../shell/words/shop-clock'

type Sharing = ResultOf<'operator:sync-status'>

const unknownFailure = 'Não foi possível consultar o envio dos funcionários.'

/** Whether the company's people and PINs have reached the cloud, where the other tills get them. */
export function OperatorSharingStatus({ revision = 0 }: { revision?: number }) {
  const [sharing, setSharing] = useState<Sharing | null>(null)
  const [error, setError] = useState('')
  const [busy, setBusy] = useState(false)
  const here = useRef(true)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the people is asked about at once.
  useEffect(() => {
    let asking = false
    here.current = true
    let current = true
    async function ask() {
      if (asking) return
      asking = true
      try {
        const answer = await rendererApi.invoke('operator:sync-status')
        if (current) {
          setSharing(answer)
          setError('')
        }
      } catch (failure) {
        if (current) setError(errorMessage(failure, unknownFailure))
      } finally {
        asking = false
      }
    }
    ask()
    const timer = setInterval(ask, 5000)
    return () => {
      current = false
      here.current = false
      clearInterval(timer)
    }
  }, [revision])

  async function share() {
    setBusy(true)
    setError('')
    try {
      const answer = await rendererApi.invoke('operator:sync-now')
      if (here.current) setSharing(answer)
    } catch (failure) {
      if (here.current) setError(errorMessage(failure, unknownFailure))
    }
    if (here.current) setBusy(false)
  }

  const confirmed = !!sharing?.confirmedAt && !sharing.pending
  const attention = !!error || !!sharing?.pending
  let title = 'Compartilhamento com os caixas'
  if (busy) title = 'Conferindo funcionários no Cloud…'
  else if (attention) title = 'Envio precisa de atenção'
  else if (confirmed) title = 'Cadastro confirmado no Cloud'

  let text = 'Salve no Host para enviar nomes, funções, permissões e PINs aos caixas desta empresa.'
  if (error || sharing?.error) text = error || sharing!.error
  else if (confirmed)
    text = `Última confirmação: ${onShopClock(sharing.confirmedAt).toLocaleString('pt-BR')}. Os caixas recebem enquanto estão conectados.`

  return (
    <div
      className={`notice ${attention ? 'warning' : confirmed ? 'success' : 'info'}`}
      role="status"
      aria-live="polite"
    >
      <Icon of={attention ? TriangleAlert : confirmed ? CloudCheck : CloudUpload} />
      <p>
        <b>{title}</b>
        <br />
        {text}
      </p>
      <Button
        look="ghost"
        icon={RefreshCw}
        busy={busy && 'Conferindo…'}
        disabled={!sharing || sharing.role === 'terminal'}
        onClick={share}
      >
        Sincronizar e conferir
      </Button>
    </div>
  )
}
