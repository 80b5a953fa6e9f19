import { isLoggedOwnerAdmin } from '../../../common/people/roles'
import { useShell } from './shell'

/** Why the company's master data cannot be changed by this person or at this computer; empty where it can. */
export function useOwnerOnHost(): string {
  const { operator, managedTerminal } = useShell('operator', 'managedTerminal')
  if (managedTerminal) return 'Somente no computador Host'
  return isLoggedOwnerAdmin(operator) ? '' : 'Somente o proprietário ou um administrador'
}

/** The same as a whole sentence: "Entrada de notas: somente no computador Host." */
export const lockedSentence = (what: string, why: string): string =>
  why && `${what}: ${why[0]!.toLowerCase()}${why.slice(1)}.`
