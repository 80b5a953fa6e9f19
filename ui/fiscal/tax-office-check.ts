import { useRef } from 'react'
import { firstFilled } from '../../common/fiscal/credentials'
import { fiscalRejectionMessage } from '../../common/fiscal/rejections'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'
import { useOnce } from '../shell/layout/use-once'
import { withClientTimeout } from '../shell/with-timeout'

type Answer = { trouble: string; passing: boolean }
const fine: Answer = { trouble: '', passing: false }

const passingTrouble = /timeout|network|fetch|socket|econn|internet|indispon[ií]vel|sem comunica/i

/** Whether the tax office would take a note now; a shop that practises has nothing to ask. */
async function askTaxOffice(): Promise<Answer> {
  try {
    const { settings: config } = await rendererApi.invoke('fiscal:status')
    if (String(config.environment).toLowerCase() !== 'production') return fine
    const kind = { type: 'nfce', documentType: 'nfce', model: 65 }
    const answer = await withClientTimeout(
      rendererApi.invoke('fiscal:test', { ...kind, action: 'connection', environment: 'production', config }),
      12_000,
      'A consulta da SEFAZ excedeu 12 segundos. O PDV continua disponível; verifique novamente pela área Fiscal.',
    )
    if (answer.ok !== false) return fine
    const said = firstFilled(answer, 'message', 'error') || 'A conexão fiscal ainda não está disponível.'
    return { trouble: fiscalRejectionMessage(said), passing: passingTrouble.test(said) }
  } catch (failure) {
    const said = errorMessage(failure, 'Não foi possível verificar a SEFAZ agora.')
    return { trouble: fiscalRejectionMessage(said), passing: true }
  }
}

/**
 * Asks once after the start, and once more when the line was to blame. Only trouble that stays is told, and only to those
 * who may test: others could do nothing about it.
 */
export function useTaxOfficeCheck(mayTest: boolean): void {
  const may = useRef(mayTest)
  may.current = mayTest
  useOnce(() => {
    let left = false
    let timer = setTimeout(() => check(true), 350)
    async function check(first: boolean) {
      if (!may.current) return
      const { trouble, passing } = await askTaxOffice()
      if (left || !may.current || !trouble) return
      if (first && passing) timer = setTimeout(() => check(false), 20_000)
      else notify(trouble, 'warning', 8000)
    }
    return () => {
      left = true
      clearTimeout(timer)
    }
  })
}
