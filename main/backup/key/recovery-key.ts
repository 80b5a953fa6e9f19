import { createHash, randomBytes } from 'node:crypto'
import { accountSettingKey, getSecureSetting, getSetting, setSecureSetting, setSetting } from '../../frame/settings'

const usable = /^[\w-]{40,60}$/

/** The company's key on this computer; empty when it has none yet. */
export function storedRecoveryKey(): string {
  const name = accountSettingKey('backup_recovery_key')
  const sealed = getSecureSetting(name).trim()
  if (sealed) return sealed
  // An earlier program kept it as it is.
  const plain = getSetting(name).trim()
  if (plain && setSecureSetting(name, plain)) setSetting(name, '')
  return plain
}

/** The same, made at its first use. It never changes once it is there. */
export function ensureBackupRecoveryKey(): string {
  const stored = storedRecoveryKey()
  if (usable.test(stored)) return stored
  const made = randomBytes(32).toString('base64url')
  if (!setSecureSetting(accountSettingKey('backup_recovery_key'), made))
    throw new Error('Este computador não consegue guardar a chave com segurança. Nenhuma chave foi criada.')
  return made
}

/** Tells one key from another without giving it away. */
export const backupKeyHint = (key = ensureBackupRecoveryKey()): string =>
  createHash('sha256').update(key).digest('hex').slice(0, 12).toUpperCase()
