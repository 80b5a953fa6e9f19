/*
 * Plain data for a neighbourhood shop: categories with colors, products, customers and staff, with
 * one small helper that builds variants. Products refer to one another by name, through madeOf and
 * container, so a renamed product must be renamed there too. notes.ts finds three products by
 * their full names and takes customers by their place in the list, so order and spelling both
 * matter outside this module. Nothing is saved here; the lists only describe what is to be stored.
 */
import type { Drawing } from './pictures'

/**
 * The name is what a product's category repeats. Every category here is used by at least one
 * product.
 */
export const categories: [name: string, color: string][] = [
  ['Padaria', '#c2410c'],
  ['Bebidas', '#0369a1'],
  ['Mercearia', '#a16207'],
  ['Hortifrúti', '#15803d'],
  ['Frios', '#0e7490'],
  ['Limpeza', '#4338ca'],
  ['Higiene', '#9d174d'],
  ['Bazar', '#57534e'],
  ['Assistência', '#1d4ed8'],
]

/** A product as its form would be filled in. What another one is made of, or comes back in, is called by its name. */
export type Goods = {
  /**
   * Serves as the product's key, so it must be unique and spelled the same wherever it is
   * mentioned. productNamed goes by the beginning of a name and takes the lowest id, so a new
   * product that begins like an older one can change what a short beginning finds.
   */
  name: string
  /**
   * Must be one of the names in categories. The type is a plain string, so the compiler doesn't
   * notice a misspelled one.
   */
  category: string
  /**
   * The ordinary price. Special ones go into more: a can of Guaraná costs 4.49, and its pack of 12
   * costs 47.9 instead of 12 × 4.49 = 53.88.
   */
  price: number
  /**
   * Required, so goods without a purchase price say 0: the two services, and Misto Quente, which
   * is made of other goods.
   */
  cost: number
  /**
   * Left out for services, for goods with variants, whose stock is counted per variant, and for
   * Misto Quente, which is made of its parts. That differs from 0, which Carvão Brasilume has
   * because it is sold out, so test for undefined and not for a falsy value.
   */
  stock?: number
  /**
   * Not every product has one; the empty containers and the services, for example, go without.
   * keepPictures accepts only real drawings and answers by position, so leave out the missing ones
   * first and remember which product each path belongs to.
   */
  picture?: Drawing
  /** Its parts by weight, in grams. */
  madeOf?: Record<string, number>
  /**
   * The full name of another product in the list: the beer names Vasilhame 600 ml, the water jar
   * names Galão vazio 20 L. Both stand later in the list than the product that names them, so a
   * single pass in list order can't yet turn the name into an id. The parts in madeOf do stand
   * earlier.
   */
  container?: string
  /**
   * Further fields of the product under the program's own names, such as product_type or
   * promotion_price. The values are unknown to the compiler, so a wrong key or type passes
   * unnoticed. Switches are written as 1, variants is a list of objects, and the scale label's
   * profile is already a JSON string.
   */
  more?: Record<string, unknown>
}

/**
 * Builds variants from their names, with 24 in stock unless told otherwise. What field returns is
 * spread last and so replaces both name and stock: for Preta with stock 4 the result is { name:
 * 'Preta', stock: 4 }. The shirt replaces the name as well, turning P into Azul P, and two colors
 * with three sizes make six variants.
 */
const each = (names: string[], field: (name: string) => object = () => ({})) =>
  names.map(name => ({ name, stock: 24, ...field(name) }))

/** How the labels on its packages are read is left to the program. */
const weighed = (scaleCode: string) => ({ product_type: 'weight', scale_code: scaleCode })

/** The one sample that somebody has compared: the shop's scale prints weights. */
const sampleLabel = {
  scale_label_value_type: 'weight',
  scale_label_profile: JSON.stringify({
    ...{ symbology: 'EAN13', length: 13, prefix: '2', prefixLength: 1, productDigits: 5, valueDigits: 6 },
    ...{ valueDecimals: 3, valueType: 'weight', checkDigit: true, sample: '2001120003504' },
    ...{ learnedVersion: 3, pluKnown: true },
  }),
}

/** A neighbourhood shop with goods of every kind that a till must know. The brands are invented. */
export const goods: Goods[] = [
  {
    name: 'Pão Francês',
    category: 'Padaria',
    price: 18.9,
    cost: 8.2,
    stock: 60,
    picture: ['loaf', '#d9913f', '', '#f3d6a0'],
    more: { ...weighed('112'), ...sampleLabel },
  },
  {
    name: 'Pão de Queijo',
    category: 'Padaria',
    price: 39.9,
    cost: 19,
    stock: 12,
    picture: ['fruit', '#e9b44c', '', '#f7d88c'],
    more: weighed('113'),
  },
  {
    name: 'Bolo de Fubá',
    category: 'Padaria',
    price: 16.5,
    cost: 7,
    stock: 8,
    picture: ['tub', '#e3a02b', 'BOLO', '#f8dc9a'],
  },
  {
    name: 'Pão de Forma Trigueira 500 g',
    category: 'Padaria',
    price: 9.49,
    cost: 5.6,
    stock: 30,
    picture: ['bag', '#b45309', 'FORMA', '#78350f'],
  },

  {
    name: 'Água Mineral Rio Manso 500 ml',
    category: 'Bebidas',
    price: 2.5,
    cost: 0.9,
    stock: 240,
    picture: ['bottle', '#9bd3ee', 'MANSO', '#0369a1'],
    more: { quantity_price_value: 1.99, quantity_price_min: 12 },
  },
  {
    name: 'Refrigerante Zumbá Cola 2 L',
    category: 'Bebidas',
    price: 9.99,
    cost: 5.8,
    stock: 72,
    picture: ['bottle', '#4a2417', 'ZUMBÁ', '#b91c1c'],
  },
  {
    name: 'Guaraná Zumbá Lata 350 ml',
    category: 'Bebidas',
    price: 4.49,
    cost: 2.4,
    stock: 288,
    picture: ['can', '#15803d', 'ZUMBÁ', '#facc15'],
    more: {
      fraction_sale_enabled: 1,
      package_quantity: 12,
      package_unit: 'UN',
      sale_package_unit: 'FD',
      sale_package_price: 47.9,
    },
  },
  {
    name: 'Suco de Uva Pomarinho 1 L',
    category: 'Bebidas',
    price: 14.9,
    cost: 8.5,
    stock: 36,
    picture: ['carton', '#6b21a8', 'UVA', '#a855f7'],
  },
  {
    name: 'Cerveja Colibri Puro Malte 600 ml',
    category: 'Bebidas',
    price: 11.9,
    cost: 6.9,
    stock: 120,
    picture: ['bottle', '#7c4a14', 'COLIBRI', '#166534'],
    container: 'Vasilhame 600 ml',
    more: { pos_surcharge_enabled: 1, pos_surcharge_percent: 10 },
  },
  {
    name: 'Água Rio Manso Galão 20 L',
    category: 'Bebidas',
    price: 15,
    cost: 7,
    stock: 20,
    picture: ['jar', '#8ecbe8', '20 L', '#0369a1'],
    container: 'Galão vazio 20 L',
  },
  { name: 'Vasilhame 600 ml', category: 'Bebidas', price: 1.5, cost: 1, stock: 48 },
  { name: 'Galão vazio 20 L', category: 'Bebidas', price: 25, cost: 18, stock: 10 },
  { name: 'Gelo em Cubos 5 kg', category: 'Bebidas', price: 14, cost: 6, stock: 15 },

  {
    name: 'Arroz Campo Sereno 5 kg',
    category: 'Mercearia',
    price: 29.9,
    cost: 22.5,
    stock: 45,
    picture: ['bag', '#f1f0e8', 'ARROZ', '#15803d'],
  },
  {
    name: 'Feijão Carioca Dona Quitéria 1 kg',
    category: 'Mercearia',
    price: 8.49,
    cost: 5.7,
    stock: 60,
    picture: ['bag', '#c0392b', 'FEIJÃO', '#7f1d1d'],
  },
  {
    name: 'Açúcar Cristalina 1 kg',
    category: 'Mercearia',
    price: 5.29,
    cost: 3.8,
    stock: 80,
    picture: ['bag', '#dbe7f3', 'AÇÚCAR', '#1d4ed8'],
  },
  {
    name: 'Café Sabiá da Serra 500 g',
    category: 'Mercearia',
    price: 24.9,
    cost: 17.3,
    stock: 40,
    picture: ['box', '#991b1b', 'CAFÉ', '#451a03'],
  },
  {
    name: 'Óleo de Soja Girolando 900 ml',
    category: 'Mercearia',
    price: 7.99,
    cost: 6.1,
    stock: 55,
    picture: ['bottle', '#f2c230', 'ÓLEO', '#b45309'],
  },
  {
    name: 'Macarrão Espaguete Nonna Bia 500 g',
    category: 'Mercearia',
    price: 4.79,
    cost: 2.9,
    stock: 70,
    picture: ['box', '#1d4ed8', 'MASSA', '#fbbf24'],
  },
  {
    name: 'Molho de Tomate Nonna Bia 340 g',
    category: 'Mercearia',
    price: 3.49,
    cost: 1.9,
    stock: 65,
    picture: ['jar', '#c81e1e', 'MOLHO', '#166534'],
  },
  {
    name: 'Biscoito Recheado Pirulim 130 g',
    category: 'Mercearia',
    price: 3.29,
    cost: 1.7,
    picture: ['box', '#7c2d12', 'PIRULIM', '#f59e0b'],
    more: { variants: each(['Chocolate', 'Morango', 'Baunilha']) },
  },
  {
    name: 'Ovos Vermelhos Sítio Velho 12 un',
    category: 'Mercearia',
    price: 13.9,
    cost: 9.2,
    stock: 25,
    picture: ['eggs', '#c98a5a', '', '#b8bec5'],
  },

  {
    name: 'Banana Prata',
    category: 'Hortifrúti',
    price: 6.99,
    cost: 3.5,
    stock: 40,
    picture: ['bunch', '#f4ce3b', '', '#6b4f1d'],
    more: weighed('121'),
  },
  {
    name: 'Tomate Italiano',
    category: 'Hortifrúti',
    price: 9.98,
    cost: 5.2,
    stock: 30,
    picture: ['fruit', '#dc2626', '', '#15803d'],
    more: weighed('125'),
  },
  {
    name: 'Laranja Pera',
    category: 'Hortifrúti',
    price: 4.99,
    cost: 2.4,
    stock: 50,
    picture: ['fruit', '#f59e0b', '', '#15803d'],
    more: weighed('126'),
  },
  {
    name: 'Alface Crespa',
    category: 'Hortifrúti',
    price: 3.99,
    cost: 1.8,
    stock: 18,
    picture: ['leaves', '#4ca64c', '', '#7cc46b'],
  },

  {
    name: 'Queijo Muçarela Fatiado',
    category: 'Frios',
    price: 54.9,
    cost: 36,
    stock: 9,
    picture: ['slices', '#f6d365', '', '#fbe7a1'],
    more: weighed('131'),
  },
  {
    name: 'Presunto Cozido Fatiado',
    category: 'Frios',
    price: 34.9,
    cost: 21,
    stock: 7,
    picture: ['slices', '#f3a6b0', '', '#f9c9cf'],
    more: weighed('132'),
  },
  {
    name: 'Misto Quente',
    category: 'Frios',
    price: 12,
    cost: 0,
    madeOf: { 'Pão Francês': 50, 'Queijo Muçarela Fatiado': 40, 'Presunto Cozido Fatiado': 40 },
    picture: ['slices', '#d9913f', '', '#f6d365'],
  },
  {
    name: 'Leite Integral Boa Cria 1 L',
    category: 'Frios',
    price: 5.49,
    cost: 3.9,
    stock: 144,
    picture: ['carton', '#1d4ed8', 'LEITE', '#60a5fa'],
    more: { quantity_price_value: 4.99, quantity_price_min: 12 },
  },
  {
    name: 'Iogurte Boa Cria Morango 170 g',
    category: 'Frios',
    price: 4.29,
    cost: 2.2,
    stock: 30,
    picture: ['tub', '#ec4899', 'IOGURTE', '#fbcfe8'],
    more: { promotion_enabled: 1, promotion_price: 3.49 },
  },

  {
    name: 'Detergente Alvoré 500 ml',
    category: 'Limpeza',
    price: 2.79,
    cost: 1.6,
    picture: ['bottle', '#f5e663', 'ALVORÉ', '#1d4ed8'],
    more: { variants: each(['Neutro', 'Maçã', 'Coco']) },
  },
  {
    name: 'Sabão em Pó Alvoré 1 kg',
    category: 'Limpeza',
    price: 14.9,
    cost: 9.8,
    stock: 28,
    picture: ['box', '#0284c7', 'ALVORÉ', '#f97316'],
  },
  {
    name: 'Papel Higiênico Nuvelar 12 rolos',
    category: 'Higiene',
    price: 19.9,
    cost: 12.4,
    stock: 32,
    picture: ['rolls', '#7dd3fc', 'NUVELAR', '#0369a1'],
  },
  {
    name: 'Sabonete Jasmela 85 g',
    category: 'Higiene',
    price: 2.99,
    cost: 1.5,
    stock: 90,
    picture: ['box', '#db2777', 'JASMELA', '#fbcfe8'],
  },
  {
    name: 'Creme Dental Fresquim 90 g',
    category: 'Higiene',
    price: 4.99,
    cost: 2.6,
    stock: 50,
    picture: ['box', '#0d9488', 'FRESQUIM', '#fff'],
  },

  {
    name: 'Corda de Varal',
    category: 'Bazar',
    price: 1.8,
    cost: 0.7,
    stock: 200,
    picture: ['coil', '#0ea5e9', '', '#bae6fd'],
    more: { product_type: 'meter' },
  },
  {
    name: 'Camiseta Básica Varanda',
    category: 'Bazar',
    price: 39.9,
    cost: 18,
    picture: ['shirt', '#1e3a8a', '', '#3b5bbf'],
    more: {
      variants: ['Azul', 'Branca'].flatMap(color =>
        each(['P', 'M', 'G'], size => ({ name: `${color} ${size}`, stock: 5, attributes: { size, color } })),
      ),
    },
  },
  {
    name: 'Carvão Brasilume 3 kg',
    category: 'Bazar',
    price: 22.9,
    cost: 13,
    stock: 0,
    picture: ['bag', '#292524', 'CARVÃO', '#dc2626'],
  },
  { name: 'Entrega no Bairro', category: 'Bazar', price: 6, cost: 0, more: { product_type: 'service' } },

  { name: 'Bateria Lumiara 4000 mAh', category: 'Assistência', price: 89.9, cost: 42, stock: 12 },
  { name: 'Tela Lumiara A5', category: 'Assistência', price: 219, cost: 128, stock: 6 },
  { name: 'Conector de Carga USB-C', category: 'Assistência', price: 35, cost: 9, stock: 20 },
  {
    name: 'Tampa Traseira Lumiara A5',
    category: 'Assistência',
    price: 49.9,
    cost: 18,
    more: { variants: each(['Preta', 'Azul', 'Branca'], () => ({ stock: 4 })) },
  },
  {
    name: 'Formatação de Computador',
    category: 'Assistência',
    price: 120,
    cost: 0,
    more: { product_type: 'service' },
  },
]

/**
 * The order counts: notes.ts takes the entry at its running number modulo 10, and a customer with
 * a document gets it printed on the note. Number 0 has none, so that sale names no customer;
 * numbers 1 and 2 have one, with 11 digits for a person and 14 for a firm. Inserting or moving an
 * entry changes which notes carry a document. customerNamed compares whole names, so keep the
 * spelling, too.
 */
export const customers = [
  { name: 'Antônio Ferreira', phone: '11990001122', city: 'São Paulo', state: 'SP' },
  { name: 'Beatriz Nogueira', phone: '11990003344', document: '52998224725', email: 'beatriz@example.com' },
  { name: 'Escola Pequeno Mundo', phone: '1130005566', document: '11444777000161', address: 'Rua das Acácias, 45' },
  { name: 'Cláudia Ramos', phone: '11990007788', reference: 'Portão verde, ao lado da farmácia' },
  { name: 'Sebastião Moura', phone: '11990009911', document: '24681357928', credit_limit: 600 },
  { name: 'Lanchonete do Zeca', phone: '1130002233', address: 'Rua das Acácias, 102', credit_limit: 2000 },
  { name: 'Dona Iracema Prado', phone: '11990004455', reference: 'Casa amarela da esquina' },
  { name: 'Vanessa Teles', phone: '11990006677', document: '31415926590', email: 'vanessa@example.com' },
  { name: 'Pedro Henrique Dias', phone: '11990008899' },
  { name: 'Oficina Dois Irmãos', phone: '1130007788', address: 'Avenida do Contorno, 900' },
]

/**
 * Two cashiers and a manager, so that both roles can be tried. The PIN is text and not a number,
 * which would lose a leading zero.
 */
export const people = [
  { name: 'Juliana Alves', username: 'juliana', role: 'cashier', pin: '1590' },
  { name: 'Tiago Nunes', username: 'tiago', role: 'cashier', pin: '4680' },
  { name: 'Marcos Lima', username: 'marcos', role: 'manager', pin: '3570' },
]
