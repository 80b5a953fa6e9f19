import { distributor, type InvoiceIssuer, nfeXml, type SupplierInvoice } from '../../../cloud/supplier-invoice'

const inSaoPaulo = { city: 'São Paulo', state: 'SP' }

/** The companies behind three of the shop's suppliers. */
export const issuers = {
  drinks: distributor,
  dairy: {
    document: '87654321000198',
    name: 'Laticínios Boa Cria S.A.',
    tradeName: 'Laticínios Boa Cria',
    ...inSaoPaulo,
  },
  groceries: {
    document: '76543210000198',
    name: 'Atacado Boa Mesa de Alimentos Ltda',
    tradeName: 'Atacado Boa Mesa',
    ...inSaoPaulo,
  },
} satisfies Record<string, InvoiceIssuer>

type Shelf = {
  /** The barcode of a product by how its name begins. */
  barcodeOf(name: string): string
  /** The date so many days from today. */
  day(days: number): string
}

/** Deliveries to enter: what their files are called and what stands in them. */
export const supplierInvoices = ({ barcodeOf, day }: Shelf): { name: string; xml: string }[] => {
  const issuedAt = `${day(-1)}T16:20:00-03:00`

  // Two new products, a crate that the shop has sold by the bottle so far, and packs of what it sells both ways.
  const drinks: SupplierInvoice = {
    number: '48217',
    issuer: issuers.drinks,
    issuedAt,
    freight: 45,
    lines: [
      line('ZC2L', 'REFRIG ZUMBA COLA PET 2L', barcodeOf('Refrigerante Zumbá Cola'), 'UN', 48, 5.65),
      line('GZL350', 'GUARANA ZUMBA LATA 350ML', barcodeOf('Guaraná'), 'FD12', 10, 28.2),
      line('COL600', 'CERV COLIBRI PURO MALTE 600ML', barcodeOf('Cerveja'), 'CX24', 3, 163.2, '22030000'),
      line('POMU1', 'SUCO UVA POMARINHO 1L', barcodeOf('Suco'), 'UN', 12, 8.3, '20096900'),
      line('ZL2L', 'REFRIG ZUMBA LARANJA PET 2L', '7890000990011', 'UN', 24, 5.4),
      line('TRV473', 'ENERG TROVAO LATA 473ML', '7890000990035', 'UN', 24, 6.4, '22029900'),
    ],
    installments: [
      { dueDate: day(27), amount: 735.3 },
      { dueDate: day(57), amount: 735.3 },
    ],
  }

  // Cheese by the kilo, and a discount. Nothing is owed: it was paid at the door.
  const dairy: SupplierInvoice = {
    number: '9035',
    series: '2',
    issuer: issuers.dairy,
    issuedAt,
    lines: [
      line('1001', 'LEITE UHT INTEGRAL BOA CRIA 1L', barcodeOf('Leite'), 'CX12', 8, 45.6, '04012010'),
      line('1044', 'IOGURTE BOA CRIA MORANGO 170G', barcodeOf('Iogurte'), 'UN', 40, 2.15, '04032000'),
      { ...line('2010', 'QUEIJO MUSSARELA BOA CRIA', undefined, 'KG', 7.35, 35.2, '04061010'), discount: 12.5 },
    ],
  }

  // Taxes that are paid on top, a product in sizes, and one without a barcode that only its name tells.
  const groceries: SupplierInvoice = {
    number: '150322',
    issuer: issuers.groceries,
    issuedAt,
    lines: [
      line('11020', 'ARROZ CAMPO SERENO T1 5KG', barcodeOf('Arroz'), 'FD6', 5, 132, '10063021'),
      line('11031', 'FEIJAO CARIOCA DONA QUITERIA 1KG', barcodeOf('Feijão'), 'FD10', 3, 55, '07133399'),
      line('11377', 'CAFE SABIA DA SERRA 500G', barcodeOf('Café'), 'UN', 20, 17.9, '09012100'),
      { ...line('20115', 'BISC RECH PIRULIM 130G', barcodeOf('Biscoito'), 'UN', 36, 1.72, '19053100'), icmsSt: 8.64 },
      line('30990', 'CARVAO VEGETAL BRASILUME 3KG', undefined, 'UN', 20, 12.6, '44029000'),
    ],
    installments: [{ dueDate: day(20), amount: 1505.56 }],
  }

  return [
    { name: 'nota-distribuidora-zumba.xml', xml: nfeXml(drinks) },
    { name: 'nota-laticinios-boa-cria.xml', xml: nfeXml(dairy) },
    { name: 'nota-atacado-boa-mesa.xml', xml: nfeXml(groceries) },
  ]
}

const line = (
  code: string,
  name: string,
  ean: string | undefined,
  unit: string,
  quantity: number,
  price: number,
  ncm = '22021000',
) => ({ code, name, unit, quantity, price, ncm, ...(ean && { ean }) })
