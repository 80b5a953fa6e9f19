/*
 * Restores from a database file on this computer. A backupId leads to the backup folder, and
 * without one a dialog asks for the file; either path is then taken in and handed to restoreFrom
 * with its label and the message for the user.
 */
import { basename, join, resolve } from 'node:path'
import { textOf } from '../../../common/fields'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import { cacheFile } from '../../updates/download/installer-files'
import { backupDirectory } from '../local-backup'
import type { RestoreResult } from '../records'
import { type Chosen, type RestoreRequest, restoreFrom } from './run'
import { takeIn } from './staging'

export type LocalRestoreRequest = RestoreRequest & { backupId?: unknown }

/** From a copy in the company's folder, or from any file that somebody chooses. */
export const restoreLocalBackup = ({ backupId, ...request }: LocalRestoreRequest): Promise<RestoreResult> =>
  restoreFrom(request, async company => {
    const file = textOf(backupId) ? listedCopy(textOf(backupId)) : await chosenFile(company)
    // A dialog closed without a choice ends here, with null instead of an error.
    if (!file) return null
    const source = basename(file)
    const chosen: Chosen = {
      taken: await takeIn(file, 'inspect'),
      label: `local:${source}`,
      staged: {
        action: 'backup.restore.staged',
        details: { source },
        message: 'Backup validado e preparado. O QuorvoOnline será reiniciado para concluir a restauração.',
      },
    }
    return chosen
  })

/** Only what lies in the folder itself, whatever the name says. */
function listedCopy(id: string): string {
  // Backslashes are turned first, so that basename cuts Windows paths on other systems too:
  // "x\y\a.db" becomes "a.db".
  const file = join(backupDirectory(), basename(id.replaceAll('\\', '/')))
  if (!cacheFile(backupDirectory(), file)) throw new Error('Backup local não encontrado.')
  return file
}

async function chosenFile(company: TenantRequestContext): Promise<string | undefined> {
  const [file] = await state.desktop.chooseFiles({
    title: 'Restaurar backup do QuorvoOnline',
    folder: backupDirectory(),
    filters: [{ name: 'Backup QuorvoOnline', extensions: ['db'] }],
  })
  // Checked after the dialog, which may stay open for long, and before the chosen path is used.
  assertTenantRequestContext(company)
  // It changes while it is read.
  if (file && resolve(file) === resolve(state.databasePath))
    throw new Error('Este é o banco de dados em uso. Escolha uma cópia dele.')
  return file
}
