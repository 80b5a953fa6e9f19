import { useEffect, useState } from 'react'
import type { DeviceFiscalStatus } from '../../../../main/fiscal/types'
import { rendererApi } from '../../client'
import { errorMessage } from '../../error-message'
import { notify } from '../../kit/notices/notify'
import { usePush } from './use-push'

/** Whether this computer's fiscal documents are real or only for practice. Unknown until the first answer. */
export type FiscalTraining = {
  state: DeviceFiscalStatus | undefined
  /** There is a choice as soon as the company can issue real documents. */
  hasChoice: boolean
  busy: boolean
  canManage: boolean
  /** The new state, or nothing when it was not changed. */
  change(on: boolean): Promise<DeviceFiscalStatus | undefined>
  reread(): Promise<void>
}

export function useFiscalTraining(operatorId: number | null): FiscalTraining {
  const [state, setState] = useState<DeviceFiscalStatus>()
  const [busy, setBusy] = useState(false)

  async function reread() {
    try {
      setState(await rendererApi.invoke('fiscal:training-mode:get'))
    } catch {
      // The selling screen asks for itself.
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once; later changes are pushed.
  useEffect(() => void reread(), [])
  usePush('fiscal:training-mode-updated', setState)

  async function change(on: boolean) {
    if (!operatorId) {
      notify('Entre com um funcionário para alterar o modo fiscal deste computador.', 'warning')
      return undefined
    }
    setBusy(true)
    try {
      const answer = await rendererApi.invoke('fiscal:training-mode:set', { trainingMode: on })
      setState(answer)
      // The cloud decides about production: what is said is what came of it.
      if (answer.trainingMode !== on) throw new Error(answer.message || 'O modo fiscal não foi alterado.')
      notify(
        on
          ? 'Treinamento ativado • fiscal desligado • nenhuma nota será enviada à SEFAZ.'
          : 'Produção fiscal ativada • emissão para a SEFAZ liberada.',
      )
      return answer
    } catch (failure) {
      await reread()
      notify(errorMessage(failure, 'Não foi possível alterar o modo fiscal.'), 'error')
      return undefined
    } finally {
      setBusy(false)
    }
  }

  const hasChoice = !!state && (state.modeConfigured || state.productionConfigurationReady)
  return { state, hasChoice, busy, canManage: !!operatorId, change, reread }
}
