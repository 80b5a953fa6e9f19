import type { CommandHandlers } from './command'

/** Every type of command that this register obeys. Filled at the start by the subsystems that do what it says. */
export const remoteCommandHandlers: CommandHandlers = {}

/** Of two subsystems that answer to one name, one would never be asked. */
export function obeyCommands(groups: readonly CommandHandlers[]): void {
  for (const type of Object.keys(remoteCommandHandlers)) delete remoteCommandHandlers[type]
  for (const [type, handler] of groups.flatMap(group => Object.entries(group))) {
    if (Object.hasOwn(remoteCommandHandlers, type)) throw new Error(`Two subsystems obey the command ${type}.`)
    remoteCommandHandlers[type] = handler
  }
}
