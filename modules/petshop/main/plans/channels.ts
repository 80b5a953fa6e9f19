import { byOwnerOnHost } from '../../../../main/access/guards'
import { byPetRight } from '../frame/rights'
import { savePlanContract } from './contract'
import { listPlans, savePlan } from './plans'

/** What a tutor pays ahead. */
export const planChannels = {
  'petshop:plans:list': byPetRight('petshop_view', listPlans),
  'petshop:plan:save': byPetRight('petshop_plans_edit', byOwnerOnHost('Os planos Pet Shop', savePlan)),
  'petshop:plan-contract:save': byPetRight('petshop_plans_edit', savePlanContract),
}
