import { type Groups, registerChannels } from '../frame/registration'
import { channelGroups, unguardedChannelGroups } from './channels'
import { joinSubsystems } from './subsystems'

/** Offers every operation to the page, with all that runs around a request. */
export function registerProgram(groups: Groups = channelGroups, unguarded: Groups = unguardedChannelGroups): void {
  joinSubsystems()
  registerChannels(groups, unguarded)
}
