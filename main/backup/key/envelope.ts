import { createCipheriv, createDecipheriv, createHash, randomBytes, scryptSync } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { isRecord, parsed } from '../../../common/json'
import { backupKeyHint, ensureBackupRecoveryKey } from './recovery-key'

/*
 * A copy that was sealed on a computer before it left the shop: a mark, a line with what is needed to open it, and the
 * sealed bytes. The cloud keeps such copies from earlier versions; new ones it encrypts itself.
 */

const magic = Buffer.from('QRVOENC1')
const lineFeed = 0x0a

const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')
const derivedKey = (key: string, salt: Buffer) => scryptSync(key, salt, 32, { N: 16384, r: 8, p: 1 })

export const isPrivateBackup = (bytes: Uint8Array): boolean => magic.equals(bytes.subarray(0, magic.length))

export function encryptPrivateBackup(bytes: Uint8Array, key = ensureBackupRecoveryKey()): Buffer {
  const salt = randomBytes(16)
  const iv = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', derivedKey(key, salt), iv).setAAD(magic)
  const sealed = Buffer.concat([cipher.update(bytes), cipher.final()])
  const header = {
    v: 1,
    alg: 'AES-256-GCM',
    kdf: 'scrypt',
    salt: salt.toString('base64'),
    iv: iv.toString('base64'),
    tag: cipher.getAuthTag().toString('base64'),
    plainSha256: sha256(bytes),
    keyHint: backupKeyHint(key),
  }
  return Buffer.concat([magic, Buffer.from(`\n${JSON.stringify(header)}\n`), sealed])
}

/** What was sealed; bytes that never were come back as they are. */
export function decryptPrivateBackup(bytes: Buffer, key: string): Buffer {
  if (!isPrivateBackup(bytes)) return bytes
  const start = bytes.indexOf(lineFeed)
  const end = start < 0 ? -1 : bytes.indexOf(lineFeed, start + 1)
  if (end < 0) throw new Error('Envelope de backup incompleto.')
  const header = parsed(bytes.toString('utf8', start + 1, end))
  if (!isRecord(header)) throw new Error('Cabeçalho do Cofre Privado inválido.')
  const hint = textOf(header.keyHint).toUpperCase()
  if (hint && hint !== backupKeyHint(key)) throw new Error('A chave de recuperação não pertence a este backup.')

  try {
    const part = (name: 'salt' | 'iv' | 'tag') => Buffer.from(textOf(header[name]), 'base64')
    // A shorter tag would be easier to forge.
    const opening = createDecipheriv('aes-256-gcm', derivedKey(key, part('salt')), part('iv'), { authTagLength: 16 })
    opening.setAAD(magic).setAuthTag(part('tag'))
    const plain = Buffer.concat([opening.update(bytes.subarray(end + 1)), opening.final()])
    const known = textOf(header.plainSha256)
    if (known && known !== sha256(plain)) throw new Error('Another content than the one that was sealed.')
    return plain
  } catch (cause) {
    throw new Error('Não foi possível abrir o Cofre Privado. Confira a chave de recuperação.', { cause })
  }
}
