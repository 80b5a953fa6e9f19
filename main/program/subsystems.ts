/*
 * Connects subsystems at run time by putting what some of them offer into lists and tables that
 * others export. Both sides are imported here, so a contributor is added in this place or in one
 * of the program lists that it spreads. Until joinSubsystems has run, none of these contributions
 * is in place.
 */
import { noteCountedShelf } from '../../modules/gas/main/stock/counted'
import { goodsOnTheRoad } from '../../modules/gas/main/stock/on-the-road'
import { repairsAway } from '../../modules/repairs/main/orders/away'
import { assistantSources } from '../assistant/sources'
import { ownerQuestions } from '../computer/owner-questions'
import { replacedRegisterQuestion } from '../computer/registers-in-copy'
import { closings } from '../frame/closing'
import { followers } from '../frame/followers'
import { mealsAway } from '../kitchen/away'
import { onlineOrdersAway } from '../online-orders/away'
import { known } from '../reports/reading/known'
import { saleParts } from '../sale/parts'
import { countListeners } from '../stock/absolute-stock'
import { noteAway } from '../stock/away/counted'
import { documentsAway, otherGoodsAway } from '../stock/away/documents'
import { obeyCommands } from '../sync/commands/handlers'
import { formerHostQuestion } from '../sync/people/master/inherit'
import { carryRows } from '../sync/people/master/lists'
import { tablesAway } from '../tables/away'
import { programAssistantSources } from './assistant-sources'
import { programClosings } from './closing'
import { programCommands } from './commands'
import { programFollowers } from './followers'
import { programReadings } from './readings'
import { programSaleParts } from './sale-parts'
import { programKinds, programSources } from './travel'

/** What each subsystem does for the others. Without it a sale knows no tables, and the Host's copy is empty. */
export function joinSubsystems(): void {
  // Splicing from 0 over the full length replaces the content but keeps the array itself, so
  // modules that imported it see the new entries. A second call leaves no duplicates, as a push
  // would.
  followers.splice(0, followers.length, ...programFollowers)
  saleParts.splice(0, saleParts.length, ...programSaleParts)
  countListeners.splice(0, countListeners.length, noteCountedShelf, noteAway)
  documentsAway.splice(0, documentsAway.length, tablesAway, mealsAway, repairsAway, onlineOrdersAway)
  otherGoodsAway.splice(0, otherGoodsAway.length, goodsOnTheRoad)
  closings.splice(0, closings.length, ...programClosings)
  // These two are keyed objects: a key named again is overwritten, while keys not named here stay.
  Object.assign(assistantSources, programAssistantSources)
  Object.assign(known, programReadings)
  obeyCommands(programCommands)
  // The order inside programKinds matters: vendorKind comes before customerKind because a customer
  // can name a vendor.
  carryRows(programSources, programKinds)
  ownerQuestions.splice(0, ownerQuestions.length, replacedRegisterQuestion, formerHostQuestion)
}
