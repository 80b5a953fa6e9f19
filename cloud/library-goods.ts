/*
 * Fills the shared product library with a fixed list of goods. The photos come as base64 from a
 * JSON file keyed by barcode; each one found is stored among the state's files under its hash, and
 * the product refers to it by that hash.
 */
import { createHash } from 'node:crypto'
import photos from './library-photos.json'
import type { LibraryProduct, State } from './state'

/**
 * All six arguments are strings, so the compiler won't notice two that are swapped. Photos are
 * left out of the type because their hashes are known only once the library is filled.
 */
const product = (
  barcode: string,
  name: string,
  brand: string,
  category: string,
  quantity: string,
  ncm: string,
): Omit<LibraryProduct, 'photos'> => ({ barcode, name, brand, category, quantity, ncm })

/** Goods that the example shop does not sell yet, for whoever tries what happens when new ones arrive. */
const goods = [
  product('7890000990011', 'Refrigerante Zumbá Laranja 2 L', 'Zumbá', 'Bebidas', '2 L', '22021000'),
  product('7890000990028', 'Água de Coco Coquelim 1 L', 'Coquelim', 'Bebidas', '1 L', '20098990'),
  product('7890000990035', 'Energético Trovão Lata 473 ml', 'Trovão', 'Bebidas', '473 ml', '22029900'),
  product('7890000990042', 'Leite Condensado Boa Cria 395 g', 'Boa Cria', 'Doces e Sobremesas', '395 g', '04029900'),
  product('7890000990059', 'Farinha de Trigo Moinho Velho 1 kg', 'Moinho Velho', 'Mercearia', '1 kg', '11010010'),
  product('7890000990066', 'Achocolatado em Pó Pirulim 400 g', 'Pirulim', 'Mercearia', '400 g', '18069000'),
  product('7890000990073', 'Margarina com Sal Girolando 500 g', 'Girolando', 'Frios', '500 g', '15171000'),
  product('7890000990080', 'Amaciante Alvoré Lavanda 2 L', 'Alvoré', 'Limpeza', '2 L', '38099190'),
  product('7890000990097', 'Xampu Jasmela Neutro 350 ml', 'Jasmela', 'Higiene', '350 ml', '33051000'),
  product('7890000990103', 'Papel-Toalha Nuvelar 2 rolos', 'Nuvelar', 'Limpeza', '2 rolos', '48182000'),
  product('7890000990110', 'Fósforos Faísca 10 caixas', 'Faísca', 'Bazar', '10 caixas', '36050000'),
  product('7890000990127', 'Vela Aromática Lumiá 150 g', 'Lumiá', '', '150 g', '34060000'),
]

const photoOf = new Map(Object.entries(photos))

/** Gives the shared product base something to know. */
export function fillLibrary({ library, files }: State): void {
  // Products are appended without a look at what is there, so a second call on the same state
  // would list them twice.
  for (const known of goods) {
    const base64 = photoOf.get(known.barcode)
    // The hash is taken over the decoded image and not over its base64 text. A barcode without a
    // photo gives no hash, and its product gets an empty list.
    const sha256 = base64 && createHash('sha256').update(Buffer.from(base64, 'base64')).digest('hex')
    if (sha256) files.set(sha256, { type: 'image/webp', base64 })
    library.push({ ...known, photos: sha256 ? [sha256] : [] })
  }
}
