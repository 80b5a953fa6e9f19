import { randomUUID } from 'node:crypto'
import { readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { powershell } from '../../../desktop/system/windows-programs'
import { now } from '../../frame/clock'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { type TefResult, tefParseBridgeResponse, tefSanitizeResult, withoutCardNumbers } from './answer'
import { type TefBridge, tefResolvedBridge } from './bridge'
import { type TefConfig, tefConfig } from './config'

export type TefAction = 'pay' | 'confirm' | 'undo' | 'cancel' | 'reprint' | 'test'
type Fields = { requestUuid?: string; [field: string]: unknown }

/** More than this is no answer of a terminal. */
const largestAnswer = 1024 * 1024

/**
 * One action at the terminal: a request file, one run of the bridge, one answer. "TEF_TIMEOUT" and "TEF_BRIDGE_ERROR"
 * say that it ran without telling what became of it.
 */
export async function tefBridgeInvoke(
  action: TefAction,
  fields: Fields,
  config: TefConfig = tefConfig(),
): Promise<{ requestUuid: string; result: TefResult }> {
  const bridge = tefResolvedBridge(config)
  const requestUuid = fields.requestUuid || randomUUID()
  const folder = state.desktop.folder('temp')
  const file = (kind: string) => join(folder, `quorvo-tef-${requestUuid}.${kind}.json`)
  const [request, response] = [file('request'), file('response')]
  const content = {
    protocolVersion: 2,
    action,
    requestUuid,
    provider: config.provider,
    environment: config.environment,
    serverAddress: config.serverAddress,
    storeCode: config.storeCode,
    terminalCode: config.terminalCode,
    registerCode: config.registerCode,
    pinPadPort: config.pinPadPort,
    companyDocument: config.companyDocument,
    createdAt: now(),
    ...fields,
  }
  await writeFile(request, JSON.stringify(content), { flag: 'wx', mode: 0o600 })
  try {
    const args = ['--quorvo-action', action, '--request', request, '--response', response]
    const output = await runBridge(bridge, args, config.timeoutSeconds * 1000)
    const answer = (await readAnswer(response)) ?? output
    // Not even a refusal: the card may have been charged.
    if (action === 'pay' && !answer.trim())
      throw bridgeFailure('O bridge TEF terminou sem dizer se o pagamento passou.')
    return { requestUuid, result: tefSanitizeResult(tefParseBridgeResponse(answer)) }
  } finally {
    for (const path of [request, response, ...(await leftBehind(folder))])
      await rm(path, { force: true }).catch(() => {})
  }
}

/** Answers may hold card data, and a program that was killed in the middle left its files where they were. */
async function leftBehind(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => [])
  const old: string[] = []
  for (const name of names) {
    if (!/^quorvo-tef-.+\.(request|response)\.json$/.test(name)) continue
    const path = join(folder, name)
    const written = await stat(path).catch(() => null)
    // No exchange takes this long.
    if (written && Date.now() - written.mtimeMs > 600_000) old.push(path)
  }
  return old
}

const flags = ['-NoLogo', '-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-File']

/** What the bridge printed. */
async function runBridge({ path, extension }: TefBridge, args: string[], limitMs: number): Promise<string> {
  const [program, all] = extension === '.ps1' ? [powershell(), [...flags, path, ...args]] : [path, args]
  const ended = await state.machine.run(program, all, { limitMs, limitBytes: largestAnswer }).catch(error => {
    if (failureCode(error) === 'ETIMEDOUT')
      throw new Failure(
        'TEF_TIMEOUT',
        'O TEF excedeu o tempo de atendimento. Consulte o comprovante/gerenciador antes de tentar novamente.',
      )
    throw bridgeFailure(messageOf(error))
  })
  if (ended.code !== 0)
    throw bridgeFailure(textIn(ended.errors).trim() || `O bridge TEF terminou com o código ${ended.code}.`)
  return textIn(ended.output)
}

const textIn = (bytes: Uint8Array): string => Buffer.from(bytes).toString('utf8')

const bridgeFailure = (reason: string): Failure =>
  new Failure('TEF_BRIDGE_ERROR', withoutCardNumbers(reason).slice(0, 500) || 'Falha no bridge TEF')

/** Null where the bridge wrote no file and printed its answer. */
async function readAnswer(path: string): Promise<string | null> {
  try {
    if ((await stat(path)).size > largestAnswer) throw bridgeFailure('O bridge TEF respondeu mais do que o esperado.')
    return await readFile(path, 'utf8')
  } catch (error) {
    if (failureCode(error) === 'ENOENT') return null
    throw error instanceof Failure ? error : bridgeFailure(messageOf(error))
  }
}
