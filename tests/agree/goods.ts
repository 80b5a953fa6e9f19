/*
 * What the shop sells, and what one of it takes from the shelf. The shelf is counted in what a person would count: pieces,
 * kilos, and for what is poured from an opened bottle its millilitres.
 */

export type Good = {
  /** The product's code, which it keeps whatever its name and price become. */
  code: string
  /** The code of the size or dose. */
  size?: string
  /** Sold in the box. */
  boxed?: true
  takes: Record<string, number>
  /** Of which the customers buy. */
  amounts: readonly number[]
}

/** Where it lies. */
export const place = ({ code, size }: Good): string => size ?? code

/** Made of other goods, or poured from them. */
export const isComposed = (good: Good): boolean => !(place(good) in good.takes)

/** Can be exchanged for another size. */
export const isSized = ({ size = '', takes }: Good): boolean => size in takes

/** What is poured from an opened bottle: how much one holds. */
export const millilitres: Record<string, number> = { CACHACA: 1000 }

type Stocked = {
  code: string
  /** As the owner types it. */
  data: { name: string; price: number; [field: string]: unknown }
  /** What lies on the shelf at first, by place. */
  stock: Record<string, number>
  sold: Omit<Good, 'code'>[]
  /** Has one price, and no sizes. */
  plain?: true
}

const pieces = [1, 1, 2, 3]

const simple = (code: string, name: string, price: number, stock: number, more: object = {}): Stocked => ({
  code,
  data: { name, price, stock, ...more },
  stock: { [code]: stock },
  sold: [{ takes: { [code]: 1 }, amounts: pieces }],
  plain: true,
})

export const stocked: readonly Stocked[] = [
  simple('ARROZ', 'Arroz 5 kg', 25.9, 60, { barcode: '7891000100103' }),
  simple('FEIJAO', 'Feijão preto', 8.5, 60),
  simple('LIMAO', 'Limão', 0.75, 80),
  {
    ...simple('QUEIJO', 'Queijo minas', 39.9, 30, { unit: 'KG', product_type: 'weight' }),
    sold: [{ takes: { QUEIJO: 1 }, amounts: [0.335, 1.2, 0.08] }],
  },
  {
    code: 'CAMISETA',
    data: {
      name: 'Camiseta',
      price: 59.9,
      variants: [
        { name: 'P', sku: 'CAMISETA-P', price: 59.9, stock: 15, active: 1 },
        { name: 'M', sku: 'CAMISETA-M', price: 64.9, stock: 15, active: 1 },
      ],
    },
    stock: { 'CAMISETA-P': 15, 'CAMISETA-M': 15 },
    sold: ['CAMISETA-P', 'CAMISETA-M'].map(size => ({ size, takes: { [size]: 1 }, amounts: pieces })),
  },
  {
    code: 'SUCO',
    data: {
      name: 'Suco de uva',
      stock: 120,
      price: 2.5,
      unit: 'UN',
      fraction_sale_enabled: 1,
      package_quantity: 12,
      sale_package_unit: 'CX',
      sale_unit_price: 2.5,
      sale_package_price: 27,
    },
    stock: { SUCO: 120 },
    sold: [
      { takes: { SUCO: 1 }, amounts: pieces },
      { boxed: true, takes: { SUCO: 12 }, amounts: [1, 2] },
    ],
  },
  {
    code: 'XAROPE',
    data: {
      name: 'Xarope de guaraná',
      stock: 40,
      price: 20,
      unit: 'L',
      package_unit: 'L',
      package_quantity: 5,
      fraction_sale_enabled: 1,
      sale_unit_price: 20,
      sale_package_price: 90,
      variants: [{ name: 'Copo 300 ml', sku: 'XAROPE-COPO', price: 9, active: 1 }],
    },
    stock: { XAROPE: 40 },
    sold: [{ size: 'XAROPE-COPO', takes: { XAROPE: 0.3 }, amounts: pieces }],
  },
  {
    code: 'CACHACA',
    data: { name: 'Cachaça', price: 32, stock: 12, unit: 'UN', package_unit: 'L', package_quantity: 1 },
    stock: { CACHACA: 12_000 },
    sold: [{ takes: { CACHACA: 1000 }, amounts: [1] }],
  },
]

/** Made of other goods: for each the code, how much of it, and in what. */
export const combos = [
  {
    code: 'CESTA',
    name: 'Cesta básica',
    price: 55,
    parts: [
      ['ARROZ', 1, 'UN'],
      ['FEIJAO', 2, 'UN'],
    ],
    takes: { ARROZ: 1, FEIJAO: 2 },
  },
  {
    code: 'CAIPIRINHA',
    name: 'Caipirinha',
    price: 18,
    parts: [
      ['CACHACA', 60, 'ML'],
      ['LIMAO', 1, 'UN'],
    ],
    takes: { CACHACA: 60, LIMAO: 1 },
  },
] as const

/** Sold like any other product at every till; only the Host knows that nothing lies on its own shelf. */
export const kit = {
  code: 'KIT',
  name: 'Kit feijoada',
  price: 29.9,
  takes: { FEIJAO: 2, LIMAO: 3 },
}
export const kitGood: Good = { code: kit.code, takes: kit.takes, amounts: pieces }
export const holdsKit = (lines: readonly { good: Good }[]): boolean => lines.some(({ good }) => good === kitGood)

export const goods: readonly Good[] = [
  ...stocked.flatMap(({ code, sold }) => sold.map(one => ({ code, ...one }))),
  ...combos.map(({ code, takes }) => ({ code, takes, amounts: pieces })),
]
