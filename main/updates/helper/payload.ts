import { isSet, numberOf, textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'

/** What the helper is told by the program that closes for it. */
export type HelperPayload = {
  /** The new version is installed already and only has to be opened. */
  switchOnly: boolean
  parentPid: number
  attemptId: string
  targetVersion: string
  installerPath: string
  expectedSha256: string
  /** 0 when nobody knows it. */
  expectedSize: number
  installRoot: string
  installedExe: string
  exeName: string
  /** The running version, which is opened again when the new one fails. */
  fallbackExe: string
  markerPath: string
  logFile: string
  ackPath: string
  /** The helper itself, for the scripts that start it. */
  helperProgram: string
}

/** It comes as Base64, which passes through every command line unchanged. */
export function decodePayload(argument = ''): HelperPayload {
  if (!argument.trim()) throw new Error('Os dados da atualização não foram recebidos.')
  const told: unknown = JSON.parse(Buffer.from(argument, 'base64').toString('utf8'))
  if (!isRecord(told)) throw new Error('Os dados da atualização são inválidos.')
  const text = (field: keyof HelperPayload) => textOf(told[field])
  return {
    switchOnly: isSet(told.switchOnly),
    parentPid: numberOf(told.parentPid),
    attemptId: text('attemptId'),
    targetVersion: text('targetVersion'),
    installerPath: text('installerPath'),
    expectedSha256: text('expectedSha256').toLowerCase(),
    expectedSize: numberOf(told.expectedSize),
    installRoot: text('installRoot'),
    installedExe: text('installedExe'),
    exeName: text('exeName') || 'QuorvoOnline.exe',
    fallbackExe: text('fallbackExe'),
    markerPath: text('markerPath'),
    logFile: text('logFile'),
    ackPath: text('ackPath'),
    helperProgram: text('helperProgram'),
  }
}
