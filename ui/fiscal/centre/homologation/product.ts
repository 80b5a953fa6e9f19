import type { Fields } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { withoutValue } from '../../../../common/fiscal/mode'

const usual = {
  description: withoutValue,
  ncm: '61091000',
  cest: '',
  cfop: '5102',
  taxCode: '102',
  origin: '0',
  unit: 'UN',
  quantity: 1,
  unitPrice: 100,
  paymentCode: '01',
  paymentName: 'Dinheiro',
  merchandiseSource: 'third_party',
  ibsCbsCst: '000',
  ibsCbsClass: '000001',
  ibsUfRate: 0.1,
  ibsMunRate: 0,
  cbsRate: 0.9,
}

/** What is sold in a test note. */
export type FiscalTestProduct = typeof usual

const rate = (config: Fields, name: string, otherwise: number) => {
  const written = firstFilled(config, name)
  return written === '' ? otherwise : Number(written)
}

export const taxCodeOf = (config: Fields): string =>
  firstFilled(config, config.crt === '3' ? 'defaultCst' : 'defaultCsosn')

/** The company's own defaults, as its goods are sold; over them what was typed for the test. */
export const fiscalTestProduct = (config: Fields, typed: Partial<FiscalTestProduct> = {}): FiscalTestProduct => ({
  ...usual,
  ncm: firstFilled(config, 'defaultNcm') || usual.ncm,
  cest: firstFilled(config, 'defaultCest'),
  cfop: firstFilled(config, 'defaultCfopSameStateThirdParty', 'defaultCfop') || usual.cfop,
  taxCode: taxCodeOf(config) || usual.taxCode,
  origin: firstFilled(config, 'defaultOrigin') || usual.origin,
  unit: firstFilled(config, 'defaultUnit') || usual.unit,
  merchandiseSource: firstFilled(config, 'defaultMerchandiseSource') || usual.merchandiseSource,
  ibsCbsCst: firstFilled(config, 'defaultIbsCbsCst') || usual.ibsCbsCst,
  ibsCbsClass: firstFilled(config, 'defaultIbsCbsClass') || usual.ibsCbsClass,
  ibsUfRate: rate(config, 'defaultIbsUfRate', usual.ibsUfRate),
  ibsMunRate: rate(config, 'defaultIbsMunRate', usual.ibsMunRate),
  cbsRate: rate(config, 'defaultCbsRate', usual.cbsRate),
  ...typed,
})
