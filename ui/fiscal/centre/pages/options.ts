/*
 * Holds the choices for the select fields of the fiscal centre, as pairs of the code that is kept
 * and the text that is shown. The lists for a test note stand apart at the end, partly built from
 * the full ones, so a change above can reach them.
 */
import type { Options } from '../form/fields'

/**
 * The codes are texts, and `TaxPage` compares the regime with '3' exactly.
 */
export const regimes: Options = [
  ['1', 'Simples Nacional'],
  ['2', 'Simples excesso sublimite'],
  ['3', 'Regime normal'],
  ['4', 'MEI'],
]
export const activities: Options = [
  ['commerce', 'Comércio / revenda de produtos'],
  ['manufacturing', 'Indústria / fabricação própria'],
  ['mixed', 'Comércio e fabricação própria'],
  ['service', 'Prestação de serviços'],
]
export const sources: Options = [
  ['third_party', 'Compradas de terceiros para revenda'],
  ['own', 'Fabricação / produção própria'],
]
export const presences: Options = [
  ['1', 'Operação presencial'],
  ['2', 'Internet'],
  ['3', 'Teleatendimento'],
  ['9', 'Outros'],
]
/**
 * The order counts beyond display: `testOrigins` takes the first two entries by position.
 */
export const origins: Options = [
  ['0', '0 - Nacional'],
  ['1', '1 - Importação direta'],
  ['2', '2 - Adquirida no mercado interno'],
  ['3', '3 - Nacional, importação acima de 40%'],
  ['4', '4 - Nacional, processo produtivo básico'],
  ['5', '5 - Nacional, importação até 40%'],
  ['6', '6 - Importação direta sem similar'],
  ['7', '7 - Mercado interno sem similar'],
  ['8', '8 - Nacional, importação acima de 70%'],
]
export const engines: Options = [
  ['nfephp', 'NFePHP no QuorvoOnline Cloud'],
  ['auto', 'Automático: NFePHP e fallback externo'],
  ['webhook', 'Somente emissor externo por webhook'],
]

/**
 * Uses each unit as both code and label: 'UN KG' becomes [['UN', 'UN'], ['KG', 'KG']]. The split
 * is on single spaces, so a doubled space would add an empty choice.
 */
const written = (units: string): Options => units.split(' ').map(unit => [unit, unit])
export const units = written('UN KG G L ML CX PAC PC M')

/* Of a test note. */
export const testUnits = written('UN KG G L ML CX PC M')
/**
 * Keeps codes 0 and 1 from `origins` and adds code 2 with a shorter label.
 */
export const testOrigins: Options = [...origins.slice(0, 2), ['2', '2 - Mercado interno']]
export const testSources: Options = [
  ['third_party', 'Revenda / adquirida de terceiros'],
  ['own', 'Fabricação própria'],
]
export const testPayments: Options = [
  ['01', 'Dinheiro'],
  ['03', 'Cartão de crédito'],
  ['04', 'Cartão de débito'],
  ['17', 'Pix'],
  ['99', 'Outros'],
]
