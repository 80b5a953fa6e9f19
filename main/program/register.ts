import { closings } from '../frame/closing'
import { followers } from '../frame/followers'
import { type Groups, registerChannels } from '../frame/registration'
import { saleParts } from '../sale/parts'
import { obeyCommands } from '../sync/commands/handlers'
import { carryRows } from '../sync/people/master/lists'
import { channelGroups, unguardedChannelGroups } from './channels'
import { programClosings } from './closing'
import { programCommands } from './commands'
import { programFollowers } from './followers'
import { programSaleParts } from './sale-parts'
import { programKinds, programSources } from './travel'

/** Offers every operation to the page, with all that runs around a request. */
export function registerProgram(groups: Groups = channelGroups, unguarded: Groups = unguardedChannelGroups): void {
  followers.splice(0, followers.length, ...programFollowers)
  saleParts.splice(0, saleParts.length, ...programSaleParts)
  closings.splice(0, closings.length, ...programClosings)
  obeyCommands(programCommands)
  carryRows(programSources, programKinds)
  registerChannels(groups, unguarded)
}
