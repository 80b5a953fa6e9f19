import { win32 } from 'node:path'

export const windowsFolder = (): string => process.env.SystemRoot || 'C:\\Windows'

/** By its full path: whatever else is called so in a folder of the search path is not started. */
export const powershell = (): string =>
  win32.join(windowsFolder(), 'System32', 'WindowsPowerShell', 'v1.0', 'powershell.exe')
