import { noteCountedShelf } from '../../modules/gas/main/stock/counted'
import { assistantSources } from '../assistant/sources'
import { closings } from '../frame/closing'
import { followers } from '../frame/followers'
import { saleParts } from '../sale/parts'
import { countListeners } from '../stock/absolute-stock'
import { obeyCommands } from '../sync/commands/handlers'
import { carryRows } from '../sync/people/master/lists'
import { programAssistantSources } from './assistant-sources'
import { programClosings } from './closing'
import { programCommands } from './commands'
import { programFollowers } from './followers'
import { programSaleParts } from './sale-parts'
import { programKinds, programSources } from './travel'

/** What each subsystem does for the others. Without it a sale knows no tables, and the Host's copy is empty. */
export function joinSubsystems(): void {
  followers.splice(0, followers.length, ...programFollowers)
  saleParts.splice(0, saleParts.length, ...programSaleParts)
  countListeners.splice(0, countListeners.length, noteCountedShelf)
  closings.splice(0, closings.length, ...programClosings)
  Object.assign(assistantSources, programAssistantSources)
  obeyCommands(programCommands)
  carryRows(programSources, programKinds)
}
