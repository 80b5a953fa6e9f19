import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { dirname } from 'node:path'

export function processExists(pid: number): boolean {
  if (!Number.isInteger(pid) || pid <= 0) return false
  try {
    process.kill(pid, 0)
    return true
  } catch (error) {
    // Another person's process may not be asked, and is there all the same.
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

export type Hidden = { limitMs: number; late: string; env?: Record<string, string> }

/** Runs a program without a window to its end; its exit code, or -1 when it ended without one. */
export const runHidden = (program: string, args: string[], { limitMs, late, env }: Hidden): Promise<number> =>
  new Promise((resolve, reject) => {
    const child = spawn(program, args, { env: { ...process.env, ...env }, windowsHide: true, stdio: 'ignore' })
    const timer = setTimeout(() => {
      reject(new Error(late))
      child.kill('SIGKILL')
    }, limitMs)
    child.on('error', error => {
      clearTimeout(timer)
      reject(error)
    })
    child.on('exit', code => {
      clearTimeout(timer)
      resolve(code ?? -1)
    })
  })

/** Opens a program that goes on by itself; false when there is none or the system doesn't start it. */
export function openDetached(program: string, args: string[]): Promise<boolean> {
  if (!program || !existsSync(program)) return Promise.resolve(false)
  return new Promise(resolve => {
    const child = spawn(program, args, { cwd: dirname(program), detached: true, stdio: 'ignore' })
    child.on('error', () => resolve(false))
    child.on('spawn', () => {
      child.unref()
      resolve(true)
    })
  })
}
