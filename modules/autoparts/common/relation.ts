import { textOf } from '../../../common/fields'

/** What another part can be to one, in the order in which they are stored. A kit is what has components. */
export const relationTypes = [
  'equivalent',
  'similar',
  'complement',
  'kit_component',
  'component_of',
  'substitute',
] as const

export type RelationType = (typeof relationTypes)[number]

export const relationType = (value: unknown): RelationType =>
  relationTypes.find(type => type === textOf(value)) ?? 'equivalent'
