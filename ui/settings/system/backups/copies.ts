import type { BackupListResult } from '../../../../main/backup/records'
import { formatDateTimeShort } from '../../../shell/words/dates'

/** A copy as both lists show it. */
export type Copy = {
  id: string | number
  place: 'local' | 'cloud'
  name: string
  moment: string
  size: string
  /** What it is called in the folder. */
  file?: string
  /** It was sealed with another key than this computer's. */
  needsKey?: boolean
}

const megabytes = (bytes = 0) =>
  `${(bytes / 1_048_576).toLocaleString('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })} MB`

export const localCopies = ({ local }: BackupListResult): Copy[] =>
  local.map(({ id, fileName, backupType, createdAt, sizeBytes }) => ({
    id,
    place: 'local',
    name: backupType === 'pre_update' ? 'Cópia preventiva' : 'Backup local',
    moment: formatDateTimeShort(createdAt),
    size: megabytes(sizeBytes),
    file: fileName,
  }))

export const cloudCopies = ({ cloud }: BackupListResult): Copy[] =>
  cloud.map(({ id, requiresRecoveryKey, ...row }) => ({
    id,
    place: 'cloud',
    name: 'Backup Cloud',
    moment: formatDateTimeShort(row.created_at ?? row.createdAt),
    size: megabytes(row.size_bytes ?? row.sizeBytes),
    needsKey: requiresRecoveryKey,
  }))
