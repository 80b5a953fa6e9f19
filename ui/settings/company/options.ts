/*
 * Holds the choices for the company's select fields as pairs of stored value and label. Most lists
 * are fixed; time zones and legal forms are derived from shared tables, and the segments depend on
 * what is stored.
 */
import { allowedFor } from '../../../common/settings/table'
import { brazilTimeZones } from '../../access/gates/first-steps/time-zones'
import type { Options } from '../form/fields'

const businessSegments: Options = [
  ['market', 'Mercado / mercearia'],
  ['bakery', 'Padaria'],
  ['butcher', 'Açougue'],
  ['graphics', 'Gráfica'],
  ['pharmacy', 'Farmácia / drogaria'],
  ['produce', 'Quitanda / hortifruti'],
  ['clothing', 'Roupas / calçados'],
  ['restaurant', 'Restaurante / lanchonete'],
  ['general', 'Comércio geral'],
]

/** Stored by the company's line of business or at its first access: offered only where it is so already. */
const otherSegments: Options = [
  ['retail', 'Varejo'],
  ['delivery', 'Delivery'],
  ['convenience', 'Conveniência'],
]
/**
 * With 'retail' stored the list has ten entries, the nine usual ones and 'Varejo' last; with
 * 'market' it has just the nine.
 */
export const segmentsWith = (stored: string): Options => [
  ...businessSegments,
  ...otherSegments.filter(([value]) => value === stored),
]

export const timezoneOptions: Options = Object.entries(brazilTimeZones)

/** Stored as they are read. */
export const legalForms: Options = allowedFor('business_legal_form').map(form => [form, form])

export const companySizes: Options = [
  ['MEI', 'MEI'],
  ['ME', 'Microempresa (ME)'],
  ['EPP', 'Empresa de Pequeno Porte (EPP)'],
  ['OTHER', 'Demais portes'],
]

/**
 * The first of each pair is what gets stored, so its case matters: 'mei' here, but 'MEI' in
 * companySizes.
 */
export const taxRegimes: Options = [
  ['simples', 'Simples Nacional'],
  ['mei', 'SIMEI / MEI'],
  ['presumido', 'Lucro Presumido'],
  ['real', 'Lucro Real'],
  ['isento', 'Não contribuinte / serviço'],
]
