import { afterEach, beforeEach } from 'vitest'
import { type MemoryDesktop, memoryDesktop } from '../desktop/memory/desktop'
import { closeDatabase } from '../main/database/companies/switch'
import { opening } from '../main/database/open'
import { state } from '../main/frame/state'
import '../main/program/database'

/** A computer on which no company was opened yet, a new one for each test of the file. */
export function emptyComputer(): { readonly desktop: MemoryDesktop } {
  const computer = {} as { desktop: MemoryDesktop }
  beforeEach(() => {
    const { desktop, machine } = memoryDesktop()
    computer.desktop = desktop
    Object.assign(state, { desktop, machine, currentOperator: null })
    Object.assign(opening, { recovery: null, notice: '' })
  })
  afterEach(() => {
    closeDatabase()
    computer.desktop.dispose()
  })
  return computer
}
