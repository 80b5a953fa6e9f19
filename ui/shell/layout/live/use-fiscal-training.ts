import { useState } from 'react'
import { errorMessage } from '../../error-message'
import { notify } from '../../kit/notices/notify'
import { ask, type TrainingMode } from './later'

/** Whether this computer's fiscal documents are only for practice. Unknown until a screen or a change asks. */
export type FiscalTraining = {
  state: TrainingMode | undefined
  busy: boolean
  canManage: boolean
  /** The new state, or nothing when it was not changed. */
  change(on: boolean): Promise<TrainingMode | undefined>
  reread(): Promise<void>
}

export function useFiscalTraining(operatorId: number | null): FiscalTraining {
  const [state, setState] = useState<TrainingMode>()
  const [busy, setBusy] = useState(false)

  async function reread() {
    try {
      setState(await ask('fiscal:training-mode:get'))
    } catch {
      // The selling screen asks for itself.
    }
  }

  async function change(on: boolean) {
    if (!operatorId) {
      notify('Entre com um funcionário para alterar o modo fiscal deste computador.', 'warning')
      return undefined
    }
    setBusy(true)
    try {
      const answer = await ask('fiscal:training-mode:set', { trainingMode: on })
      if (!answer || answer.ok === false)
        throw new Error(answer?.error || answer?.message || 'O modo fiscal não foi alterado.')
      setState(answer)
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

  return { state, busy, canManage: !!operatorId, change, reread }
}
