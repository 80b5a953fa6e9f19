/*
 * Builds an ordered list of candidate paths and returns the first that passes an access check,
 * without starting anything. Null means that no candidate passed.
 */
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
]

/** The Chromium-family browser that the computer has: the one named by QUORVO_BROWSER, in PATH, or in its usual place. */
export function findBrowser(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
): string | null {
  // A set QUORVO_BROWSER is final: if it cannot be run the answer is null, not a browser from
  // PATH.
  if (env.QUORVO_BROWSER) return runs(env.QUORVO_BROWSER) ? env.QUORVO_BROWSER : null
  const places: string[] = []
  if (platform === 'win32') {
    for (const base of [env['ProgramFiles(x86)'], env.ProgramFiles, env.LOCALAPPDATA]) {
      if (!base) continue
      places.push(
        join(base, 'Microsoft/Edge/Application/msedge.exe'),
        join(base, 'Google/Chrome/Application/chrome.exe'),
      )
      places.push(join(base, 'Chromium/Application/chrome.exe'))
    }
  } else {
    // Name goes before folder: chromium in the last PATH folder beats google-chrome in the first.
    // An empty entry is skipped, as it would join to a bare name that is looked up in the current
    // directory.
    for (const name of NAMES)
      for (const folder of (env.PATH ?? '').split(delimiter)) if (folder) places.push(join(folder, name))
    for (const name of ['Google Chrome', 'Microsoft Edge', 'Chromium'])
      if (platform === 'darwin') places.push(`/Applications/${name}.app/Contents/MacOS/${name}`)
  }
  return places.find(runs) ?? null
}

function runs(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
