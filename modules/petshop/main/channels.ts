/*
 * Gathers the channels of the module's parts into one record; a name used by two parts would go to
 * the one spread later.
 */
import { agendaChannels } from './agenda/channels'
import { petMessageChannels } from './messages/channels'
import { petPaperChannels } from './papers/channels'
import { planChannels } from './plans/channels'
import { petRecordChannels } from './records/channels'
import { petReportChannels } from './reports/channels'
import { petSaleChannels } from './sale/channels'

export const petshopChannels = {
  ...petRecordChannels,
  ...agendaChannels,
  ...planChannels,
  ...petPaperChannels,
  ...petMessageChannels,
  ...petReportChannels,
  ...petSaleChannels,
}
