import { localDateKey } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { forOperator } from '../frame/operator-message'
import { appendRuntimeLog } from '../frame/runtime-log'
import { accountSettingKey, getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { type TenantRequestContext, tenantContextChanged } from '../frame/tenant-context'
import { createLocalBackup, daysCopy } from './local-backup'
import { noteCopyRefusal, tellDataInDanger } from './overdue'
import { isUploadWaiting, sendAgain } from './remote/days-copy'
import { askForCopies } from './remote/list'
import { isSwitchedOffHere } from './remote/preferences'

const afterMs = 5000
/** The account is asked for every minute. Where no copy can be made, a try each time would only wear out the disk. */
const restMs = 10 * 60_000

/** Only the running program makes copies by itself; a test or an example says when. */
let keeping = false
/** Until the copy is made and sent. */
let armed: NodeJS.Timeout | undefined
let failedAt = Number.NEGATIVE_INFINITY

export function keepDailyCopies(on = true): void {
  keeping = on
}

const isCopyMissing = () => getSetting(accountSettingKey('last_local_backup_day')) !== localDateKey()

/**
 * The day's copy, made by itself: with or without a network, some seconds after the company's account was asked for. While
 * the cloud answers, a copy that it never confirmed goes there again.
 */
export function scheduleAutomaticBackup507(company: TenantRequestContext, answered = false): void {
  if (!keeping || armed || performance.now() - failedAt < restMs) return
  if (!isCopyMissing() && !(answered && isUploadWaiting())) return
  const own = setTimeout(async () => {
    try {
      await keepDay(company, answered)
    } catch (error) {
      appendRuntimeLog(`Backup automático pendente: ${messageOf(error)}`)
      if (!tenantContextChanged(company)) {
        noteCopyRefusal(messageOf(forOperator('Backup automático', error)))
        tellDataInDanger()
      }
      // Whoever signs in anew ends a copy, too; the next one has nothing to wait for.
      if (armed === own && !tenantContextChanged(company)) failedAt = performance.now()
    } finally {
      if (armed === own) armed = undefined
    }
  }, afterMs)
  armed = own.unref()
}

async function keepDay(company: TenantRequestContext, answered: boolean): Promise<void> {
  const isOver = () => !state.databaseOpen || tenantContextChanged(company)
  if (isOver()) return
  // The account's record can be older than what was decided here; only the copies' own list ends that.
  if (answered && isSwitchedOffHere()) await askForCopies().catch(() => {})
  if (isOver()) return
  const { cloudError } = isCopyMissing()
    ? await createLocalBackup('automatic', true)
    : isUploadWaiting()
      ? await sendAgain(daysCopy(localDateKey()))
      : {}
  if (cloudError) appendRuntimeLog(`Backup Cloud pendente: ${cloudError}`)
}

export function forgetAutomaticBackup(): void {
  noteCopyRefusal('')
  clearTimeout(armed)
  armed = undefined
  failedAt = Number.NEGATIVE_INFINITY
}
