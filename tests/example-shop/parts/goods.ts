/*
 * Stocks an auto parts shop from tables: each kind of part is made once for every model of its
 * vehicle type, named after the model and dearer the later the model stands in the list. store
 * saves a product and answers with the id and price that links and kits need, so parts are always
 * stored before what joins them. One running number shared by the whole module decides codes,
 * shelves and stock, so adding or moving a table row changes the data of all that follow.
 */
import { saveCategory } from '../../../main/catalog/categories'
import { saveProduct } from '../../../main/catalog/product/save'
import { partFitments, partLocations, partRelations } from '../../../main/database/schema/autoparts'
import { insertRow } from '../../../main/database/write-row'
import { now } from '../../../main/frame/clock'
import { state } from '../../../main/frame/state'
import type { RelationType } from '../../../modules/autoparts/common/relation'
import type { VehicleType } from '../../../modules/autoparts/common/vehicle'
import type { Compatibility } from '../../../modules/autoparts/main/records'
import { ean13 } from '../record'
import type { KnownModel } from './vehicles'

/**
 * The colors to save and, through the keys, the category names that a Kind may use.
 */
const categories = {
  Freios: '#b91c1c',
  Filtros: '#0369a1',
  Motor: '#c2410c',
  Suspensão: '#4d7c0f',
  Elétrica: '#a16207',
  Transmissão: '#6d28d9',
  Serviços: '#475569',
} as const
type Category = keyof typeof categories

/**
 * The code is only a beginning, to which store adds two digits: OL-530 becomes OL-53001 for part
 * number 1. Where the position is left out, the fitment gets an empty one.
 */
type Kind = [name: string, category: Category, brand: string, code: string, price: number, position?: string]

// biome-ignore format: tables are read line by line.
const kinds: Record<VehicleType, Kind[]> = {
  car: [
    ['Pastilha de freio dianteira', 'Freios', 'Firmo', 'FP-20', 89.9, 'Dianteira'],
    ['Pastilha de freio econômica', 'Freios', 'Lumar', 'LP-40', 64.5, 'Dianteira'],
    ['Disco de freio dianteiro', 'Freios', 'Firmo', 'FD-11', 129.9, 'Dianteira'],
    ['Lona de freio', 'Freios', 'Firmo', 'FL-31', 72, 'Traseira'],
    ['Cilindro de roda', 'Freios', 'Lumar', 'LC-08', 48.9, 'Traseira'],
    ['Filtro de óleo', 'Filtros', 'Cristalino', 'FO-12', 24.9],
    ['Filtro de ar do motor', 'Filtros', 'Cristalino', 'FA-77', 32],
    ['Filtro de combustível', 'Filtros', 'Cristalino', 'FC-05', 19.9],
    ['Filtro de cabine', 'Filtros', 'Cristalino', 'FK-41', 36.5],
    ['Vela de ignição, jogo com 4', 'Motor', 'Centelha', 'C4-R', 76],
    ['Correia dentada', 'Motor', 'Tirante', 'TD-11', 58.9],
    ['Tensor da correia', 'Motor', 'Tirante', 'TT-52', 94],
    ['Correia do alternador', 'Motor', 'Tirante', 'TA-05', 41],
    ['Bomba d’água', 'Motor', 'Nascente', 'BA-31', 94.5],
    ['Válvula termostática', 'Motor', 'Nascente', 'VT-60', 67],
    ['Junta do cabeçote', 'Motor', 'Vedax', 'JC-17', 118],
    ['Amortecedor dianteiro', 'Suspensão', 'Balanço', 'AD-60', 219, 'Dianteira'],
    ['Amortecedor traseiro', 'Suspensão', 'Balanço', 'AT-61', 189, 'Traseira'],
    ['Pivô de suspensão', 'Suspensão', 'Balanço', 'PS-14', 54.9, 'Dianteira'],
    ['Terminal de direção', 'Suspensão', 'Balanço', 'TE-22', 49.9, 'Dianteira'],
    ['Bucha da bandeja', 'Suspensão', 'Balanço', 'BB-90', 28.5, 'Dianteira'],
    ['Embreagem completa', 'Transmissão', 'Tirante', 'KE-19', 389],
    ['Bobina de ignição', 'Elétrica', 'Centelha', 'BI-33', 168],
    ['Farol direito', 'Elétrica', 'Vagalume', 'VF-71', 274, 'Dianteira direita'],
    ['Sensor de oxigênio', 'Elétrica', 'Centelha', 'SO-44', 212],
  ],
  motorcycle: [
    ['Pastilha de freio', 'Freios', 'Firmo', 'MP-20', 38.9, 'Dianteira'],
    ['Lona de freio', 'Freios', 'Lumar', 'ML-31', 29.9, 'Traseira'],
    ['Filtro de ar', 'Filtros', 'Cristalino', 'MA-77', 22],
    ['Filtro de óleo', 'Filtros', 'Cristalino', 'MO-12', 16.9],
    ['Vela de ignição', 'Motor', 'Centelha', 'M1-R', 21],
    ['Relação: corrente, coroa e pinhão', 'Transmissão', 'Tirante', 'MR-09', 139],
    ['Cabo de embreagem', 'Transmissão', 'Tirante', 'MC-15', 24.5],
    ['Cabo do acelerador', 'Motor', 'Tirante', 'MC-18', 26],
    ['Pneu traseiro', 'Suspensão', 'Rodagem', 'PT-90', 229, 'Traseira'],
    ['Amortecedor traseiro', 'Suspensão', 'Balanço', 'MT-61', 164, 'Traseira'],
    ['Bateria', 'Elétrica', 'Trovão', 'MB-05', 149],
    ['Retrovisor, par', 'Elétrica', 'Vagalume', 'MV-28', 45],
    ['Manete de freio', 'Freios', 'Lumar', 'MM-02', 18.9, 'Direita'],
    ['Lâmpada do farol', 'Elétrica', 'Vagalume', 'MF-35', 14.9],
  ],
  truck: [
    ['Lona de freio pesada', 'Freios', 'Firmo', 'CL-31', 189, 'Traseira'],
    ['Catraca de freio', 'Freios', 'Firmo', 'CC-08', 245, 'Traseira'],
    ['Filtro de óleo diesel', 'Filtros', 'Cristalino', 'CO-12', 69.9],
    ['Filtro separador de água', 'Filtros', 'Cristalino', 'CS-05', 98],
    ['Filtro de ar primário', 'Filtros', 'Cristalino', 'CA-77', 134],
    ['Bomba d’água', 'Motor', 'Nascente', 'CB-31', 489],
    ['Amortecedor da cabine', 'Suspensão', 'Balanço', 'CD-60', 312],
    ['Lanterna traseira', 'Elétrica', 'Vagalume', 'CV-71', 118, 'Traseira'],
  ],
}

/** Fits whatever comes: nobody linked it to a vehicle. */
const others: Kind[] = [
  ['Óleo 5W30 sintético 1 L', 'Motor', 'Rubi', 'OL-530', 38.5],
  ['Óleo 20W50 mineral 1 L', 'Motor', 'Rubi', 'OL-2050', 26.9],
  ['Óleo para moto 10W30 1 L', 'Motor', 'Rubi', 'OM-1030', 34],
  ['Óleo diesel pesado 15W40 20 L', 'Motor', 'Rubi', 'OD-1540', 469],
  ['Fluido de freio DOT 4', 'Freios', 'Firmo', 'FF-500', 24.9],
  ['Aditivo de radiador 1 L', 'Motor', 'Nascente', 'AR-100', 29.9],
  ['Bateria 60 Ah', 'Elétrica', 'Trovão', 'TR-60D', 429],
  ['Palheta do limpador 22"', 'Elétrica', 'Chuvisco', 'PL-22', 27.9],
  ['Abraçadeira de aço', 'Motor', 'Vedax', 'AB-12', 3.5],
]

/**
 * Names with prices. These don't pass through store, so they use up no number and get no shelf or
 * part number.
 */
const services = [
  ['Troca de óleo e filtro', 60],
  ['Troca de pastilhas de freio', 70],
  ['Alinhamento e balanceamento', 120],
  ['Diagnóstico eletrônico', 90],
] as const

/** What a customer's car gets at its service, with how much of each. */
const kits: [name: string, type: VehicleType, parts: Record<string, number>][] = [
  [
    'Kit revisão',
    'car',
    {
      'Filtro de óleo': 1,
      'Filtro de ar do motor': 1,
      'Vela de ignição, jogo com 4': 1,
      'Óleo 5W30 sintético 1 L': 4,
    },
  ],
  ['Kit freio dianteiro', 'car', { 'Pastilha de freio dianteira': 1, 'Disco de freio dianteiro': 2 }],
  ['Kit revisão', 'motorcycle', { 'Filtro de óleo': 1, 'Vela de ignição': 1, 'Óleo para moto 10W30 1 L': 1 }],
]

/** What is also said of some fitments: a part that must be looked at, and one that looks right and isn't. */
const doubts: Record<string, [Compatibility, restrictions: string]> = {
  'Pastilha de freio econômica Pardal': ['check', 'Só sem ABS'],
  'Correia dentada Pardal': ['check', 'Até o chassi 45.300'],
  'Disco de freio dianteiro Brisa': ['check', 'Conferir o diâmetro: 238 ou 256 mm'],
  'Lona de freio Pardal': ['incompatible', 'O tambor do Pardal mudou em 2010'],
}

/** Sold with it, or in its place. */
const goesWith: [kind: string, other: string, RelationType][] = [
  ['Pastilha de freio dianteira', 'Disco de freio dianteiro', 'complement'],
  ['Pastilha de freio dianteira', 'Pastilha de freio econômica', 'similar'],
  ['Correia dentada', 'Tensor da correia', 'complement'],
  ['Correia dentada', 'Bomba d’água', 'complement'],
  ['Amortecedor dianteiro', 'Pivô de suspensão', 'complement'],
]

/**
 * What later steps need of a saved product: the id for links, the price for adding up a kit.
 */
export type Part = { id: number; name: string; price: number }

/**
 * Never set back, not even between calls, so each part stored gets a number of its own, beginning
 * with 1.
 */
let made = 0

/**
 * Saves one part, with its details worked out from its number. The name inside the kind is
 * skipped, because the caller passes the full one. What is in more comes last in the row and wins,
 * which is how a kit gets a stock of 0.
 */
function store(name: string, [, category, brand, code, price]: Kind, more: object = {}): Part {
  const number = ++made
  // Number 3 gives D4-04. splitOverTwoPlaces cuts this at the hyphen, so the form must stay.
  const shelf = `${'ABCDE'[number % 5]}${1 + (number % 4)}-${String(1 + (number % 12)).padStart(2, '0')}`
  // The cost is 58 % of the price in whole cents: 89.9 gives 5214.2, rounded to 5214, so 52.14.
  // Stock is -1 for number 29, 1 for number 17 and 7 for number 3; the ordinary range is 4 to 12.
  // The barcode is built from 12 digits, seven fixed ones and the number padded to five.
  const row = {
    name,
    category,
    brand,
    price,
    cost: Math.round(price * 58) / 100,
    // Some have run out, and of a few more were sold than there were.
    stock: number % 29 === 0 ? -1 : number % 17 === 0 ? 1 : 4 + (number % 9),
    min_stock: 2,
    location: shelf,
    barcode: ean13(`7891000${String(number).padStart(5, '0')}`),
    part_number: `${code}${String(number % 100).padStart(2, '0')}`,
    oem_code: `${7000 + number * 13}-${String(number * 37).padStart(5, '0')}`,
    warranty_months: 3,
    ...more,
  }
  const { id } = saveProduct({ data: row })
  // Every third part lies in two places. It takes the stock from the row, after more has been
  // applied, so a kit is split into 0 and 0.
  if (number % 3 === 0) splitOverTwoPlaces(id, shelf, row.stock)
  return { id, name, price: row.price }
}

function splitOverTwoPlaces(product_id: number, place: string, stock: number): void {
  const stamp = now()
  const there = { product_id, created_at: stamp, updated_at: stamp, min_stock: 1 }
  // D4-04 becomes shelf D4 and bin 04, and the shelf's first letter is the aisle.
  const [shelf = '', bin_location = ''] = place.split('-')
  // Both places together must hold the product's stock: 7 becomes 4 in front and 3 behind. The
  // lower limit of 0 keeps a stock of -1 in front; rounding its half down would put -1 behind.
  const behind = Math.max(0, Math.floor(stock / 2))
  insertRow(state.db, partLocations, { ...there, aisle: shelf[0]!, shelf, bin_location, stock: stock - behind })
  insertRow(state.db, partLocations, { ...there, warehouse: 'Depósito dos fundos', shelf: 'F1', stock: behind })
}

/**
 * The relation runs one way, from the first product to the second. Only kits pass a quantity;
 * elsewhere it stays 1.
 */
const relate = (product_id: number, related_product_id: number, relation_type: RelationType, quantity = 1) => {
  const stamp = now()
  const row = { product_id, related_product_id, relation_type, quantity, created_at: stamp, updated_at: stamp }
  insertRow(state.db, partRelations, row)
}

/**
 * The vehicle is either a whole model or a single year of one, as the caller chooses by the id it
 * passes.
 */
function link(
  product_id: number,
  vehicle_id: number,
  position: string,
  [status, restrictions]: (typeof doubts)[string],
) {
  const stamp = now()
  insertRow(state.db, partFitments, {
    product_id,
    vehicle_id,
    position,
    compatibility_status: status,
    restrictions,
    created_at: stamp,
    updated_at: stamp,
  })
}

/** Every kind of part for every model; a few serve the maker's next model, too, or only some years. */
export function fillPartShelves(models: readonly KnownModel[]): Map<KnownModel, Part[]> {
  // Saved first, so that every product below names a category that is already there.
  for (const [name, color] of Object.entries(categories)) saveCategory({ data: { name, color } })
  // Kept by name, so that kits can find the oils among them. On the first call these nine take
  // numbers 1 to 9.
  const common = new Map(others.map(kind => [kind[0], store(kind[0], kind)]))
  for (const [name, price] of services)
    saveProduct({ data: { name, price, category: 'Serviços', product_type: 'service', cost: 0, stock: 0 } })

  const fitting = new Map<KnownModel, Part[]>()
  for (const [at, model] of models.entries()) {
    // Keyed by the name without the model, since goesWith and the kits name parts that way.
    const parts = new Map<string, Part>()
    // Here number is the row's place in its table, not the running number in store, so the same
    // kinds get the special fitments below for every model of a type.
    for (const [number, kind] of kinds[model.type].entries()) {
      const [name, category, brand, code, price, position = ''] = kind
      // Each place in the list of models adds 2.5 % of the table's price, rounded to ten cents:
      // for the fifth model, 89.9 × 1.1 = 98.89 becomes 98.9.
      const dearer = Math.round(price * (1 + at / 40) * 10) / 10
      const part = store(`${name} ${model.model}`, [name, category, brand, code, dearer])
      parts.set(name, part)
      // Looked up by the full name with its model, so a doubt holds for that one model; whatever
      // isn't listed is confirmed.
      const doubt = doubts[part.name] ?? (['confirmed', ''] as [Compatibility, string])
      // Places 5, 11, 17 and 23 are linked year by year and only to the model's first six years:
      // from 2010 on, that is 2010 to 2015. Later years get no link.
      if (number % 6 === 5)
        for (const [year, id] of model.years) year < model.since + 6 && link(part.id, id, position, doubt)
      else link(part.id, model.id, position, doubt)
      const next = models[at + 1]
      // Relies on a maker's models standing next to each other in the list. A doubt isn't carried
      // over, so the part counts as confirmed for the next model. After the last model next is
      // undefined, and nothing is linked.
      if (number % 5 === 0 && next?.make === model.make) link(part.id, next.id, position, ['confirmed', ''])
    }
    // Both parts must be stored already, so this waits for the loop above. Pairs whose parts the
    // type doesn't have are skipped; motorcycles and trucks have none of them.
    for (const [kind, other, type] of goesWith)
      if (parts.has(kind) && parts.has(other)) relate(parts.get(kind)!.id, parts.get(other)!.id, type)
    for (const [name, type, of] of kits) if (type === model.type) putTogether(`${name} ${model.model}`, of)
    // Comes after the kits, because putTogether adds them to parts and the list is copied here.
    fitting.set(model, [...parts.values()])

    function putTogether(name: string, of: Record<string, number>): void {
      // The model's own part goes before the common one: Kit revisão takes this model's Filtro de
      // óleo, but the oil from common. Each name must be in one of the two, or the price becomes
      // NaN.
      const used = Object.entries(of).map(([part, quantity]) => ({
        ...(parts.get(part) ?? common.get(part)!),
        quantity,
      }))
      const sum = used.reduce((total, { price, quantity }) => total + price * quantity, 0)
      // Eight percent less than the parts cost singly, in whole units. At the table's prices Kit
      // revisão for a car adds up to 24.9 + 32 + 76 + 4 × 38.5 = 286.9, of which 92 % is 263.948,
      // so 264.
      const price = Math.round(sum * 0.92)
      // Stored before its relations and its fitment, which need the kit's id.
      const kit = store(name, [name, 'Motor', 'Rota Sul', 'KIT-', price], { stock: 0, min_stock: 0, oem_code: '' })
      for (const { id, quantity } of used) relate(kit.id, id, 'kit_component', quantity)
      link(kit.id, model.id, '', ['confirmed', ''])
      parts.set(name, kit)
    }
  }
  return fitting
}
