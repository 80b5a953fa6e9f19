import type { Fields } from '../../../../common/fields'
import { answerBeside, type Known } from '../../../../main/reports/reading/beside'
import { byPetRight } from '../frame/rights'
import { petDashboard } from './dashboard'

/** Figures for whoever runs the shop. */
export const petReportChannels = {
  'petshop:dashboard': byPetRight('petshop_view', petDashboard),
  'petshop:reports:summary': byPetRight('petshop_reports', (request: Fields & Known = {}) =>
    answerBeside('pets', request),
  ),
}
