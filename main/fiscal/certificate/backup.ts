import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { originalFolders } from '../../frame/original-folders'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { accountStorageKey, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'

/*
 * The company's certificate as it was last stored in the cloud, kept here for the day on which the cloud loses it. The
 * file opens for this user of this computer alone. Companies that share a computer have a folder each.
 */

type CertificateBackupRecord = {
  version: number
  accountKey: string
  fileName: string
  contentBase64: string
  password: string
  allowEmptyCertificatePassword: boolean
  savedAt: string
}

export const isCertificateFileName = (name: unknown): boolean => /\.(pfx|p12)$/i.test(textOf(name))

const folderName = 'fiscal-protected'
const fileName = 'certificate-a1.bin'
const accountPath = () => resolve(state.desktop.folder('userData'), folderName, accountStorageKey(), fileName)

function locations(): string[] {
  const own = accountPath()
  const first = [state.desktop.folder('userData'), originalFolders.userData].filter(Boolean)
  return [...new Set([own, `${own}.previous`, ...first.map(folder => resolve(folder, folderName, fileName))])]
}

/** False where it could not be kept: the set-up goes on without it. */
export function saveLocalCertificateBackup(given: Fields): boolean {
  const contentBase64 = textOf(given.certificateBase64)
  if (!contentBase64) return false
  try {
    const record: CertificateBackupRecord = {
      version: 2,
      accountKey: accountStorageKey(),
      fileName: textOf(given.certificateFileName) || 'certificado-a1.pfx',
      contentBase64,
      password: String(given.certificatePassword ?? ''),
      allowEmptyCertificatePassword: Boolean(given.allowEmptyCertificatePassword),
      savedAt: now(),
    }
    const sealed = state.desktop.protect(JSON.stringify(record))
    if (!sealed) return false
    replaceFile(accountPath(), sealed)
    setSettings({
      fiscal_certificate_backup_available: '1',
      fiscal_certificate_backup_file_name: record.fileName,
      fiscal_certificate_backup_saved_at: record.savedAt,
    })
    return true
  } catch (error) {
    appendRuntimeLog(`Backup protegido do certificado: ${messageOf(error)}`)
    return false
  }
}

/** The old one stays beside it. */
function replaceFile(path: string, content: Uint8Array): void {
  try {
    if (existsSync(path)) copyFileSync(path, `${path}.previous`)
  } catch {
    // The new certificate matters more than the copy of the old one.
  }
  writeWhole(path, content, 0o600)
}

export function readLocalCertificateBackup(): CertificateBackupRecord | null {
  // No protected storage, no backup.
  if (!state.desktop.protect(fileName)) return null
  const own = accountPath()
  for (const path of locations()) {
    const record = existsSync(path) && readBackup(path)
    if (!record) continue
    if (path !== own) adopt(record)
    return record
  }
  return null
}

/** Null for a damaged file, for another company's and for what is no certificate. */
function readBackup(path: string): CertificateBackupRecord | null {
  try {
    const text = state.desktop.unprotect(readFileSync(path))
    if (text === null) throw new Error('protegido por outro usuário ou computador.')
    const record = recordOf(JSON.parse(text)) as Partial<CertificateBackupRecord>
    const version = Number(record.version ?? 1)
    const owner = textOf(record.accountKey) || ownerOfFirstVersion()
    if (!record.contentBase64 || !isCertificateFileName(record.fileName)) return null
    if (owner && owner !== accountStorageKey()) return null
    return {
      version,
      accountKey: owner,
      fileName: textOf(record.fileName),
      contentBase64: record.contentBase64,
      password: String(record.password ?? ''),
      allowEmptyCertificatePassword: record.allowEmptyCertificatePassword === true,
      savedAt: textOf(record.savedAt),
    }
  } catch (error) {
    appendRuntimeLog(`Leitura do backup protegido do certificado (${basename(path)}): ${messageOf(error)}`)
    return null
  }
}

/*
 * The first version's file names no company. The first one that reads it takes it over, and a note keeps the next
 * company on this computer from sending that certificate to its own cloud.
 */
const ownerNote = () => resolve(state.desktop.folder('userData'), folderName, 'certificate-a1.owner')
const ownerOfFirstVersion = (): string => (existsSync(ownerNote()) ? readFileSync(ownerNote(), 'utf8').trim() : '')

function adopt(record: CertificateBackupRecord): void {
  const { contentBase64: certificateBase64, fileName: certificateFileName, password: certificatePassword } = record
  const { allowEmptyCertificatePassword } = record
  const saved = { certificateBase64, certificateFileName, certificatePassword, allowEmptyCertificatePassword }
  if (saveLocalCertificateBackup(saved) && !record.accountKey) writeFileSync(ownerNote(), accountStorageKey())
}
