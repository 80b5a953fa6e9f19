import { authorizeOwnerAdminPin } from '../../access/authorize'
import type { UserRow } from '../../access/operators/pin-hash'
import type { Db } from '../../database/connection'
import type { Losses } from '../../database/files/losses'
import { lossesInWords } from '../../database/files/losses-in-words'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { scheduleRestoreRelaunch } from '../../program/window/quit'
import { beforeRestore, createLocalBackup } from '../local-backup'
import type { RestoreResult } from '../records'
import { isFullRestore, normalizeBackupRestoreGroups } from './groups'
import { applySelectiveBackupRestore, assertRestorableHere } from './selective'
import { clearStaging, inWords, stageDatabaseRestore, type TakenIn, validateCopy } from './staging'

/** Which databases are being restored, up to the new start: a second restore would meet half of the first one. */
const underWay = new WeakSet<Db>()

export type Chosen = {
  taken: TakenIn
  /** "local:" or "cloud:", and the name there. */
  label: string
  staged: { action: string; details: object; message: string }
}

export type RestoreRequest = {
  pin: unknown
  groups?: unknown
  /** Of a whole copy: this computer takes the place of the one that made it. Else an owner is asked afterwards. */
  replacesRegister?: unknown
}

/** The person who brings data back: nothing is looked at before their PIN. */
export function authorizeBackupRestore(pin: unknown): UserRow {
  const user = authorizeOwnerAdminPin(pin, 'restaurar o backup')
  audit(user.id, 'backup.restore.authorized', '')
  return user
}

/**
 * Brings data back from the copy that `choose` takes into the working folder; null where nobody chose one. All checks come
 * before the first change, and so does a way back.
 */
export async function restoreFrom(
  request: RestoreRequest,
  choose: (company: TenantRequestContext) => Promise<Chosen | null>,
): Promise<RestoreResult> {
  const company = tenantRequestContext()
  const { db } = state
  if (underWay.has(db)) throw new Error('Uma restauração já está em andamento. Aguarde o QuorvoOnline reiniciar.')
  const user = authorizeBackupRestore(request.pin)
  const groups = normalizeBackupRestoreGroups(request.groups ?? ['full'])
  if (!groups.length) throw new Error('Escolha ao menos um grupo de dados para restaurar.')
  assertRestorableHere(groups)
  underWay.add(db)
  let chosen: Chosen | null = null
  try {
    await clearStaging()
    chosen = await choose(company)
    assertTenantRequestContext(company)
    if (!chosen) {
      underWay.delete(db)
      return { canceled: true }
    }
    const losses = await validateCopy(chosen.taken.path)
    const wanted = !losses || (await isWantedAllTheSame(losses))
    assertTenantRequestContext(company)
    if (!wanted) {
      underWay.delete(db)
      return { canceled: true }
    }
    await createLocalBackup(beforeRestore, false)
    assertTenantRequestContext(company)
    const result = await put(chosen, groups, user, request.replacesRegister === true)
    scheduleRestoreRelaunch()
    return result
  } catch (error) {
    underWay.delete(db)
    throw inWords(error)
  } finally {
    chosen?.taken.remove()
  }
}

/** What a damaged copy lacks is told before anything is changed: another day's may be whole. */
async function isWantedAllTheSame(losses: Losses): Promise<boolean> {
  const missing = lossesInWords(losses)
  const chosen = await state.desktop.ask({
    type: 'warning',
    title: 'Restaurar backup do QuorvoOnline',
    message: 'Esta cópia está danificada. O que ainda podia ser lido foi recuperado.',
    detail: missing.length ? missing.join(' ') : 'Nenhuma venda e nenhum cadastro se perdeu.',
    buttons: ['Voltar', 'Restaurar mesmo assim'],
  })
  return chosen === 1
}

async function put(
  { taken, label, staged }: Chosen,
  groups: string[],
  user: UserRow,
  replacesRegister: boolean,
): Promise<RestoreResult> {
  if (isFullRestore(groups)) {
    const { sha256 } = await stageDatabaseRestore(taken.path, label, { replacesRegister })
    audit(user.id, staged.action, { ...staged.details, sha256 })
    return { ok: true, restarting: true, message: staged.message }
  }
  const selective = (await applySelectiveBackupRestore(taken.path, groups, user, label))!
  const { rowCount, skipped } = selective
  const leftOut =
    groups[0] === 'barcodes' || !skipped
      ? ''
      : ` ${skipped} não voltaram, porque hoje os números deles pertencem a outros registros.`
  const message = `${rowCount} registro(s) dos módulos escolhidos foram recuperados.${leftOut} O QuorvoOnline será reiniciado.`
  return { ok: true, restarting: true, selective, message }
}
