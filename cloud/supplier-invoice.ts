/*
 * Builds the XML text of a supplier's NF-e from a short description, filling in whatever the
 * caller leaves out. nfeXml is the entry: it settles the key, adds up the lines, and has lineXml
 * and installmentXml write the repeated parts. Nothing is stored between calls and no clock or
 * chance is involved, so the same description gives the same file. Optional amounts that are
 * missing or zero mostly leave their tags out of a line, while the main totals are written even at
 * 0.00.
 */
import { checkDigit } from '../common/documents'
import { escapeHtml } from '../common/text'

/* Invented invoices of suppliers, as their files look: for the tax office of this cloud, the example shop and tests. */

export type InvoicedLine = {
  /** The supplier's own code. */
  code?: string
  name: string
  ean?: string
  /** Of what is taxed, where that is another: the bottle in a crate. */
  taxedEan?: string
  ncm?: string
  /** "CX12" says what it holds. */
  unit?: string
  quantity: number
  /** Of one unit. */
  price: number
  /**
   * This and the taxes below are amounts for the whole line, not per unit: they are summed and
   * written without multiplying by the quantity.
   */
  discount?: number
  ipi?: number
  icmsSt?: number
  ibs?: number
  cbs?: number
  selectiveTax?: number
}

export type InvoiceIssuer = { document: string; name: string; tradeName?: string; city?: string; state?: string }

export type SupplierInvoice = {
  /** Made up from the rest where none is given; '' leaves it out. */
  key?: string
  /**
   * Digits without leading zeros will do; invoiceKey pads number and series itself.
   */
  number?: string
  series?: string
  /** A moment with its zone. */
  issuedAt?: string
  issuer?: InvoiceIssuer
  lines: readonly InvoicedLine[]
  /**
   * For the whole invoice; nfeXml spreads it over the lines.
   */
  freight?: number
  /** Where it is to differ from what the lines come to. */
  total?: number
  installments?: readonly { dueDate: string; amount: number }[]
}

/** Who sends an invoice that names nobody. */
export const distributor: InvoiceIssuer = {
  document: '98765432000198',
  name: 'Distribuidora Zumbá de Bebidas Ltda',
  tradeName: 'Distribuidora Zumbá',
  city: 'São Paulo',
  state: 'SP',
}

/**
 * Only undefined and the empty text drop the tag; a 0 would be written.
 */
const element = (name: string, value: unknown) =>
  value === undefined || value === '' ? '' : `<${name}>${escapeHtml(value)}</${name}>`
const money = (amount = 0) => amount.toFixed(2)

/**
 * Rounded per line before anything is summed, so that the total of goods agrees with the line
 * values printed: 3 × 0.333 counts as 1.00.
 */
const goodsOf = ({ quantity, price }: InvoicedLine) => Number(money(quantity * price))
const sum = (lines: readonly InvoicedLine[], part: (line: InvoicedLine) => number | undefined) =>
  lines.reduce((total, line) => total + (part(line) ?? 0), 0)

/** 44 digits: where, when, who, which number, and a check digit over them all. */
export function invoiceKey({
  number = '1',
  series = '1',
  issuedAt = '',
  issuer = distributor,
}: SupplierInvoice): string {
  // The parts make 43 digits, and the check digit is the 44th. An issue date in January 2026 gives
  // "2601"; number "1" gives "000000001" and, at the end, "77777771". padStart never shortens, so
  // a series over three digits or a number over nine would make the key too long.
  const key = [
    '35',
    (issuedAt || '2026-01').slice(2, 7).replace('-', ''),
    issuer.document.padStart(14, '0'),
    '55',
    series.padStart(3, '0'),
    number.padStart(9, '0'),
    '1',
    number.padStart(8, '7').slice(-8),
  ].join('')
  return key + checkDigit(key)
}

/** The invoice's file, wrapped together with its authorization. */
export function nfeXml(invoice: SupplierInvoice): string {
  const { issuer = distributor, lines, freight = 0, installments = [] } = invoice
  const { number = '1', series = '1', issuedAt = '2026-01-15T09:30:00-03:00' } = invoice
  // Only a missing key is made up. An empty one stays empty, and then both the Id attribute and
  // the protNFe block disappear from the file.
  const key = invoice.key ?? invoiceKey({ ...invoice, issuedAt })
  const goods = sum(lines, goodsOf)
  const [discount, ipi, icmsSt] = [
    sum(lines, line => line.discount),
    sum(lines, line => line.ipi),
    sum(lines, line => line.icmsSt),
  ]
  // Goods of 100 with 10 discount, 5 IPI and 15 freight come to 110. A given total wins, even 0,
  // and is not checked against the lines.
  const total = invoice.total ?? goods - discount + ipi + icmsSt + freight
  const [ibs, cbs, selectiveTax] = [
    sum(lines, line => line.ibs),
    sum(lines, line => line.cbs),
    sum(lines, line => line.selectiveTax),
  ]
  // Kept apart from total, which never includes them. With a total of 110 and 3 of these taxes,
  // vNFTot says 110 for 2026 and 113 from 2027 on. The year is compared as text, so issuedAt must
  // begin with it.
  const newTaxes = ibs + cbs + selectiveTax
  // Charged on top since 2027; before, they were only written down.
  const newTotal = total + (issuedAt >= '2027' ? newTaxes : 0)
  // Each line carries freight in proportion to its goods: lines of 60 and 40 share 10 as 6 and 4.
  // Where the goods come to zero the share is 0, which avoids a division by zero.
  return `<?xml version="1.0" encoding="UTF-8"?>
<nfeProc xmlns="http://www.portalfiscal.inf.br/nfe" versao="4.00"><NFe><infNFe${key && ` Id="NFe${key}"`} versao="4.00">
<ide><mod>55</mod><serie>${series}</serie><nNF>${number}</nNF><dhEmi>${issuedAt}</dhEmi></ide>
<emit>${element('CNPJ', issuer.document)}${element('xNome', issuer.name)}${element('xFant', issuer.tradeName)}<enderEmit><xLgr>Avenida dos Galpões</xLgr><nro>1200</nro><xBairro>Distrito Industrial</xBairro>${element('xMun', issuer.city)}${element('UF', issuer.state)}<CEP>04321000</CEP><fone>1130004422</fone></enderEmit><IE>110042490114</IE></emit>
${lines.map((line, place) => lineXml(line, place, freight * (goods ? goodsOf(line) / goods : 0))).join('\n')}
<total><ICMSTot><vProd>${money(goods)}</vProd><vFrete>${money(freight)}</vFrete><vDesc>${money(discount)}</vDesc><vIPI>${money(ipi)}</vIPI><vST>${money(icmsSt)}</vST><vNF>${money(total)}</vNF></ICMSTot>${newTaxes ? `<ISTot><vIS>${money(selectiveTax)}</vIS></ISTot><IBSCBSTot><gIBS><vIBS>${money(ibs)}</vIBS></gIBS><gCBS><vCBS>${money(cbs)}</vCBS></gCBS></IBSCBSTot><vNFTot>${money(newTotal)}</vNFTot>` : ''}</total>
${installments.length ? `<cobr>${installments.map(installmentXml).join('')}</cobr>` : ''}
</infNFe></NFe>${key && `<protNFe><infProt><chNFe>${key}</chNFe><cStat>100</cStat></infProt></protNFe>`}</nfeProc>
`
}

function lineXml(line: InvoicedLine, place: number, freight: number): string {
  // taxedEan falls back on ean, so it has to stand after it in this pattern.
  const { unit = 'UN', quantity, price, ean = 'SEM GTIN', taxedEan = ean } = line
  // Writes the same unit, quantity and price for the sold (Com) and the taxed (Trib) side; only
  // the barcodes of the two can differ.
  const counted = (suffix: string) =>
    `<u${suffix}>${escapeHtml(unit)}</u${suffix}><q${suffix}>${quantity.toFixed(4)}</q${suffix}><vUn${suffix}>${price.toFixed(4)}</vUn${suffix}>`
  // ICMS is a flat 18% of the line's goods before discount, so 100.00 shows 18.00; it is not added
  // to the invoice's total.
  return `<det nItem="${place + 1}"><prod>${element('cProd', line.code)}<cEAN>${escapeHtml(ean)}</cEAN>${element('xProd', line.name)}${element('NCM', line.ncm ?? '22021000')}<CFOP>5102</CFOP>${counted('Com')}<vProd>${money(goodsOf(line))}</vProd><cEANTrib>${escapeHtml(taxedEan)}</cEANTrib>${counted('Trib')}${freight ? `<vFrete>${money(freight)}</vFrete>` : ''}${line.discount ? `<vDesc>${money(line.discount)}</vDesc>` : ''}</prod><imposto><ICMS><ICMS00><orig>0</orig><CST>00</CST><vBC>${money(goodsOf(line))}</vBC><pICMS>18.00</pICMS><vICMS>${money(goodsOf(line) * 0.18)}</vICMS>${line.icmsSt ? `<vICMSST>${money(line.icmsSt)}</vICMSST>` : ''}</ICMS00></ICMS>${line.ipi ? `<IPI><IPITrib><vIPI>${money(line.ipi)}</vIPI></IPITrib></IPI>` : ''}${newTaxesXml(line)}</imposto></det>`
}

/**
 * IBS and CBS share one block: if only one is given, the other is written as 0.00.
 */
const newTaxesXml = ({ ibs, cbs, selectiveTax }: InvoicedLine) =>
  (selectiveTax ? `<IS><vIS>${money(selectiveTax)}</vIS></IS>` : '') +
  (ibs || cbs
    ? `<IBSCBS><gIBSCBS><vIBS>${money(ibs)}</vIBS><gCBS><vCBS>${money(cbs)}</vCBS></gCBS></gIBSCBS></IBSCBS>`
    : '')

/**
 * Installments are numbered by their place, from 001, and their amounts are written as given,
 * without comparing their sum to the total.
 */
const installmentXml = ({ dueDate, amount }: { dueDate: string; amount: number }, place: number) =>
  `<dup><nDup>${String(place + 1).padStart(3, '0')}</nDup><dVenc>${dueDate}</dVenc><vDup>${money(amount)}</vDup></dup>`
