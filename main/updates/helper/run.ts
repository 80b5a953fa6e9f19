/*
 * Carries an update to its end while the old program, another process, closes. It either installs
 * a checked package or switches to a version already on disk; both paths write a receipt, wait for
 * the old process to end and then open the new program. The marker file records the phase, and
 * each write to it first makes sure that this attempt is still wanted. An error on either path
 * leads to one recovery, while an attempt that was given up just ends with a line in the log.
 */
import { statSync } from 'node:fs'
import { resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { messageOf } from '../../frame/failure'
import { writeWhole } from '../../frame/whole-file'
import { sha256File } from '../download/installer-files'
import { installerLooksValid } from '../files'
import { appendLog, assertWanted, GivenUp, writeMarker } from './diary'
import { findInstalledExecutable } from './installed'
import type { HelperPayload } from './payload'
import { openDetached, processExists, runHidden } from './processes'
import { repairStableShortcuts } from './shortcuts'

/** How long each step may take, in milliseconds. */
const patience = { installer: 4 * 60_000, appearing: 2 * 60_000, closing: 3 * 60_000 }

/** Success, and success with a restart of Windows that was begun or is still needed. */
const installed = [0, 1641, 3010]

const now = () => new Date().toISOString()

/**
 * Brings in the new version while the old program closes, and opens it. Whatever goes wrong is noted, and the old
 * version opened again: the shop is never left without a program.
 */
export async function finishUpdate(payload: HelperPayload, limits = patience): Promise<void> {
  const tell = (text: string) => appendLog(payload.logFile, text)
  // As soon as the old program has its receipt it closes, and whoever fails has to open it again.
  let closing = false
  // closing turns true only after the receipt is on disk. If the attempt is no longer wanted or
  // the write fails, it stays false, and recovery doesn't wait for a program that was told
  // nothing.
  const confirm = (phase: string) => {
    assertWanted(payload)
    const { attemptId, parentPid, targetVersion, ackPath } = payload
    const receipt = { attemptId, parentPid, targetVersion, phase, helperPid: process.pid, lastError: '' }
    writeWhole(ackPath, JSON.stringify(receipt, null, 2))
    closing = true
  }
  const closed = (late: string) => untilClosed(payload.parentPid, limits.closing, late)

  try {
    await (payload.switchOnly ? switchOver() : install())
  } catch (error) {
    // A given-up attempt leaves the marker alone, since it may belong to a later attempt by now.
    if (error instanceof GivenUp) tell(`Auxiliar encerrado; a versão em uso continua aberta: ${error.message}.`)
    else await recover(messageOf(error) || 'Falha desconhecida.')
  }

  async function install(): Promise<void> {
    const { parentPid, targetVersion } = payload
    const helper = { helperStartedAt: now(), helperPid: process.pid, helperParentPid: parentPid }
    await writeMarker(payload, { phase: 'validating', ...helper, lastError: '' })
    tell(`Auxiliar próprio iniciado (PID ${process.pid}); preparando a nova versão sem interromper o PDV ${parentPid}.`)
    // Must come before the receipt: a package that fails here leaves the old program open, as it
    // hasn't been told to close.
    const installer = await checkedInstaller(payload)
    confirm('awaiting_app_exit')
    await writeMarker(payload, { phase: 'installing', lastError: '' })
    tell(`Integridade confirmada; instalando a nova versão lado a lado enquanto o PDV continua aberto: ${installer}.`)

    const late = 'O instalador não respondeu dentro de quatro minutos.'
    const code = await runHidden(installer, ['--silent'], { limitMs: limits.installer, late })
    tell(`Instalador finalizado com código ${code}.`)
    if (!installed.includes(code)) throw new Error(`O instalador retornou o código ${code}.`)
    // An accepted exit code isn't enough; the program's file must be found in a folder of the
    // target version.
    const program = await appeared(payload, limits.appearing)
    const arrived = { ...payload, installedExe: program }
    await repairStableShortcuts(arrived, tell)
    await writeMarker(payload, { phase: 'ready_to_switch', preparedAt: now(), installedExe: program, lastError: '' })
    tell(`Versão ${targetVersion} pronta em ${program}; aguardando somente o PDV antigo encerrar para trocar.`)

    // If this runs out, recovery waits for the same limit once more, so with the default 3 minutes
    // an old program that never closes holds the helper for about 6.
    await closed('A nova versão foi preparada, mas o PDV não encerrou dentro do tempo de segurança.')
    await pause(650)
    await repairStableShortcuts(arrived, tell)
    // Noted before opening: an attempt given up meanwhile stops here, and an opening that fails
    // replaces this phase with failed.
    await noteInstalled(program)
    tell(`PDV antigo encerrado; reabrindo a versão ${targetVersion} em ${program}.`)
    await open(program, 'A versão nova foi instalada, mas não pôde ser reaberta.')
  }

  async function switchOver(): Promise<void> {
    const { parentPid } = payload
    // An empty path stays empty and is refused below; resolve would turn it into the current
    // folder.
    const program = payload.installedExe && resolve(payload.installedExe)
    if (!installerLooksValid(program)) throw new Error('A nova versão preparada não foi encontrada ou está incompleta.')
    const helper = { switchHelperStartedAt: now(), switchHelperPid: process.pid, helperParentPid: parentPid }
    await writeMarker(payload, { phase: 'ready_to_switch', ...helper, installedExe: program, lastError: '' })
    confirm('ready_to_switch')
    tell(`Auxiliar de troca iniciado (PID ${process.pid}); aguardando o PDV ${parentPid} encerrar.`)
    await repairStableShortcuts({ ...payload, installedExe: program }, tell)

    await closed('O PDV anterior não encerrou dentro do tempo de segurança.')
    await pause(500)
    await repairStableShortcuts({ ...payload, installedExe: program }, tell)
    await noteInstalled(program)
    tell(`Troca confirmada; abrindo ${program}.`)
    await open(program, 'A nova versão estava pronta, mas não pôde ser aberta.')
  }

  async function noteInstalled(program: string): Promise<void> {
    const at = { installedAt: now(), helperFinishedAt: now() }
    await writeMarker(payload, { phase: 'installed', ...at, installedExe: program, lastError: '' })
  }

  async function recover(text: string): Promise<void> {
    tell(`Falha no auxiliar: ${text}`)
    const failure = { failedAt: now(), helperFinishedAt: now(), automaticRetryBlocked: true, lastError: text }
    // The old version is opened again whatever becomes of the note.
    await writeMarker(payload, { phase: 'failed', helperParentPid: payload.parentPid, ...failure }).catch(() => {})
    await pause(500)
    // It may still be closing, as it was told to.
    if (closing) await untilClosed(payload.parentPid, limits.closing, '').catch(() => {})
    // A parentPid of 0 counts as gone, so the old version is opened then too.
    if (processExists(payload.parentPid))
      tell('O PDV permaneceu aberto porque a preparação da atualização falhou antes da troca.')
    else if (await openDetached(payload.fallbackExe, ['--quorvo-update-recovery']))
      tell('A versão anterior foi reaberta automaticamente após a falha.')
  }
}

/** The staged installer, if it is byte for byte what was published. */
async function checkedInstaller({ installerPath, expectedSize, expectedSha256 }: HelperPayload): Promise<string> {
  const installer = resolve(installerPath)
  const file = installerPath ? statSync(installer, { throwIfNoEntry: false }) : undefined
  if (!file?.isFile()) throw new Error('O instalador preparado não foi encontrado.')
  // Size 0 means unknown and skips this; otherwise one byte more or less refuses the file before
  // it is hashed.
  if (expectedSize > 0 && file.size !== expectedSize)
    throw new Error(`O tamanho do instalador mudou antes da execução. Esperado=${expectedSize}; atual=${file.size}.`)
  // An empty or malformed hash refuses the file without reading it. Capitals would fail too, but
  // decodePayload has already lowered them.
  if (!/^[0-9a-f]{64}$/.test(expectedSha256) || (await sha256File(installer)) !== expectedSha256)
    throw new Error('O SHA-256 do instalador não confere. A instalação foi bloqueada.')
  return installer
}

async function appeared(payload: HelperPayload, limitMs: number): Promise<string> {
  // Looks first and asks for the time afterwards, so a version that arrives during the last pause
  // still counts, even slightly past the limit.
  for (const end = Date.now() + limitMs; ; await pause(650)) {
    const program = findInstalledExecutable(payload)
    if (program) return program
    if (Date.now() >= end)
      throw new Error(`A versão ${payload.targetVersion} não apareceu nas pastas de instalação dentro do prazo.`)
  }
}

/**
 * A pid that is gone, or 0, returns at once. The process is asked before the clock, so one that
 * ends during the last pause is no failure.
 */
async function untilClosed(pid: number, limitMs: number, late: string): Promise<void> {
  for (const end = Date.now() + limitMs; processExists(pid); await pause(250))
    if (Date.now() >= end) throw new Error(late)
}

/**
 * Success means that the process was started, not that it keeps running. A refusal throws, which
 * hands over to recovery.
 */
async function open(program: string, refusal: string): Promise<void> {
  if (!(await openDetached(program, ['--quorvo-updated']))) throw new Error(refusal)
}
