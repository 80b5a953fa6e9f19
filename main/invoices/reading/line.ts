import { invoiceBarcode } from '../../../common/catalog/gtin'
import { documentOf } from '../../../common/documents'
import type { LineCharges, LineCodes, LineFiscalData } from '../../../common/purchasing/invoice'
import { amountOf, digitsIn, firstText, textIn, wholeCents } from './values'
import type { XmlPiece } from './xml'

/** A line as it is written, before its share of the invoice's total is known. */
export type WrittenLine = LineCodes &
  LineCharges & {
    sourceIndex: number
    ean: string
    description: string
    unit: string
    taxableUnit: string
    quantity: number
    quantityCommercial: number
    quantityTaxable: number
    quantityMissing: boolean
    commercialUnitValue: number
    baseTotalCents: number
    directLineCents: number
    fiscalData: LineFiscalData
  }

// Hundreds of lines are read while the till waits. An object is copied quickly when it is the first thing in a new one and
// slowly behind anything else, so what both records share is made once.
export function writtenLine(det: XmlPiece, sourceIndex: number): WrittenLine {
  const prod = det.element('prod') ?? det
  const shared = sharedFields(det, prod, sourceIndex)
  const quantityCommercial = amountOf(prod, 'qCom')
  const quantityTaxable = amountOf(prod, 'qTrib')
  const quantity = quantityCommercial || quantityTaxable
  const commercialUnitValue = amountOf(prod, textIn(prod, 'vUnCom') ? 'vUnCom' : 'vUnTrib')
  const goods = textIn(prod, 'vProd') ? amountOf(prod, 'vProd') : quantity * commercialUnitValue
  const [icms, pis, cofins] = [det.element('ICMS'), det.element('PIS'), det.element('COFINS')]
  return {
    ...shared,
    sourceIndex,
    ean: shared.commercialGtin || shared.taxableGtin,
    description: textIn(prod, 'xProd') || `Item ${sourceIndex + 1}`,
    unit: firstText(prod, 'uCom', 'uTrib') || 'UN',
    taxableUnit: textIn(prod, 'uTrib'),
    quantity,
    quantityCommercial,
    quantityTaxable,
    quantityMissing: quantity === 0,
    commercialUnitValue,
    baseTotalCents: wholeCents(goods),
    directLineCents: wholeCents(goods + onTop(shared)),
    fiscalData: {
      ...shared,
      benefitCode: textIn(prod, 'cBenef'),
      exTipi: textIn(prod, 'EXTIPI'),
      scaleIndicator: textIn(prod, 'indEscala'),
      manufacturerDocument: documentOf(textIn(prod, 'CNPJFab')),
      commercialUnit: textIn(prod, 'uCom'),
      commercialQuantity: quantityCommercial,
      commercialUnitValue,
      taxableUnit: textIn(prod, 'uTrib'),
      taxableQuantity: quantityTaxable,
      taxableUnitValue: amountOf(prod, 'vUnTrib'),
      icmsBase: amountOf(icms, 'vBC'),
      icmsAmount: amountOf(icms, 'vICMS'),
      pisCst: digitsIn(pis, 'CST').slice(0, 2),
      pisRate: amountOf(pis, 'pPIS'),
      pisAmount: amountOf(pis, 'vPIS'),
      cofinsCst: digitsIn(cofins, 'CST').slice(0, 2),
      cofinsRate: amountOf(cofins, 'pCOFINS'),
      cofinsAmount: amountOf(cofins, 'vCOFINS'),
    },
  }
}

/** What makes the invoice's total more than its goods: all that is charged, less what is taken off. */
const onTop = (line: LineCharges): number =>
  line.freight +
  line.insurance +
  line.other +
  line.ipi +
  line.icmsSt +
  line.fcpSt +
  line.icmsMonoRetained +
  line.importTax +
  line.returnedIpi +
  line.pisStIncluded +
  line.cofinsStIncluded -
  line.discount -
  line.icmsRelief

function sharedFields(det: XmlPiece, prod: XmlPiece, sourceIndex: number): LineCodes & LineCharges {
  const icms = det.element('ICMS')
  const [taxed, taxedOnce] = [det.element('gIBSCBS'), det.element('gIBSCBSMono')]
  const [eanCommercial, eanTaxable] = [textIn(prod, 'cEAN'), textIn(prod, 'cEANTrib')]
  const itemNumber = /\snItem\s*=\s*["']\s*(\d{1,6})\s*["']/i.exec(det.tag)?.[1]
  // These two are part of the total only where the line says so.
  const included = (group: string, flag: string, amount: string) => {
    const tax = det.element(group)
    return textIn(tax, flag) === '1' ? amountOf(tax, amount) : 0
  }
  return {
    itemNumber: Number(itemNumber) || sourceIndex + 1,
    productCode: textIn(prod, 'cProd'),
    eanCommercial,
    eanTaxable,
    commercialGtin: invoiceBarcode(eanCommercial),
    taxableGtin: invoiceBarcode(eanTaxable),
    ncm: digitsIn(prod, 'NCM'),
    cest: digitsIn(prod, 'CEST'),
    cfop: digitsIn(prod, 'CFOP'),
    origin: digitsIn(icms, 'orig').slice(0, 1),
    cst: digitsIn(icms, 'CST').slice(0, 3),
    csosn: digitsIn(icms, 'CSOSN').slice(0, 3),
    taxRate: amountOf(icms, 'pICMS'),
    taxRatePresent: textIn(icms, 'pICMS') !== '',
    discount: amountOf(prod, 'vDesc'),
    freight: amountOf(prod, 'vFrete'),
    insurance: amountOf(prod, 'vSeg'),
    other: amountOf(prod, 'vOutro'),
    ipi: amountOf(det, 'vIPI'),
    icmsSt: amountOf(det, 'vICMSST'),
    fcpSt: amountOf(det, 'vFCPST'),
    icmsMonoRetained: amountOf(det, 'vICMSMonoReten'),
    importTax: amountOf(det, 'vII'),
    returnedIpi: amountOf(det, 'vIPIDevol'),
    pisStIncluded: included('PISST', 'indSomaPISST', 'vPIS'),
    cofinsStIncluded: included('COFINSST', 'indSomaCOFINSST', 'vCOFINS'),
    icmsRelief: amountOf(det, 'vICMSDeson'),
    // Credits that change hands have the same names: only these two groups are taxes of this line.
    ibs: amountOf(taxed, 'vIBS') + amountOf(taxedOnce, 'vTotIBSMonoItem'),
    cbs: amountOf(taxed, 'vCBS') + amountOf(taxedOnce, 'vTotCBSMonoItem'),
    selectiveTax: amountOf(det.element('IS'), 'vIS'),
  }
}
