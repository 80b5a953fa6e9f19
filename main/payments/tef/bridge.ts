import { statSync } from 'node:fs'
import { dirname, extname, isAbsolute, join, resolve } from 'node:path'
import { state } from '../../frame/state'
import type { TefConfig } from './config'

export type TefBridge = { path: string; extension: '.exe' | '.ps1' }
export type TefBridgeCandidate = TefBridge & { provider: string }

/** The program that is started with money at stake: a real file on this computer, and of a kind that can be started. */
export function tefResolvedBridge({ bridgePath }: Pick<TefConfig, 'bridgePath'>): TefBridge {
  const given = bridgePath.trim()
  if (!given) throw new Error('Informe o caminho do bridge TEF homologado.')
  // Windows reads a slash and a backslash alike.
  if (/^[\\/]{2}/.test(given))
    throw new Error('Por segurança, o bridge TEF não pode usar caminho de rede. Instale-o neste computador.')
  if (!isAbsolute(given)) throw new Error('O bridge TEF precisa usar um caminho absoluto neste computador.')
  const path = resolve(given)
  const extension = extname(path).toLowerCase()
  if (extension !== '.exe' && extension !== '.ps1')
    throw new Error('O bridge TEF precisa ser um executável .exe ou script local .ps1.')
  if (!isFile(path)) throw new Error('Bridge TEF não encontrado no caminho configurado.')
  return { path, extension }
}

function isFile(path: string): boolean {
  try {
    return statSync(path).isFile()
  } catch {
    return false
  }
}

/** The bridge, or null where there is none to be started. */
export function usableBridge(config: Pick<TefConfig, 'bridgePath'>): TefBridge | null {
  try {
    return tefResolvedBridge(config)
  } catch {
    return null
  }
}

/** Which terminal manager a path or a device's name speaks of; empty for none. */
export function tefProviderFromText(text: unknown): '' | 'paygo' | 'sitef' | 'linx' {
  const words = String(text ?? '').toLowerCase()
  if (/pay\s*go/.test(words)) return 'paygo'
  if (/sitef|software express/.test(words)) return 'sitef'
  return words.includes('linx') ? 'linx' : ''
}

/** Where installers of the terminal managers put the bridge, below a base folder. */
const usualNames = [
  ['tef', 'QuorvoTefBridge.exe'],
  ['tef', 'QuorvoTefBridge.ps1'],
  ['QuorvoOnline', 'tef', 'QuorvoTefBridge.exe'],
  ['QuorvoOnline', 'tef', 'QuorvoTefBridge.ps1'],
  ['PayGo', 'QuorvoTefBridge.exe'],
  ['SiTef', 'QuorvoTefBridge.exe'],
  ['Linx', 'QuorvoTefBridge.exe'],
]
const fixedPaths = [
  'C:\\Zandel\\QuorvoTefBridge.exe',
  'C:\\Zandel\\QuorvoTefBridge.ps1',
  'C:\\Quorvo\\tef\\QuorvoTefBridge.exe',
]

/** Every bridge that could be started, the configured one first. */
export function tefBridgeCandidates({ bridgePath, provider }: TefConfig): TefBridgeCandidate[] {
  const { desktop } = state
  const { ProgramFiles, ProgramData } = process.env
  const folders = [
    desktop.folder('appData'),
    dirname(desktop.folder('executable')),
    desktop.folder('resources'),
    ProgramFiles,
    process.env['ProgramFiles(x86)'],
    ProgramData,
  ].filter(folder => !!folder)
  const usual = folders.flatMap(folder => usualNames.map(name => join(folder!, ...name)))
  const paths = [bridgePath, ...usual, ...fixedPaths].filter(path => path).map(path => resolve(path))
  return [...new Set(paths)].flatMap(path => {
    const bridge = usableBridge({ bridgePath: path })
    return bridge ? [{ ...bridge, provider: tefProviderFromText(path) || provider || 'paygo' }] : []
  })
}
