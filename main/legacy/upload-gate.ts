import { isSwitchedOffHere } from '../backup/remote/preferences'
import { readSystemState } from './system-state'

const isUpload = (method: string, { pathname, search }: URL): boolean => {
  const path = pathname.toLowerCase().replace(/\/+$/, '')
  return (
    ['POST', 'PUT', 'PATCH'].includes(method.toUpperCase()) &&
    (/\/api\/backups(\/upload)?$/.test(path) ||
      (path.endsWith('/api/index.php') && /route=%2fbackups(&|$)/i.test(search)))
  )
}

/** Why this request stays here: somebody switched the cloud's copies off on this computer. Lists and deletions pass. */
export const refusedBackupUpload = (method: string, address: URL): string =>
  isUpload(method, address) && (readSystemState().cloudBackupEnabled === false || isSwitchedOffHere())
    ? 'Backup Cloud desativado neste PDV. O backup local continua ativo.'
    : ''
