import { type Fields, idOf, listOf, numberOf, textOf } from '../../../../common/fields'
import { recordOf, storedList } from '../../../../common/json'
import { isChanged } from '../../../shell/kit/record/record'
import { answers, askLater } from '../../later'
import type { EditedProduct } from '../product'

/** What belongs to a spare part besides its record: vehicles, shelves and related parts. */
const groups = [
  '_autoparts_vehicle_ids',
  '_autoparts_application',
  '_autoparts_locations',
  '_autoparts_relations',
] as const

const relationTypes = ['equivalent', 'similar', 'complement', 'kit_component', 'component_of', 'substitute']

const typeOf = (relation: Fields) => textOf(relation.relation_type ?? relation.relationType)

/** The details of a part as the editor keeps them. Without an answer there are none, and none are ever sent. */
export async function loadPartDetails(productId: number, ask: typeof askLater = askLater): Promise<Fields> {
  if (!answers['autoparts:product:details'] && ask === askLater) return {}
  try {
    const { fitments = [], relations = [], locations = [] } = await ask('autoparts:product:details', { productId })
    const first = fitments[0] ?? {}
    const features = first.features_json ?? first.features
    const text = (...names: string[]) => names.map(name => textOf(first[name])).find(Boolean) ?? ''
    return {
      _autoparts_loaded: true,
      _autoparts_vehicle_ids: fitments.map(({ vehicle_id, id }) => numberOf(vehicle_id || id)).filter(Boolean),
      _autoparts_application: {
        position: text('position'),
        engine: text('engine'),
        fuel: text('fuel'),
        transmission: text('transmission'),
        doors: numberOf(first.doors),
        traction: text('traction'),
        chassisStart: text('chassis_start', 'chassisStart'),
        chassisEnd: text('chassis_end', 'chassisEnd'),
        features: Array.isArray(features) ? features : storedList(features),
        restrictions: text('restrictions'),
        compatibilityStatus: text('compatibility_status', 'compatibilityStatus') || 'confirmed',
        notes: text('notes'),
      },
      _autoparts_relations: relations,
      _autoparts_locations: locations,
    }
  } catch {
    return { _autoparts_loaded: false }
  }
}

/**
 * Saves what was changed of a part's details, group by group, after the part itself. Answers what the operator should
 * know; the saved part stands in any case.
 */
export async function savePartDetails(
  productId: number,
  loaded: EditedProduct,
  edited: EditedProduct,
  record: Fields,
  ask: typeof askLater = askLater,
): Promise<string> {
  if (loaded._autoparts_loaded === false)
    return 'Os dados complementares de autopeças não foram carregados e ficaram como estavam.'
  const changed = (...names: (typeof groups)[number][]) => names.some(name => isChanged(edited[name], loaded[name]))
  if (Object.keys(record).length) await ask('autoparts:product-metadata:save', { ...record, productId })
  if (changed('_autoparts_vehicle_ids', '_autoparts_application'))
    await ask('autoparts:fitments:save', {
      productIds: [productId],
      vehicleIds: edited._autoparts_vehicle_ids,
      mode: 'replace',
      ...recordOf(edited._autoparts_application),
    })
  if (changed('_autoparts_locations'))
    await ask('autoparts:stock-locations:save', { productId, locations: edited._autoparts_locations })
  if (changed('_autoparts_relations')) {
    const [before, now] = [listOf(loaded._autoparts_relations), listOf(edited._autoparts_relations)]
    for (const type of relationTypes) {
      const own = (relations: Fields[]) => relations.filter(relation => typeOf(relation) === type)
      if (isChanged(own(now), own(before))) await saveRelations(productId, type, own(now), ask)
    }
  }
  return ''
}

async function saveRelations(productId: number, relationType: string, relations: Fields[], ask: typeof askLater) {
  await ask('autoparts:relations:save', { productId, relationType, relatedProductIds: [], mode: 'replace' })
  for (const relation of relations)
    await ask('autoparts:relations:save', {
      productId,
      relationType,
      relatedProductIds: [idOf(relation.related_product_id ?? relation.relatedProductId ?? relation.id)],
      quantity: numberOf(relation.quantity) || 1,
      notes: textOf(relation.notes),
    })
}
