import { refreshLinkedCombos } from '../catalog/combos'
import type { Follower } from '../frame/followers'
import { followCountedShelves } from '../stock/away/counted'

/** What is computed anew around every request. A follower costs next to nothing while nothing changed. */
export const programFollowers: Follower[] = [
  { name: 'Contagem do estoque', run: followCountedShelves },
  { name: 'Atualização de combos adiada', run: () => refreshLinkedCombos() },
]
