import { idOf, textOf } from '../../../common/fields'

export type NamedLine = { itemNumber?: number | null; sourceIndex?: number | null; description?: string | null }

/** How a message names a line: "Item 3 — Cerveja lata". */
export const lineName = ({ itemNumber, sourceIndex, description }: NamedLine): string =>
  `Item ${idOf(itemNumber) || idOf(sourceIndex) + 1} — ${textOf(description) || 'Produto da nota'}`

export const nothingStored = 'Nenhuma entrada foi gravada.'
