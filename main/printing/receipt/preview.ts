/*
 * Draws a sample receipt from fixed demonstration data, using the same building blocks as the
 * receipt of a real sale. No sale is read; only the shop's settings, with the overrides laid over
 * them, decide what appears and how it looks.
 */
import type { Fields } from '../../../common/fields'
import { thermalLayoutConfig } from '../layout/layout'
import { pageLook } from '../layout/styles'
import { paperSettings } from '../settings'
import { cell, div, section, titled } from './elements'
import { closing, heavyRule, receiptPage, shopHeader, shopMessages } from './frame'
import { customerCard, itemList } from './goods'
import { bodyMarkers, classes as c } from './markup'
import { paymentLine, totalBox } from './receipt'

/**
 * The two totals, 20 and 5.9, make up the 25.9 that the payment line and the total box state as
 * literals. A changed price has to be changed there too.
 */
const goods = (code: string) => [
  {
    name: 'Produto de demonstração com nome comprido',
    code,
    quantity: 2,
    unit: 'UN',
    unitPrice: 10,
    total: 20,
    discount: 0,
  },
  { name: 'Segundo produto', code: '', quantity: 1, unit: 'UN', unitPrice: 5.9, total: 5.9, discount: 0 },
]

/** A sample for a shop that has not sold yet. `overrides` are printer settings that are only being tried. */
export function receiptPreviewHtml(overrides: Fields = {}): string {
  const settings = paperSettings(overrides)
  const { company } = settings
  const place = [company.city, company.state].filter(Boolean).join(' - ')
  const messages = shopMessages(settings)
  const compact = settings.receiptTemplate === 'compact' || settings.printerCompactMode
  // Parts that a setting switches off yield false and are filtered out before joining; the order
  // of the list is the order on paper.
  const body = [
    shopHeader(settings, {
      details: [[company.address, place].filter(Boolean).join(' • ') || 'Endereço do estabelecimento'],
      register: 'Loja principal • Caixa 01',
      message: messages.header,
    }),
    heavyRule,
    section(c.saleCard, cell('VENDA', 'V000123'), cell('EMISSÃO', '25/07/2026', '18:30')),
    settings.showCustomer && customerCard('CONSUMIDOR FINAL', '', ['CPF 000.000.000-00']),
    itemList(goods(settings.showSku ? 'DEMO001' : ''), false),
    section(c.section, titled('PAGAMENTO'), paymentLine('Pix', 25.9)),
    totalBox(25.9, 0, false),
    div(c.meta, '<span>Cupom interno #123 </span>', '<span>25/07/2026</span>'),
    settings.showOperator && div(c.operator, 'Operador: Administrador'),
    closing(messages.policy, messages.footer, 'Gerado por '),
  ]
  // The page carries the preview marker instead of the receipt marker, so the conversion to text
  // can tell a sample from a sale.
  return receiptPage(
    pageLook(settings, thermalLayoutConfig(settings), { compact }),
    { [bodyMarkers.preview]: '2.0.137' },
    settings.receiptTemplate,
    body.filter(Boolean).join('\n'),
  )
}
