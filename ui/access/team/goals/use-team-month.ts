import { useCallback, useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { usePush } from '../../../shell/layout/live/use-push'
import { isDocumentVisible } from '../../../shell/layout/use-polling'
import { usePageEvent } from '../../../shell/page-events'

export type TeamMonth = ResultOf<'team:performance'>

const everyMs = 30_000

/** One month of the team, kept up to date as long as somebody looks. */
export function useTeamMonth(month: string, operatorKey?: string) {
  const [team, setTeam] = useState<TeamMonth>()
  const [error, setError] = useState('')
  const latest = useRef(0)

  const load = useCallback(async () => {
    const mine = ++latest.current
    try {
      const answer = await rendererApi.invoke('team:performance', { month })
      if (mine !== latest.current) return
      // What hangs on it, such as a whole year's figures, is only reckoned anew when something happened.
      setTeam(now => (JSON.stringify(now) === JSON.stringify(answer) ? now : answer))
      setError('')
    } catch (failure) {
      if (mine !== latest.current) return
      setTeam(now => (now?.month === month ? now : undefined))
      setError(errorMessage(failure, 'Não foi possível carregar as metas.'))
    }
  }, [month])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another operator sees other people.
  useEffect(() => setTeam(undefined), [operatorKey])
  // Until another month has come the one before stays in sight: whoever types it goes on to a field that is there.
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another operator it is read anew.
  useEffect(() => {
    load()
    const timer = setInterval(() => isDocumentVisible() && load(), everyMs)
    return () => {
      latest.current++
      clearInterval(timer)
    }
  }, [load, operatorKey])
  usePageEvent('quorvo:team-changed', load)
  usePush('settings:host-managed-changed', load)

  return { team, setTeam, error, setError, load }
}
