import type { BackupListResult, ChangeAhead } from '../../../../main/backup/records'
import { formatDate, formatTime } from '../../../shell/words/dates'

/** A copy as both lists show it. */
export type Copy = {
  id: string | number
  place: 'local' | 'cloud'
  name: string
  /** Before what it was made, if it is a way back. */
  before?: string | undefined
  day: string
  /** Its hour and its size, in small. */
  about: string
  /** What it is called in the folder. */
  file?: string
  /** It was sealed with another key than this computer's. */
  needsKey?: boolean
}

/** "Cópia preventiva antes de restaurar". */
export const fullName = ({ name, before }: Copy): string => [name, before].filter(Boolean).join(' ')

const megabytes = (bytes = 0) =>
  `${(bytes / 1_048_576).toLocaleString('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })} MB`

const changes: Record<ChangeAhead, string> = {
  pre_update: 'antes de atualizar',
  'antes-limpeza': 'antes de limpar dados',
  'before-business-model-change': 'antes de trocar o ramo',
  'antes-correcao-custos': 'antes de corrigir custos',
  'antes-restauracao': 'antes de restaurar',
}

const madeAt = (moment: string | undefined, bytes: number | undefined) => ({
  day: formatDate(moment),
  about: [formatTime(moment), megabytes(bytes)].filter(Boolean).join(' • '),
})

export const localCopies = ({ local }: BackupListResult): Copy[] =>
  local.map(({ id, fileName, before, createdAt, sizeBytes }) => ({
    id,
    place: 'local',
    name: before ? 'Cópia preventiva' : 'Backup local',
    before: before && changes[before],
    ...madeAt(createdAt, sizeBytes),
    file: fileName,
  }))

export const cloudCopies = ({ cloud }: BackupListResult): Copy[] =>
  cloud.map(({ id, requiresRecoveryKey, ...row }) => ({
    id,
    place: 'cloud',
    name: 'Backup Cloud',
    ...madeAt(row.created_at ?? row.createdAt, row.size_bytes ?? row.sizeBytes),
    needsKey: requiresRecoveryKey,
  }))
