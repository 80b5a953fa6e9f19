import { textOf } from '../../../common/fields'

type Words = readonly (readonly [code: string, label: string])[]

/** Where on a vehicle a part sits, in the order in which one looks for it. */
export const positions: Words = [
  ['front', 'Dianteira'],
  ['rear', 'Traseira'],
  ['left', 'Esquerda'],
  ['right', 'Direita'],
  ['front-left', 'Dianteira esquerda'],
  ['front-right', 'Dianteira direita'],
  ['rear-left', 'Traseira esquerda'],
  ['rear-right', 'Traseira direita'],
]
export const transmissions: Words = [
  ['manual', 'Manual'],
  ['automatic', 'Automático'],
  ['cvt', 'CVT'],
  ['automated', 'Automatizado'],
]
export const tractions: Words = [
  ['4x2', '4x2'],
  ['4x4', '4x4'],
  ['awd', 'AWD'],
]
export const vehicleFeatures: Words = [
  ['abs', 'Com ABS'],
  ['hydraulic_steering', 'Direção hidráulica'],
  ['electric_steering', 'Direção elétrica'],
  ['air_conditioning', 'Ar-condicionado'],
  ['turbo', 'Turbo'],
]

/** A stored code in words. A sheet or somebody's hand may have written words at once. */
const inWords = (words: Words) => (value: unknown) => {
  const code = textOf(value)
  return words.find(([known]) => known === code)?.[1] ?? code
}
export const positionName = inWords(positions)
export const transmissionName = inWords(transmissions)
