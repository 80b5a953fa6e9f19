/*
 * Tests the sealed envelope on plain buffers and the stored recovery key in an opened shop. The
 * envelope cases seal, alter and reopen bytes without asking for a stored key. The others go
 * through the shop's channels or the settings, and check where the key may and may not be found
 * afterwards.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { accountSettingKey, getSetting, setSetting } from '../../frame/settings'
import { decryptPrivateBackup, encryptPrivateBackup } from './envelope'
import { backupKeyHint, storedRecoveryKey } from './recovery-key'

const key = 'k'.repeat(43)
const plain = Buffer.from('SQLite format 3\0 and much more')

/** The same envelope with other header fields. */
function with_(header: object): Buffer {
  const sealed = encryptPrivateBackup(plain, key)
  // The header lies between the nine bytes of "QRVOENC1" with its newline and the next newline, so
  // the search starts at 9.
  const end = sealed.indexOf('\n', 9)
  const fields = { ...JSON.parse(sealed.toString('utf8', 9, end)), ...header }
  return Buffer.concat([Buffer.from(`QRVOENC1\n${JSON.stringify(fields)}`), sealed.subarray(end)])
}

test('what was sealed opens with its key alone, and undamaged', () => {
  const sealed = encryptPrivateBackup(plain, key)
  expect(decryptPrivateBackup(sealed, key)).toEqual(plain)
  expect(decryptPrivateBackup(plain, '')).toBe(plain)
  // A hint in lower case still matches, and a header without plainSha256 still opens, since
  // JSON.stringify drops undefined fields.
  expect(
    decryptPrivateBackup(with_({ keyHint: backupKeyHint(key).toLowerCase(), plainSha256: undefined }), key),
  ).toEqual(plain)

  const damaged = Buffer.from(sealed)
  damaged[damaged.length - 1]! ^= 1
  const closed = 'Não foi possível abrir o Cofre Privado. Confira a chave de recuperação.'
  // A wrong hint is named as such. With the hint emptied, the same wrong key gets only the general
  // message, as do a four-byte tag and one flipped bit.
  const cases: [Buffer, string, string][] = [
    [sealed, 'other', 'A chave de recuperação não pertence a este backup.'],
    [with_({ keyHint: '' }), 'other', closed],
    [with_({ tag: with_({}).toString('base64', 0, 4) }), key, closed],
    [damaged, key, closed],
    [sealed.subarray(0, 40), key, 'Envelope de backup incompleto.'],
    [Buffer.from('QRVOENC1\n{\n'), key, 'Cabeçalho do Cofre Privado inválido.'],
  ]
  for (const [bytes, given, message] of cases) expect(() => decryptPrivateBackup(bytes, given)).toThrow(message)
})

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

test('the key is made once, kept sealed, and given only to whoever manages the settings', async () => {
  expect(storedRecoveryKey()).toBe('')
  const { key, keyHint } = await shop.invoke('backup:key:get')
  // 32 random bytes make 43 base64url characters without padding.
  expect(key).toMatch(/^[\w-]{43}$/)
  expect(await shop.invoke('backup:key:copy')).toEqual({ ok: true, keyHint })
  expect(shop.desktop.clipboard).toBe(key)
  // Searches every setting, whatever its name. An underscore in the key matches any character in
  // LIKE, which can only find more, so zero still proves absence.
  expect(shop.db.prepare('SELECT COUNT(*) FROM settings WHERE value LIKE ?').pluck().get(`%${key}%`)).toBe(0)

  const target = join(shop.desktop.folder('documents'), 'chave.txt')
  shop.desktop.answers.push(target)
  expect(await shop.invoke('backup:key:export')).toMatchObject({ ok: true, filePath: target })
  expect(readFileSync(target, 'utf8').split('\n')[2]).toBe(`Chave: ${key}`)

  shop.login(julianaPin)
  for (const channel of ['backup:key:get', 'backup:key:copy', 'backup:key:export'] as const)
    await expect(shop.invoke(channel)).rejects.toThrow()
})

test('a key of an earlier program is taken over and no longer lies in the clear', () => {
  setSetting(accountSettingKey('backup_recovery_key'), key)
  // The first read moves the key into the sealed setting and the second finds it there; both must
  // give the same text.
  expect([storedRecoveryKey(), storedRecoveryKey()]).toEqual([key, key])
  expect(getSetting(accountSettingKey('backup_recovery_key'))).toBe('')
})
