import { useCallback, useEffect, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { clearBrandingCache } from '../../../shell/appearance/branding'
import { rendererApi } from '../../../shell/client'
import { finishBeforeLogout } from '../../../shell/layout/live/before-logout'

export type SavedCompany = ResultOf<'auth:saved-accounts'>['accounts'][number]

/** Companies that this computer can open without their passwords, the newest first. */
export function useSavedCompanies() {
  const [accounts, setAccounts] = useState<readonly SavedCompany[]>([])
  const [capacity, setCapacity] = useState(3)

  const reload = useCallback(async () => {
    try {
      const saved = await rendererApi.invoke('auth:saved-accounts')
      setAccounts(saved.accounts ?? [])
      setCapacity(Math.max(1, saved.maxAccounts || 3))
    } catch {
      // Without the list one signs in by e-mail and password.
      setAccounts([])
      setCapacity(3)
    }
  }, [])

  useEffect(() => {
    reload()
  }, [reload])

  return { accounts, capacity, reload, setAccounts }
}

/** Another company's colours must not flash up in this one, so the page starts anew in it. */
export async function openSavedCompany(tenantId: string): Promise<void> {
  await finishBeforeLogout()
  await rendererApi.invoke('auth:switch-saved', { tenantId })
  clearBrandingCache()
  location.reload()
}
