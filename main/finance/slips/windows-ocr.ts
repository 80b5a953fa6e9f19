import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { decodeWindowsPrintOutput } from '../../../common/printing/windows-output'
import script from '../../../desktop/system/windows-ocr.ps1?raw'
import { powershell } from '../../../desktop/system/windows-programs'
import { state } from '../../frame/state'
import { writeScript } from '../../printing/windows/worker'

/** The text in a picture, as Windows reads it; empty where it finds none. On other systems nobody reads pictures. */
export async function windowsOcr(picturePath: string): Promise<string> {
  const folder = join(state.desktop.folder('temp'), 'QuorvoOnline')
  const program = join(folder, 'windows-ocr.ps1')
  await mkdir(folder, { recursive: true })
  await writeScript(program, script)
  // After a script's file PowerShell takes everything as it is: nothing in the path is read as a command.
  const args = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-File', program]
  const { code, output, errors } = await state.machine.run(powershell(), [...args, '-InputPath', picturePath], {
    limitMs: 60_000,
    limitBytes: 8 * 1024 * 1024,
  })
  if (code !== 0) throw new Error(decodeWindowsPrintOutput(errors) || 'Não foi possível ler a imagem.')
  return decodeWindowsPrintOutput(output)
}
