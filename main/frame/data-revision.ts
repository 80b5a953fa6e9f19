import { bringFollowersUpToDate } from './followers'
import { getSetting, setSetting } from './settings'

/** Tells pollers and derived views that local data changed, without telling them what. */
export function bumpDataRevision(reason = 'data'): string {
  bringFollowersUpToDate()
  const revision = `${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`
  setSetting('data_revision', revision)
  setSetting('data_revision_reason', reason)
  return revision
}

export const dataRevision = () => ({
  revision: getSetting('data_revision'),
  reason: getSetting('data_revision_reason'),
})
