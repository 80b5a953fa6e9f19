/*
 * Lets an operator read the rule for interest on late payment and save a new one. Saving also
 * answers with the credit summary, read after the save so that fresh charges are in it.
 */
import { byOperator, onHost } from '../../access/guards'
import { creditSummaryData } from '../summary/summary'
import { creditLateInterestSettingsData, type LateInterestRequest } from './rule'
import { saveCreditLateInterestSettings } from './settings'

/** With what customers owe from now on. */
const saveFromScreen = (request: LateInterestRequest) => ({
  ...saveCreditLateInterestSettings(request),
  summary: creditSummaryData(),
})

export const lateInterestChannels = byOperator({
  'credit:late-interest:settings': creditLateInterestSettingsData,
  'credit:late-interest:settings-save': onHost('Os juros por atraso', saveFromScreen),
})
