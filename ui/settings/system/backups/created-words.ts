/*
 * Turns the result of a backup into one message, with a notice type just for the cloud failure.
 */
import type { BackupResult } from '../../../../main/backup/local-backup'
import type { NoticeType } from '../../../shell/kit/notices/Notice'

/** What a copy that was just made has become, here and in the cloud. */
export function createdWords(result: BackupResult, withCloud: boolean): [message: string, type?: NoticeType] {
  const { cloudError, cloudSkipped } = result
  if (cloudError) return [`Backup local concluído; o Cloud não recebeu a cópia agora. ${cloudError}`, 'warning']
  // Stands before the daily limit, so with `withCloud` false a result of `daily_limit` still reads
  // as cloud switched off.
  if (cloudSkipped === 'privacy_disabled' || !withCloud)
    return ['Backup local concluído. O backup Cloud está desativado.']
  if (cloudSkipped === 'daily_limit') return ['Backup local atualizado. O Cloud já possui a cópia de hoje.']
  return [result.cloud ? 'Backup local e Cloud concluídos' : 'Backup local concluído.']
}
