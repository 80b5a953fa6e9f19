import { chmodSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { sha256 } from '../../frame/sha256'
import type { HelperPayload } from './payload'

/** A harmless program that passes for one of Windows: its first letters are right and it is large enough. */
export function writeProgram(path: string, script: string): void {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, `MZ=1\n${script}\nexit $?\n${'#'.repeat(103_000)}`)
  chmodSync(path, 0o755)
}

/** An installed version that only notes how it was opened. */
const noting = (folder: string) => `echo "$(basename "$(dirname "$0")") $*" >> "${folder}/opened"`

/**
 * A computer with version 1.0.6 and an installer that brings 2.0.0. `installer` is what that one does in the end; it
 * knows the new version's folder as "$NEW".
 */
export function installation(folder: string, installer = 'exit 0') {
  const program = join(folder, 'app-1.0.6', 'QuorvoOnline.exe')
  const setUp = join(folder, 'setup.exe')
  writeProgram(program, noting(folder))
  writeProgram(setUp, `NEW="${folder}/app-2.0.0"; mkdir -p "$NEW"; cp "${program}" "$NEW/"\n${installer}`)
  const file = (name: string) => readFileSync(join(folder, name), 'utf8')
  const payload: HelperPayload = {
    switchOnly: false,
    parentPid: 0,
    attemptId: 'this one',
    targetVersion: '2.0.0',
    installerPath: setUp,
    expectedSha256: sha256(readFileSync(setUp)),
    expectedSize: statSync(setUp).size,
    installRoot: folder,
    installedExe: '',
    exeName: 'QuorvoOnline.exe',
    fallbackExe: program,
    markerPath: join(folder, 'pending-update.json'),
    logFile: join(folder, 'helper.log'),
    ackPath: join(folder, 'ack.json'),
    helperProgram: '',
  }
  writeFileSync(payload.markerPath, '{"phase":"awaiting_app_exit","attemptId":"this one","releaseId":"r7"}')
  return {
    payload,
    marker: () => JSON.parse(file('pending-update.json')),
    receipt: () => JSON.parse(file('ack.json')),
    log: () => file('helper.log'),
    /** Which versions were opened, and how. */
    opened(): string[] {
      try {
        return file('opened').trim().split('\n')
      } catch {
        return []
      }
    },
  }
}
