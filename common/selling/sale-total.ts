import { type Fields, numberOf } from '../fields'

/** What a sale comes to. One that only carries a debt along has no total of its own, or reports would count it. */
export const totalOfSale = ({ status, total }: Fields, totalDue: unknown): number =>
  numberOf(status === 'imported_debt' ? totalDue : total)
