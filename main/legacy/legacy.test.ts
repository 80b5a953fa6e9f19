/*
 * Runs the older channels against an opened shop with a test cloud: the PIN lock, the making and
 * deleting of copies, the preparing of a restore, the takeover of an old restore marker and the
 * gate for cloud uploads. Throughout, ritaPin is the administrator's PIN and julianaPin a wrong
 * one for these operations. Each test gets its own shop, so files and counted tries do not carry
 * over.
 */
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { localBackupRows } from '../backup/local-backup'
import { writeActiveAccountMarker } from '../database/companies/active-account'
import { pendingRestoreMarkerPath } from '../database/files/staged-restore'
import { cloudFetch } from '../server/transport'
import { olderBackupFolder } from './backups/folder'
import { takeOverOlderRestore } from './backups/restore'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: julianaPin })
  writeActiveAccountMarker(shop.cloud.state.companies[0]!.tenantId)
})
afterEach(() => shop.close())

const userData = () => shop.desktop.folder('userData')

test('five wrong PINs close the door for five minutes, to the right one too', async () => {
  shop.clock.set('2026-03-04T12:00:00Z')
  const ask = async (pin: string) => (await shop.invoke('v653:verify-admin-pin', { pin })).message
  expect(await ask('12')).toBe('Informe um PIN administrativo válido.')
  // "12" was turned away for its form and did not count as a try. Had it counted, these four would
  // make five and the right PIN on the next line would be refused.
  for (let wrong = 0; wrong < 4; wrong++) expect(await ask(julianaPin)).toBe('PIN do administrador incorreto.')
  expect(await ask(ritaPin)).toBe('Administrador confirmado.')
  for (let wrong = 0; wrong < 5; wrong++) await ask(julianaPin)
  expect(await ask(ritaPin)).toBe('Muitas tentativas. Aguarde alguns minutos.')
  // Exactly five minutes are enough: the lock is already open at its last millisecond, not one
  // later.
  shop.clock.advance(5 * 60_000)
  expect(await ask(ritaPin)).toBe('Administrador confirmado.')
})

test('copies are made and listed; an administrator deletes them, and nothing outside of their folder', async () => {
  await shop.invoke('v653:backups-settings', { retention: 2 })
  for (let copy = 0; copy < 3; copy++) await shop.invoke('v653:backups-create')
  const { items, settings } = await shop.invoke('v653:backups-list')
  expect(settings).toEqual({ cloudBackupEnabled: true, localBackupEnabled: true, retention: 2 })
  expect(items.map(({ name }) => name)).toEqual(
    Array(2).fill(expect.stringMatching(/^QuorvoOnline-manual-.*\.sqlite$/)),
  )
  // Three copies were made and retention 2 leaves two. Four entries for two copies mean that each
  // has a second file beside it; deleting one copy below brings the folder down to two.
  expect(readdirSync(olderBackupFolder())).toHaveLength(4)

  writeFileSync(join(userData(), 'backups', 'other.db'), '')
  // The id is a good one here, so only the PIN can be the reason for the refusal.
  expect(await shop.invoke('v653:backups-delete', { ids: [items[0]!.id], pin: julianaPin })).toMatchObject({
    ok: false,
  })
  // Both kinds of slash try to climb out of the folder. The call still succeeds, but counts only
  // the one listed copy as deleted.
  const ids = ['../other.db', '..\\other.db', items[0]!.id]
  expect(await shop.invoke('v653:backups-delete', { ids, pin: ritaPin })).toMatchObject({ ok: true, deleted: 1 })
  expect(readdirSync(olderBackupFolder())).toHaveLength(2)
  expect(existsSync(join(userData(), 'backups', 'other.db'))).toBe(true)
})

test('a copy is checked and prepared before the program starts again; a damaged one changes nothing', async () => {
  await shop.invoke('v653:backups-create')
  const [copy] = (await shop.invoke('v653:backups-list')).items
  writeFileSync(join(olderBackupFolder(), 'damaged.db'), 'no database')
  expect(await shop.invoke('v653:backups-restore', { id: 'damaged.db', pin: ritaPin })).toEqual({
    ...{ ok: false, message: 'O conteúdo restaurado não é um banco SQLite válido.' },
  })
  expect(existsSync(pendingRestoreMarkerPath())).toBe(false)
  // The refused copy did not even lead to a backup of the present data. That row appears further
  // down, once a sound copy has been accepted.
  expect(localBackupRows()).toEqual([])

  expect(await shop.invoke('v653:backups-restore', { id: copy!.id, pin: ritaPin })).toEqual({
    ...{ ok: true, message: 'Restauração preparada. O PDV será reiniciado.' },
  })
  const { staged, sourceLabel } = JSON.parse(readFileSync(pendingRestoreMarkerPath(), 'utf8'))
  expect([existsSync(staged), sourceLabel]).toEqual([true, `v653:${copy!.name}`])
  // This is the way back: one local backup of the data as it stood before the restore.
  expect(localBackupRows().map(({ fileName }) => fileName)).toEqual([expect.stringContaining('antes-restauracao')])
})

test("a former version's restore is handed on; one that points elsewhere is set aside", () => {
  const marker = join(userData(), 'v653-pending-restore.json')
  const note = (source: string) =>
    writeFileSync(marker, JSON.stringify({ source, target: join(userData(), 'quorvo.db') }))
  const copy = join(olderBackupFolder(), 'copy.sqlite')
  // "copied" is no database, yet it is handed on below: the takeover checks where the paths lie,
  // not what the file holds. The second path lies beside userData and so outside of the backup
  // folder.
  for (const path of [copy, join(dirname(userData()), 'foreign.sqlite')]) writeFileSync(path, 'copied')

  note(join(dirname(userData()), 'foreign.sqlite'))
  takeOverOlderRestore()
  // Without force this throws when the file is gone, so it also shows that the refusal left the
  // foreign file where it was.
  rmSync(join(dirname(userData()), 'foreign.sqlite'))
  expect(readdirSync(userData()).filter(name => name.startsWith('v653-pending-restore.json.failed-'))).toHaveLength(1)
  expect(existsSync(pendingRestoreMarkerPath())).toBe(false)

  note(copy)
  takeOverOlderRestore()
  expect(existsSync(marker)).toBe(false)
  const { staged } = JSON.parse(readFileSync(pendingRestoreMarkerPath(), 'utf8'))
  expect(readFileSync(staged, 'utf8')).toBe('copied')
})

test("switched off by PIN, the cloud's copies stay here; everything else still goes out", async () => {
  const off = { cloudBackupEnabled: false }
  // Without a PIN the setting stays as it was, and the refusal still reports the present value,
  // true.
  expect(await shop.invoke('v653:backups-settings', off)).toMatchObject({ ok: false, cloudBackupEnabled: true })
  expect(await shop.invoke('v653:backups-settings', { ...off, pin: ritaPin })).toMatchObject({ ok: true, ...off })
  const ask = async (path: string, method = 'POST') =>
    (await cloudFetch(`${shop.cloud.url}${path}`, { method, body: method === 'GET' ? undefined : '{}', timeout: 5000 }))
      .text
  // Three spellings of an upload: the plain path, one with a slash at the end, and the route as an
  // encoded parameter. The refusal comes back as the text of an answer, not as a rejection.
  for (const path of ['/api/backups', '/api/backups/upload/', '/api/index.php?route=%2Fbackups'])
    expect(await ask(path)).toContain('Backup Cloud desativado neste PDV.')
  // Both resemble an upload address but go on after "backups": in "route=%2Fbackups%2Fdelete"
  // neither "&" nor the end of the text follows, so the gate lets it pass.
  for (const path of ['/api/backups/preferences', '/api/index.php?route=%2Fbackups%2Fdelete'])
    expect(await ask(path)).not.toContain('desativado neste PDV')
  // The same address as the first upload above, but reading with GET is let through.
  expect(await ask('/api/backups', 'GET')).not.toContain('desativado neste PDV')
})
