import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { codeOf } from '../../../../common/fiscal/configuration'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { isTruthySetting } from '../../../../common/fiscal/mode'
import { itemCodes, normalizeValidGtin } from './item-codes'

const exactly = (digits: number, value: unknown) => codeOf(value, digits, '')

/** The first of these that is neither missing nor blank, as a number. */
const firstNumber = (...values: unknown[]) => numberOf(values.find(value => textOf(value) !== ''))

/** One line of a sale: what was sold and for how much as it was then, what it is to the tax office as it is now. */
export function fiscalRequestItem(line: Fields, position: number, config: Fields) {
  const description = textOf(line.description) || `Produto ${position}`
  const { ncm, cest, source } = itemCodes(line, config, description)
  const gtin = normalizeValidGtin(line.barcode)
  const barcode = gtin || 'SEM GTIN'
  const code = textOf(line.sku) || line.product_id
  return {
    ...(code ? { code } : {}),
    barcode,
    barcodeTributary: barcode,
    gtinValid: gtin !== '',
    description,
    ncm,
    cest,
    ...operation(line, config),
    fiscalItemType: 'goods',
    ...newTaxes(line, config),
    ...taxation(line, config),
    quantity: numberOf(line.quantity),
    unit: (textOf(line.unit) || unitOf(config)).toUpperCase(),
    unitPrice: numberOf(line.unit_price),
    total: numberOf(line.total),
    taxRate: firstNumber(
      line.tax_rate,
      line.product_tax_rate,
      firstFilled(config, 'defaultTaxRate', 'default_tax_rate'),
    ),
    taxAmount: numberOf(line.tax_amount),
    fiscalSource: {
      ...source,
      cfop: exactly(4, line.cfop) || exactly(4, line.cfop_same_state) ? 'product' : 'central',
      tax: textOf(isNormalRegime(config) ? line.cst : line.csosn) ? 'product' : 'central',
      origin: textOf(line.origin) ? 'product' : 'central',
      unit: textOf(line.unit) ? 'product' : 'central',
    },
  }
}

const unitOf = (config: Fields) => firstFilled(config, 'defaultUnit', 'default_unit') || 'UN'
const isNormalRegime = (config: Fields) => textOf(config.crt) === '3'

/** Which kind of sale it is, in this state and beyond. */
function operation(line: Fields, config: Fields) {
  const stated = textOf(line.merchandise_source) || textOf(config.defaultMerchandiseSource)
  const own = stated === 'own'
  const sameState = own
    ? codeOf(config.defaultCfopSameStateOwn, 4, '5101')
    : codeOf(config.defaultCfopSameStateThirdParty, 4, '5102')
  const otherState = own
    ? codeOf(config.defaultCfopOtherStateOwn, 4, '6101')
    : codeOf(config.defaultCfopOtherStateThirdParty, 4, '6102')
  const cfopSameState = exactly(4, line.cfop_same_state) || sameState
  return {
    cfop: exactly(4, line.cfop) || cfopSameState,
    cfopMode: textOf(line.cfop_mode) || 'auto',
    cfopSameState,
    cfopOtherState: exactly(4, line.cfop_other_state) || otherState,
    merchandiseSource: own ? 'own' : 'third_party',
  }
}

/** The code by which the goods are taxed: of one kind for small companies, of another for the rest. */
function taxation(line: Fields, config: Fields) {
  const normal = isNormalRegime(config)
  return {
    csosn: normal ? '' : textOf(line.csosn) || firstFilled(config, 'defaultCsosn', 'default_csosn') || '102',
    cst: normal ? textOf(line.cst) || firstFilled(config, 'defaultCst', 'default_cst') || '00' : '',
    origin: textOf(line.origin) || firstFilled(config, 'defaultOrigin', 'default_origin') || '0',
  }
}

/** The taxes that replace the present ones over the coming years. */
function newTaxes(line: Fields, config: Fields) {
  const stated = textOf(line.ibs_cbs_enabled)
  return {
    ibsCbsEnabled: stated ? numberOf(stated) === 1 : isTruthySetting(config.ibsCbsEnabled),
    ibsCbsCst: exactly(3, line.ibs_cbs_cst) || exactly(3, firstFilled(config, 'defaultIbsCbsCst') || '000'),
    ibsCbsClass: exactly(6, line.ibs_cbs_class) || exactly(6, firstFilled(config, 'defaultIbsCbsClass') || '000001'),
    ibsUfRate: firstNumber(line.ibs_uf_rate, config.defaultIbsUfRate, 0.1),
    ibsMunRate: firstNumber(line.ibs_mun_rate, config.defaultIbsMunRate, 0),
    cbsRate: firstNumber(line.cbs_rate, config.defaultCbsRate, 0.9),
  }
}
