import { closings } from '../frame/closing'
import { followers } from '../frame/followers'
import { type Groups, registerChannels } from '../frame/registration'
import { channelGroups, unguardedChannelGroups } from './channels'
import { programClosings } from './closing'
import { programFollowers } from './followers'

/** Offers every operation to the page, with all that runs around a request. */
export function registerProgram(groups: Groups = channelGroups, unguarded: Groups = unguardedChannelGroups): void {
  followers.splice(0, followers.length, ...programFollowers)
  closings.splice(0, closings.length, ...programClosings)
  registerChannels(groups, unguarded)
}
