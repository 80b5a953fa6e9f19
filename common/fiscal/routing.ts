/*
 * Decides which fiscal documents a sale needs and explains why its services get none. `plan`
 * separates services from all other items, and the two counts drive the documents, the title and
 * the missing settings. Its result goes to `serviceMessage`, which turns it into one text for the
 * operator. Nothing is issued or stored here.
 */
import { type Fields, textOf } from '../fields'
import { firstFilled } from './credentials'
import { isTruthySetting } from './mode'

/** Which documents the items of a sale ask for: goods and services never share one. */
type FiscalPlan = {
  goodsCount: number
  serviceCount: number
  mixed: boolean
  documents: { documentType: 'nfce' | 'nfe' | 'nfse'; scope: 'goods' | 'services'; itemCount: number }[]
  /** No service document can be issued yet, whatever is configured. */
  serviceReady: false
  serviceConfigurationMissing: string[]
  serviceBlocker: string
  title: string
}

/**
 * Anything but "nfe", in whatever case, falls back to "nfce", an empty or unknown type included.
 */
export const goodsDocument = (type: unknown): 'nfe' | 'nfce' => (textOf(type).toLowerCase() === 'nfe' ? 'nfe' : 'nfce')

/**
 * `product_type` wins when both spellings are filled; `productType` counts only when the first is
 * empty.
 */
const isService = (item: Fields) =>
  ['service', 'servico', 'serviço'].includes((textOf(item.product_type) || textOf(item.productType)).toLowerCase())

const hasListCode = (item: Fields) => firstFilled(item, 'service_list_code', 'serviceListCode') !== ''

function missingFor(services: readonly Fields[], config: Fields): string[] {
  // Punctuation is dropped before the check, so "12.34567" is tested as 1234567.
  const city = firstFilled(config, 'nfseCityCode', 'cityCode').replace(/\D/g, '')
  // Each pair holds whether a setting is fine and the label to show when it is not. The list code
  // passes with a company default, or when every single service brings its own.
  const checks: [fine: boolean, missing: string][] = [
    [firstFilled(config, 'municipalRegistration', 'company_im') !== '', 'Inscrição municipal do prestador'],
    [/^[1-9]\d{6}$/.test(city), 'Código IBGE do município (7 dígitos)'],
    [
      firstFilled(config, 'defaultServiceListCode') !== '' || services.every(hasListCode),
      'Código tributário/lista de serviços de cada serviço',
    ],
    [isTruthySetting(config.certificateConfigured), 'Certificado do prestador confirmado pelo emissor'],
  ]
  return checks.filter(([fine]) => !fine).map(([, missing]) => missing)
}

export function plan(items: unknown, config: Fields = {}, goodsType: unknown = 'nfce'): FiscalPlan {
  // Anything that is not a list counts as a sale without items: no documents, and the goods title.
  const list: Fields[] = Array.isArray(items) ? items : []
  const services = list.filter(isService)
  const serviceCount = services.length
  // Goods are whatever is not a service, so a misspelt type lands here and the two counts always
  // add up to the list.
  const goodsCount = list.length - serviceCount
  const goods = goodsDocument(goodsType)
  const goodsName = goods === 'nfe' ? 'NF-e 55' : 'NFC-e 65'
  const mixed = goodsCount > 0 && serviceCount > 0
  return {
    goodsCount,
    serviceCount,
    mixed,
    documents: [
      ...(goodsCount ? [{ documentType: goods, scope: 'goods' as const, itemCount: goodsCount }] : []),
      ...(serviceCount ? [{ documentType: 'nfse' as const, scope: 'services' as const, itemCount: serviceCount }] : []),
    ],
    serviceReady: false,
    serviceConfigurationMissing: serviceCount ? missingFor(services, config) : [],
    serviceBlocker: serviceCount ? 'O conector de NFS-e ainda não está habilitado e homologado nesta versão.' : '',
    title: mixed
      ? `${goodsName} para peças + NFS-e para serviços`
      : serviceCount
        ? 'Serviço identificado: NFS-e'
        : `Mercadorias: ${goodsName}`,
  }
}

/** Why a sale with services gets no fiscal document; empty for goods alone. */
export function serviceMessage({
  mixed,
  serviceCount,
  serviceBlocker,
  serviceConfigurationMissing,
}: FiscalPlan): string {
  // Must come first: without services the blocker is empty, and the lines below would still speak
  // of NFS-e.
  if (!serviceCount) return ''
  return [
    mixed
      ? 'Peças e mão de obra exigem documentos separados. A divisão automática ainda não está disponível.'
      : 'O item marcado como serviço exige NFS-e; não será convertido em NFC-e 65.',
    serviceBlocker,
    serviceConfigurationMissing.length
      ? `Confira também no Fiscal: ${serviceConfigurationMissing.join('; ')}.`
      : 'Cadastro municipal preenchido não substitui a habilitação do emissor.',
    'A conclusão desta venda gera somente comprovante não fiscal.',
  ].join(' ')
}
