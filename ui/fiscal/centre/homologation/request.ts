import type { Fields } from '../../../../common/fields'
import { normalizeFiscalDefaults } from '../../../../common/fiscal/configuration'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { withoutValue } from '../../../../common/fiscal/mode'
import { roundCurrency } from '../../../../common/money'
import { digitsOf } from '../../../../common/text'
import { fiscalConfigForEnvironment } from '../form/config-form'
import type { ChosenCertificate } from '../form/page-to-send'
import { type FiscalTestProduct, taxCodeOf } from './product'

export type FiscalTestAction = 'status' | 'issue_test'

const code = (digits: number, ...given: unknown[]): string =>
  given.map(digitsOf).find(value => value.length === digits) ?? ''

/** What a test note would be refused for, and the page on which it is put right. */
export function fiscalTestRefusal(
  config: Fields,
  product: FiscalTestProduct,
): { page: 'nfce' | 'tax'; message: string } | undefined {
  const of = (typed: string, usual: string, ...names: string[]) =>
    digitsOf(typed || firstFilled(config, ...names) || usual)
  const checks: [sound: boolean, page: 'nfce' | 'tax', message: string][] = [
    [
      (config.cscHomologationConfigured === true || firstFilled(config, 'cscHomologation') !== '') &&
        firstFilled(config, 'cscIdHomologation') !== '',
      'nfce',
      'Para testar NFC-e 65, informe o CSC e o ID CSC de homologação. O código do portal de produção não habilita o ambiente de testes.',
    ],
    [
      of(product.ncm, '61091000', 'defaultNcm').length === 8,
      'tax',
      'Cadastre um NCM padrão válido de 8 dígitos ou informe o NCM no produto de teste.',
    ],
    [
      of(product.cfop, '5102', 'defaultCfopSameStateThirdParty', 'defaultCfop').length === 4,
      'tax',
      'Cadastre um CFOP padrão válido de 4 dígitos ou informe o CFOP no produto de teste.',
    ],
    [
      of(product.taxCode, config.crt === '3' ? '00' : '102') !== '',
      'tax',
      'Cadastre o CSOSN/CST padrão ou informe no produto de teste.',
    ],
    [
      of(product.ibsCbsCst, '000', 'defaultIbsCbsCst').length === 3 &&
        of(product.ibsCbsClass, '000001', 'defaultIbsCbsClass').length === 6,
      'tax',
      'Informe CST IBS/CBS com 3 dígitos e cClassTrib com 6 dígitos.',
    ],
  ]
  const [, page, message] = checks.find(([sound]) => !sound) ?? []
  return page && message ? { page, message } : undefined
}

function itemOf(issues: boolean, config: Fields, product: FiscalTestProduct) {
  const quantity = Math.max(0.001, product.quantity)
  const unitPrice = Math.max(0.01, product.unitPrice)
  const taxCode = product.taxCode || taxCodeOf(config) || (config.crt === '3' ? '00' : '102')
  return {
    code: 'TESTE001',
    sku: 'TESTE001',
    barcode: 'SEM GTIN',
    description: issues ? withoutValue : product.description || 'PRODUTO DE TESTE',
    ncm: code(8, product.ncm, config.defaultNcm) || (issues ? '61091000' : ''),
    cest: code(7, product.cest, config.defaultCest),
    cfop: code(4, product.cfop, config.defaultCfop) || (issues ? '5102' : ''),
    cfopMode: 'auto',
    fiscalItemType: 'goods',
    merchandiseSource: product.merchandiseSource,
    csosn: config.crt === '3' ? '' : taxCode,
    cst: config.crt === '3' ? taxCode : '',
    origin: product.origin,
    quantity,
    unit: product.unit,
    unitPrice,
    total: roundCurrency(quantity * unitPrice),
    taxRate: Number(config.defaultTaxRate) || 0,
    taxAmount: 0,
    ibsCbsEnabled: true,
    ibsCbsCst: product.ibsCbsCst || '000',
    ibsCbsClass: product.ibsCbsClass || '000001',
    ibsUfRate: product.ibsUfRate,
    ibsMunRate: product.ibsMunRate,
    cbsRate: product.cbsRate,
  }
}

/** What "fiscal:test" is asked: the set-up of the form and one sale of the test product. */
export function buildFiscalTestPayload(
  action: FiscalTestAction,
  form: Fields,
  product: FiscalTestProduct,
  certificate: ChosenCertificate,
) {
  const issues = action === 'issue_test'
  const environment = issues || form.environment !== 'production' ? 'homologation' : 'production'
  const item = itemOf(issues, form, product)
  const { total } = item
  const payment = {
    code: product.paymentCode,
    methodCode: product.paymentCode,
    name: product.paymentName,
    methodName: product.paymentName,
    amount: total,
    receivedAmount: total,
    changeAmount: 0,
    status: 'approved',
  }
  const sale = {
    number: 'TESTE-HOMOLOGACAO',
    subtotal: total,
    discount: 0,
    total,
    paymentMethod: payment.methodName,
    customer: { name: 'CONSUMIDOR FINAL', document: '' },
  }
  const kind = { type: 'nfce', documentType: 'nfce', model: 65 }
  const lines = { items: [item], payments: [payment] }
  const { description, ncm, cest, cfop, csosn, cst, origin, quantity, unit, unitPrice } = item
  return {
    ...kind,
    ...lines,
    action,
    environment,
    /** Answered by the server through which real notes leave, where the company has one. */
    preferFiscalVpsDiagnostic: true,
    state: form.state,
    config: normalizeFiscalDefaults({
      defaultNcm: item.ncm,
      defaultIbsCbsCst: item.ibsCbsCst,
      defaultIbsCbsClass: item.ibsCbsClass,
      defaultIbsUfRate: item.ibsUfRate,
      defaultIbsMunRate: item.ibsMunRate,
      defaultCbsRate: item.cbsRate,
      ...fiscalConfigForEnvironment(form, environment),
      enabled: true,
      ibsCbsEnabled: true,
    }),
    certificateBase64: certificate.contentBase64,
    certificateFileName: certificate.fileName,
    certificatePassword: certificate.password,
    allowEmptyCertificatePassword: certificate.withoutPassword,
    testDocument: { ...kind, ...lines, series: form.nfceSeries, number: form.nfceNumber, sale },
    document: { ...kind, ...lines },
    sale,
    ...{ description, ncm, cest, cfop, csosn, cst, origin, quantity, unit, unitPrice, total },
    paymentCode: payment.code,
    paymentMethod: payment.methodName,
    paymentAmount: total,
    item,
    payment,
  }
}
