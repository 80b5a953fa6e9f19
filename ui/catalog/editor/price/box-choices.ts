/** What a package holds is measured in one of these. */
export const contentUnits = [
  ['UN', 'Unidade'],
  ['ML', 'Mililitro (ml)'],
  ['L', 'Litro (L)'],
  ['G', 'Grama (g)'],
  ['KG', 'Quilo (kg)'],
] as const

/** What a closed package is called on the receipt. */
export const packageNames = [
  ['CX', 'Caixa (CX)'],
  ['PCT', 'Pacote (PCT)'],
  ['FD', 'Fardo (FD)'],
  ['KIT', 'Kit'],
  ['SC', 'Saco (SC)'],
  ['UN', 'Embalagem (UN)'],
] as const
