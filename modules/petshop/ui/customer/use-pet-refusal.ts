import { isAdministrator } from '../../../../ui/shell/layout/access'
import { useShell } from '../../../../ui/shell/layout/shell'

/** Why this person, at this computer, reads about the animals and changes nothing; empty for who may. */
export function usePetRefusal(): string {
  const { operator, managedTerminal } = useShell('operator', 'managedTerminal')
  if (managedTerminal) return 'Os animais são cadastrados e editados no computador Host.'
  return isAdministrator(operator) ? '' : 'Somente o proprietário ou um administrador pode cadastrar e editar animais.'
}
