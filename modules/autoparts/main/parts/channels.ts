import { byOperator, byOwnerOnHost } from '../../../../main/access/guards'
import { partDetails } from './details'
import { copyFitments } from './fitments/copy'
import { fittedVehicles } from './fitments/read'
import { saveFitments } from './fitments/save'
import { listRelations, recommendations } from './relations/read'
import { deleteRelation, saveRelations } from './relations/save'
import { searchParts } from './search'
import { importFitments } from './sheet/import'
import { saveTechnicalData } from './technical'

/** What fits what, and what goes with it. */
export const partChannels = byOperator({
  'autoparts:products:search': searchParts,
  'autoparts:product:details': partDetails,
  'autoparts:product-metadata:save': byOwnerOnHost('Os dados técnicos da peça', saveTechnicalData),
  'autoparts:fitments:get': fittedVehicles,
  'autoparts:fitments:save': byOwnerOnHost('As aplicações das peças', saveFitments),
  'autoparts:fitments:copy': byOwnerOnHost('A cópia de aplicações entre peças', copyFitments),
  'autoparts:fitments:import': byOwnerOnHost('A importação de aplicações Autopeças', importFitments),
  'autoparts:relations:list': listRelations,
  'autoparts:relations:save': byOwnerOnHost('As relações e kits de peças', saveRelations),
  'autoparts:relations:delete': byOwnerOnHost('As relações de peças', deleteRelation),
  'autoparts:recommendations': recommendations,
})
