/*
 * Keeps copies of a company's database in the company's own record, and lists, hands out and
 * deletes them. A copy arrives as base64 with its hash; keepBackup checks it, replaces the one of
 * the same computer and day, and cuts the list to its limit. The switch backupsOff stops new
 * copies, while those already kept can still be listed and downloaded. Answers carry the policy
 * along, so the program learns the current settings from listing and saving too.
 */
import { createHash, randomUUID } from 'node:crypto'
import { type CompanyAsk, type CompanyRoutes, now, Refusal, text } from '../ask'
import { deviceOf } from '../devices'
import type { Company, Json } from '../state'

/** A copy of a company's database. The local service encrypts nothing: it only says what the true one does. */
export type Backup = {
  id: string
  deviceId: string
  /**
   * Eight digits, such as "20240131", are what momentOf turns into a date. Together with the
   * device it decides which copy a new one replaces.
   */
  backupDay: string
  createdAt: string
  /**
   * Of the decoded bytes, not of the longer base64 text.
   */
  sizeBytes: number
  encryptionMode: 'server_aes256gcm' | 'client_zero_knowledge'
  /** Of the key that sealed the copy before it came. */
  keyHint: string
  /**
   * In hex, over the decoded bytes; the sender has to name the same value.
   */
  sha256: string
  contentFormat: string
  contentBase64: string
}

/**
 * keepBackup applies cloudKeep; the other figures are only passed on in the preferences.
 */
const keep = { cloudKeep: 12, dailyKeep: 10, checkpointKeep: 2, checkpointEveryDays: 3 }

/** On until the company switches it off. */
export const backupPreferences = ({ backupsOff = false }: Company) => ({
  tenantEnabled: !backupsOff,
  globalEnabled: true,
  effectiveEnabled: !backupsOff,
  ...keep,
})
export const backupPrivacy = ({ backupsOff = false }: Company) => ({ cloudBackupEnabled: !backupsOff })

const policyOf = (company: Company) => ({
  preferences: backupPreferences(company),
  privacy: backupPrivacy(company),
})

/**
 * The list leaves out the content, which can be large; the download route gives it for a single
 * copy.
 */
const listed = ({ id, createdAt, sizeBytes, encryptionMode, keyHint, backupDay }: Backup): Json => ({
  id,
  created_at: createdAt,
  size_bytes: sizeBytes,
  encryption_mode: encryptionMode,
  key_hint: keyHint,
  backup_day: backupDay,
})

export const backupRoutes: CompanyRoutes = {
  'GET /api/backups': ({ company }) => ({
    ok: true,
    backups: (company.backups ?? []).map(listed),
    ...policyOf(company),
  }),
  'POST /api/backups': keepBackup,
  'POST /api/backups/preferences': ({ company, body }) => {
    // Anything but a true boolean switches backups off, a missing value included.
    company.backupsOff = body.enabled !== true
    return { ok: true, ...policyOf(company) }
  },
  'POST /api/backups/delete': ({ company, body }) => {
    const ids = Array.isArray(body.ids) ? body.ids.map(String) : []
    // With "all" nothing is kept, whatever ids are sent. Ids that match no copy are ignored and
    // don't count as deleted.
    const kept = (company.backups ?? []).filter(({ id }) => body.all !== true && !ids.includes(id))
    const gone = (company.backups ?? []).filter(backup => !kept.includes(backup))
    company.backups = kept
    return { ok: true, deleted: gone.length, bytesFreed: gone.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0) }
  },
  'GET /api/backups/:id/download': ({ company, params: [id] }) => {
    const backup = company.backups?.find(one => one.id === id)
    if (!backup) throw new Refusal(410, 'Este backup não existe mais no Cloud.')
    const { deviceId: _, ...record } = backup
    return { ok: true, backup: record }
  },
}

/** One for each computer and day, so that a copy that arrives again does no harm. */
function keepBackup(ask: CompanyAsk) {
  const { company, body } = ask
  if (company.backupsOff) throw new Refusal(403, 'O backup Cloud está desligado para esta empresa.')
  const device = deviceOf(ask)
  const contentBase64 = text(body.contentBase64)
  const bytes = Buffer.from(contentBase64, 'base64')
  const sha256 = createHash('sha256').update(bytes).digest('hex')
  // The hash is taken again from what arrived, so a copy cut short on its way is refused before it
  // replaces a good one. Empty content needs its own check, because its hash could match.
  if (!bytes.length || sha256 !== text(body.sha256)) throw new Refusal(422, 'O backup chegou incompleto ao Cloud.')
  const backupDay = text(body.backupDay)
  const backup: Backup = {
    id: randomUUID(),
    deviceId: device.id,
    backupDay,
    createdAt: momentOf(backupDay),
    sizeBytes: bytes.length,
    // Earlier versions of the program sealed their copies themselves.
    encryptionMode: body.encrypted === true ? 'client_zero_knowledge' : 'server_aes256gcm',
    keyHint: text(body.keyHint),
    sha256,
    contentFormat: text(body.contentFormat),
    contentBase64,
  }
  const others = (company.backups ?? []).filter(one => one.deviceId !== device.id || one.backupDay !== backupDay)
  // Sorting has to come before the cut, so that the oldest copies fall out. The limit of 12 holds
  // for the whole company, so its computers share it.
  company.backups = [backup, ...others]
    .sort((one, other) => other.createdAt.localeCompare(one.createdAt))
    .slice(0, keep.cloudKeep)
  const { contentBase64: _, deviceId: __, ...record } = backup
  return { ok: true, backup: record, ...policyOf(company) }
}

/** An example shop tells of days that are over. */
function momentOf(day: string): string {
  // "20240131" becomes "2024-01-31", which compares as text in the order of time. A day before
  // today gets 22:00 UTC of that day; today gets the present moment.
  const date = day.replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3')
  return date < now().slice(0, 10) ? `${date}T22:00:00.000Z` : now()
}
