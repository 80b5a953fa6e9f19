/*
 * Turns whatever value comes in into a known relation kind; text that matches none becomes
 * equivalent.
 */
import { textOf } from '../../../../../common/fields'
import type { RelationType } from '../../records'

const kinds: readonly RelationType[] = [
  'equivalent',
  'similar',
  'complement',
  'kit_component',
  'component_of',
  'substitute',
]

export const relationType = (value: unknown): RelationType => kinds.find(kind => kind === textOf(value)) ?? 'equivalent'
