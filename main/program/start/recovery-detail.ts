/*
 * Builds the Portuguese text that tells a shop about a recovery: first where the data came from,
 * then what lossesInWords reports, then that Cloud sync goes on.
 */
import { lossesInWords } from '../../database/files/losses-in-words'
import { type RecoveryResult, repairedLabel } from '../../database/files/recovery'
import { formatBusinessDateTime } from '../../frame/clock'

const moment = (at: string) => formatBusinessDateTime(at, { timeStyle: 'short' })

/** What a shop must know after its database was damaged: above all, which sales are not in it any more. */
export function recoveryDetail(recovery: RecoveryResult): string {
  const { sourceLabel, sourceModifiedAt, missingSales, incomplete, quarantineDirectory } = recovery
  // Read only when the database was repaired from itself. The unqualified 'Os dados' needs both
  // missingSales and incomplete to be falsy.
  const all = missingSales || incomplete ? 'Os dados que ainda podiam ser lidos' : 'Os dados'
  const used =
    sourceLabel === repairedLabel
      ? `${all} foram recuperados do próprio banco.`
      : `Foi usada uma cópia íntegra (${sourceLabel}), de ${moment(sourceModifiedAt)}.`
  const sentences = [
    used,
    ...lossesInWords(recovery),
    quarantineDirectory
      ? 'O banco que apresentou erro foi preservado em uma pasta de segurança e a sincronização Cloud continuará normalmente.'
      : 'A sincronização Cloud continuará normalmente.',
  ]
  // An empty sentence would leave a double space, so it is dropped before joining.
  return sentences.filter(Boolean).join(' ')
}
