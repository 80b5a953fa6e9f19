/*
 * Builds the HTML panels of a booklet: one for each installment, and a cover and a closing panel
 * around them. Each panel has a stub for the shop on the left and the customer's part on the
 * right, joined by panel, which also puts the cutting line between them. The texts come ready from
 * a BookletPaper, and for an installment chargeOf adds how it is paid. The class names are the
 * link to the style sheet, so renaming one here means renaming it there.
 */
import { dayText } from '../../../../common/dates'
import { textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { escapeHtml } from '../../../../common/text'
import type { BookletInstallment } from '../../booklet/types'
import { openBalance } from '../../open-balance'
import { statusName } from '../words'
import { chargeOf, type PageCharge } from './charge'
import type { BookletPaper } from './paper'

/**
 * The helpers escape the value but put the label in as it stands, so labels are to be fixed texts,
 * not data.
 */
type Pair = [label: string, value: string]

/**
 * Gives missing dates a wording, so that a cell isn't left empty.
 */
const day = (date: unknown) => dayText(date) || 'Não informado'

const cells = (pairs: Pair[]) =>
  `<div class="cells">${pairs
    .map(([label, value]) => `<div><small>${label}</small><b>${escapeHtml(value)}</b></div>`)
    .join('')}</div>`

/** Two parts with a line between them to cut along. */
const panel = (stub: string[], main: string[], state = '') => `<section class="panel ${state}">
<div class="stub">${stub.join('\n')}</div>
<div class="slip">${main.join('\n')}</div>
</section>`

/**
 * A name of more than 40 characters is set smaller to save height in the narrow stub; one of
 * exactly 40 keeps the full size.
 */
const brand = ({ company: { name } }: BookletPaper) =>
  `<div class="brand ${name.length > 40 ? 'small' : ''}">${escapeHtml(name)}</div>`
const stubEnd = '<footer>CANHOTO DO LOJISTA</footer>'

/**
 * The class long cuts the address after three lines, so that it can't push the fields below it off
 * the stub.
 */
const debtor = ({ customer }: BookletPaper) =>
  `<div class="who"><small>SACADO</small><b>${escapeHtml(customer.name)}</b><p>${escapeHtml(customer.document)}</p><p class="long">${escapeHtml(customer.address)}</p></div>`

function parties({ company, customer }: BookletPaper): string {
  // The first one known is shown under the shop's name: its document, else its legal name, else
  // its address.
  const creditor = company.document ? `CNPJ/CPF ${company.document}` : company.legalName || company.address
  const side = (title: string, name: string, below: string) =>
    `<div class="who"><small>${title}</small><b>${escapeHtml(name)}</b><p class="long">${escapeHtml(below)}</p></div>`
  return `<div class="parties">${side('CEDENTE', company.name, creditor)}${side(
    'SACADO',
    customer.name,
    `${customer.document} • ${customer.address}`,
  )}</div>`
}

/**
 * With nothing to put below the name, the line break is left out too.
 */
const shop = ({ company }: BookletPaper, below: string) =>
  `<p><b>${escapeHtml(company.name)}</b>${below && `<br>${escapeHtml(below)}`}</p>`

/** However much the shop has to say, it finds its place: long texts are set smaller. */
function instructions({ instructions: text }: BookletPaper): string {
  // Estimates the printed lines at 75 characters each, an empty line counting as one. A line of
  // 160 characters, an empty one and one of 30 make 3 + 1 + 1 = 5, which is set small.
  const lines = text.split('\n').reduce((sum, line) => sum + Math.ceil((line.length || 1) / 75), 0)
  const size = lines <= 4 ? '' : lines <= 8 ? 'small' : 'tiny'
  // Line breaks cost room that a long text doesn't have.
  const shown = escapeHtml(text).replaceAll('\n', size === 'tiny' ? ' ' : '<br>')
  return `<h2>INSTRUÇÕES PARA PAGAMENTO</h2><p class="words ${size}">${shown}</p>`
}

/**
 * The last text stands apart from the pairs, large and at the foot of the column; for an
 * installment it is the open amount, for the closing panel plain words.
 */
const values = (pairs: Pair[], last: string) =>
  `<div class="values">${pairs
    .map(([label, value]) => `<p><span>${label}</span><b>${escapeHtml(value)}</b></p>`)
    .join('')}<strong>${escapeHtml(last)}</strong></div>`

/**
 * Zero and negative amounts become a dash, so a page without discount or interest doesn't print a
 * zero amount.
 */
const orDash = (amount: number) => (amount > 0 ? currency(amount) : '—')

/** The page of one installment. */
export function slip(paper: BookletPaper, page: BookletInstallment): string {
  const { company, code, sale, pages, issued, operator } = paper
  // What is still open, not the original amount: it goes on the stub and at the foot of the
  // values, while 'Valor' among the values shows the principal.
  const open = currency(openBalance(page))
  const isPaid = page.status === 'paid'
  // Filled only for status 'paid', where a missing or zero paid_amount falls back to the full
  // amount. Otherwise it stays empty, and the stub prints a line to be filled in by hand, even if
  // a part has been paid.
  const received = isPaid ? currency(page.paid_amount || page.amount) : ''
  const receivedOn = isPaid ? day(page.paid_at || page.booklet_paid_at) : ''
  const number = `${page.installment_number}/${pages.length}`
  const due = day(page.due_date)
  // Decides once for the whole page: if the charge shouldn't be paid, its picture and slip line
  // come back empty and neither is printed below.
  const charge = chargeOf(page, paper.credit)
  // The status, passed last, becomes a class of the panel; 'overdue' and 'paid' give it a coloured
  // left edge.
  return panel(
    [
      brand(paper),
      cells([
        ['Código', code],
        ['Parcela', number],
        ['Vencimento', due],
        ['Valor', open],
      ]),
      debtor(paper),
      `<div class="received"><p><span>Valor recebido</span><b>${received || 'R$ __________'}</b></p><p><span>Data pgto.</span><b>${receivedOn || '____/____/______'}</b></p></div>`,
      '<div class="sign">Assinatura do cliente</div>',
      stubEnd,
    ],
    [
      cells([
        ['Código', code],
        ['Venda', sale],
        ['Parcela', number],
        ['Vencimento', due],
      ]),
      parties(paper),
      `<div class="payment">
<div class="notes">${shop(paper, company.address || company.phone)}
<p class="issue"><b>Caixa:</b> ${escapeHtml(company.register)} &emsp; <b>Operador:</b> ${escapeHtml(operator)} &emsp; <b>Emissão:</b> ${escapeHtml(issued)}</p>
${instructions(paper)}
${charge.slipLine && `<p><b>Linha digitável:</b> ${escapeHtml(charge.slipLine)}</p>`}
<p class="channel">${escapeHtml(`${charge.channel} • ${statusName(page)}`)}</p></div>
${code2d(charge, isPaid)}
${values(
  [
    ['Valor', currency(page.principal_amount)],
    ['(-) Descontos', orDash(page.discount_amount)],
    ['(+) Acréscimos', orDash(page.interest_amount)],
    ['(=) V. Recebido', received || '—'],
    ['Data Pgto.', receivedOn || '—'],
  ],
  open,
)}
</div>`,
    ],
    page.status,
  )
}

/**
 * Fills the place of the code, with a box of words where there is no picture. An owed Pix page
 * whose code is for an older amount has lost its picture in chargeOf and reads 'PIX
 * DESATUALIZADO'; a slip without one reads 'BOLETO PROGRAMADO'.
 */
function code2d({ isSlip, picture, isOutdated }: PageCharge, isPaid: boolean): string {
  if (picture)
    return `<div class="code"><img src="${escapeHtml(picture)}" alt="${isSlip ? 'Abrir boleto' : 'QR Code Pix'}"><b>${isSlip ? 'ABRIR BOLETO' : 'PIX PARA PAGAR'}</b></div>`
  const kind = isSlip ? 'BOLETO' : 'PIX'
  // Paid comes first, so a settled page says so and isn't described as lacking a code.
  const [first, second] = isPaid
    ? ['PARCELA', 'PAGA']
    : isOutdated
      ? [kind, 'DESATUALIZADO']
      : [kind, isSlip ? 'PROGRAMADO' : 'NÃO CONFIGURADO']
  return `<div class="code none"><b>${first}<br>${second}</b></div>`
}

/**
 * The stub shared by cover and closing, which differ in the title alone. It shows the whole
 * booklet's balance where an installment's stub has its own amount.
 */
const aroundStub = (paper: BookletPaper, title: string) => [
  brand(paper),
  cells([
    ['Código', paper.code],
    ['Venda', paper.sale],
  ]),
  debtor(paper),
  `<div class="box"><small>${title}</small><b>${paper.pages.length} parcela(s)</b><small>Saldo do carnê</small><b>${currency(paper.balance)}</b></div>`,
  stubEnd,
]

/**
 * The cell is narrow, so the issue time is cut at the first blank or comma: '05/03/2030, 14:30'
 * would leave '05/03/2030'. A text with neither stays whole.
 */
const aroundHead = (paper: BookletPaper) => [
  cells([
    ['Código', paper.code],
    ['Venda', paper.sale],
    ['Parcelas', String(paper.pages.length)],
    ['Emissão', paper.issued.split(/[\s,]/)[0]!],
  ]),
  parties(paper),
]

/**
 * Purchase, interest and total come from the sale's row as they were agreed, while the large
 * figure is what is open on the pages now. The two differ once something has been paid.
 */
export function cover(paper: BookletPaper): string {
  const { company, credit, operator, issued, balance } = paper
  return panel(aroundStub(paper, 'CAPA DO CARNÊ'), [
    ...aroundHead(paper),
    `<div class="payment around">
<div class="notes"><h1>CARNÊ DE PAGAMENTO</h1>${shop(paper, company.address || company.phone)}
<p>${escapeHtml(`Caixa ${company.register} • Operador ${operator} • ${issued}`)}</p></div>
${values(
  [
    ['Valor da compra', currency(credit.principal)],
    ['(+) Juros', currency(credit.interest_amount)],
    ['Total do carnê', currency(credit.total_due)],
  ],
  currency(balance),
)}
</div>`,
  ])
}

export function closing(paper: BookletPaper): string {
  const { company, credit, operator, issued, balance } = paper
  // Underscores that print as a line to sign on, passed as a value like the amounts above it.
  const line = '________________'
  // Empty social names are dropped before joining, so no bullet is left hanging; without a phone
  // the customer is told to ask the shop.
  const help = [company.phone || 'Consulte a loja', textOf(company.socials)].filter(Boolean).join(' • ')
  return panel(aroundStub(paper, 'FECHAMENTO DO CARNÊ'), [
    ...aroundHead(paper),
    `<div class="payment around">
<div class="notes">${shop(paper, company.phone || company.email)}
${instructions(paper)}
<p><b>Atendimento:</b> ${escapeHtml(help)}<br><b>Responsável pela emissão:</b> ${escapeHtml(`${operator} • Caixa ${company.register} • ${issued}`)}</p></div>
${values(
  [
    ['Valor total', currency(credit.total_due)],
    ['Saldo atual', currency(balance)],
    ['Assinatura cliente', line],
    ['Assinatura loja', line],
  ],
  'FIM DO CARNÊ',
)}
</div>`,
  ])
}
