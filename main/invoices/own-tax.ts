import { getSetting } from '../frame/settings'

/**
 * In the Simples and as MEI a shop pays by what it sells: there a supplier's ICMS rate is no tax of the product's own. Who has
 * chosen nothing in the company's settings may have said so where notes are set up.
 */
export const paysIcmsItself = (): boolean =>
  ['presumido', 'real'].includes(getSetting('company_tax_regime')) || ['2', '3'].includes(getSetting('company_crt'))
