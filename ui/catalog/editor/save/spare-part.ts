import { type Fields, idOf, listOf, numberOf, textOf } from '../../../../common/fields'
import { recordOf, storedList } from '../../../../common/json'
import type { ResultOf } from '../../../../main/program/channels'
import { relationTypes } from '../../../../modules/autoparts/common/relation'
import { vehicleLabel } from '../../../../modules/autoparts/common/vehicle'
import { type Ask, rendererApi } from '../../../shell/client'
import { isChanged } from '../../../shell/kit/record/record'
import type { EditedProduct } from '../product'

/** What belongs to a spare part besides its record: vehicles, shelves and related parts. */
const groups = ['_autoparts_vehicle_ids', '_autoparts_locations', '_autoparts_relations'] as const

/** Stored together: one that isn't sent is emptied. */
const technicalFields = [
  ...['part_number', 'manufacturer_code', 'oem_code', 'cross_reference', 'warranty_months', 'warranty_days'],
  ...['short_description', 'manufacturer', 'subcategory', 'wholesale_price', 'reserved_stock', 'product_condition'],
  ...['allow_fractional', 'technical_notes', 'serial_tracking', 'line_status', 'taxable_unit', 'fiscal_benefit_code'],
  ...['pis_code', 'cofins_code', 'ipi_code', 'tax_rules_json', 'photos_json'],
]

const vehiclesOf = ({ _autoparts_vehicle_ids: ids }: EditedProduct) => (Array.isArray(ids) ? ids.map(numberOf) : [])

const typeOf = (relation: Fields) => textOf(relation.relation_type)

/** The details of a part as the editor keeps them. Without an answer there are none, and none are ever sent. */
export async function loadPartDetails(productId: number, ask: Ask = rendererApi.invoke): Promise<Fields> {
  try {
    const details = (await ask('autoparts:product:details', { productId })) as ResultOf<'autoparts:product:details'>
    const { fitments, relations, locations } = details
    const first: Fields = fitments[0] ?? {}
    return {
      _autoparts_loaded: true,
      _autoparts_vehicle_ids: fitments.map(({ vehicle_id }) => vehicle_id),
      _autoparts_vehicle_names: Object.fromEntries(fitments.map(row => [row.vehicle_id, vehicleLabel(row)])),
      _autoparts_application: {
        position: textOf(first.position),
        engine: textOf(first.engine),
        fuel: textOf(first.fuel),
        transmission: textOf(first.transmission),
        doors: numberOf(first.doors) || '',
        traction: textOf(first.traction),
        chassisStart: textOf(first.chassis_start),
        chassisEnd: textOf(first.chassis_end),
        features: storedList(first.features_json),
        restrictions: textOf(first.restrictions),
        compatibilityStatus: textOf(first.compatibility_status) || 'confirmed',
        notes: textOf(first.notes),
      },
      _autoparts_relations: relations,
      _autoparts_locations: locations,
    }
  } catch {
    return { _autoparts_loaded: false }
  }
}

/** The fields in which two records of a form differ. */
const changedIn = (now: Fields, before: Fields): string[] =>
  Object.keys({ ...before, ...now }).filter(field => isChanged(now[field], before[field]))

const applicationChanges = (loaded: EditedProduct, edited: EditedProduct): string[] =>
  changedIn(recordOf(edited._autoparts_application), recordOf(loaded._autoparts_application))

/** What was changed of a part's details, to be laid over them anew when it could not be stored. */
export const typedDetails = (loaded: EditedProduct, edited: EditedProduct): Fields =>
  Object.fromEntries(
    [...groups, '_autoparts_vehicle_names', '_autoparts_application', ...technicalFields]
      .filter(name => isChanged(edited[name], loaded[name]))
      .map(name => [name, edited[name]]),
  )

/** How much of that a save would change. */
export const partChanges = (loaded: EditedProduct, edited: EditedProduct): number =>
  groups.filter(group => isChanged(edited[group], loaded[group])).length + applicationChanges(loaded, edited).length

/**
 * Saves what was changed of a part's details, group by group, after the part itself. Answers what the operator should
 * know; the saved part stands in any case.
 */
export async function savePartDetails(
  productId: number,
  loaded: EditedProduct,
  edited: EditedProduct,
  ask: Ask = rendererApi.invoke,
): Promise<string> {
  const changed = (name: string) => isChanged(edited[name], loaded[name])
  if (technicalFields.some(changed)) {
    const record = Object.fromEntries(technicalFields.map(name => [name, edited[name]]))
    await ask('autoparts:product-metadata:save', { ...record, productId })
  }
  if (loaded._autoparts_loaded === false)
    return 'Os dados complementares de autopeças não foram carregados e ficaram como estavam.'

  const details = applicationChanges(loaded, edited)
  if (details.length || changed('_autoparts_vehicle_ids'))
    await ask('autoparts:fitments:save', {
      ...recordOf(edited._autoparts_application),
      productIds: [productId],
      vehicleIds: vehiclesOf(edited),
      mode: 'replace',
      opened: { vehicleIds: vehiclesOf(loaded), changed: details },
    })
  if (changed('_autoparts_locations'))
    await ask('autoparts:stock-locations:save', { productId, locations: edited._autoparts_locations })
  const [before, now] = [listOf(loaded._autoparts_relations), listOf(edited._autoparts_relations)]
  for (const relationType of relationTypes) {
    const own = (relations: Fields[]) => relations.filter(relation => typeOf(relation) === relationType)
    if (!isChanged(own(now), own(before))) continue
    // All at once: a kit whose parts came one by one could be sold in between.
    const relations = own(now).map(({ related_product_id, quantity, notes }) => ({
      relatedProductId: idOf(related_product_id),
      quantity: numberOf(quantity) || 1,
      notes: textOf(notes),
    }))
    await ask('autoparts:relations:save', { productId, relationType, relations, mode: 'replace' })
  }
  return ''
}
