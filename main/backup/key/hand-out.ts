/*
 * Hands out the company's recovery key in three ways: as a value, to the clipboard, or in a text
 * file. The latter two start from the first, which makes a key if no usable one is stored, and
 * they return only its hint.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { replaceChosen } from '../../frame/chosen-file'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { backupKeyHint, ensureBackupRecoveryKey } from './recovery-key'

/* The key leaves the program only for whoever asks for it, so that it outlives this computer. */

export function recoveryKey() {
  const key = ensureBackupRecoveryKey()
  return { key, keyHint: backupKeyHint(key) }
}

export function copyRecoveryKey() {
  const { key, keyHint } = recoveryKey()
  state.desktop.copyText(key)
  return { ok: true as const, keyHint }
}

export async function exportBackupRecoveryKey() {
  const company = tenantRequestContext()
  const { key, keyHint } = recoveryKey()
  const filePath = await state.desktop.chooseTarget({
    title: 'Guardar chave de recuperação do QuorvoOnline',
    path: join(state.desktop.folder('documents'), `QuorvoOnline-Chave-Recuperacao-${keyHint}.txt`),
    filter: { name: 'Arquivo de texto', extensions: ['txt'] },
  })
  // Cancelling writes no file, but a key made a moment ago for this export stays stored.
  if (!filePath) return { canceled: true as const }
  // The dialog may stay open while the company changes; checking here keeps one company's key from
  // being saved after a switch to another.
  assertTenantRequestContext(company)
  const lines = [
    'QUORVOONLINE - CHAVE DE RECUPERAÇÃO DO COFRE PRIVADO',
    '',
    `Chave: ${key}`,
    `Identificador: ${keyHint}`,
    '',
    'Guarde em local seguro. Sem esta chave, ninguém consegue abrir seus backups privados, inclusive o suporte QuorvoOnline.',
    '',
  ]
  await replaceChosen('document', filePath, unfinished => writeFile(unfinished, lines.join('\n')))
  return { ok: true as const, filePath, keyHint }
}
