import { ServerCog } from 'lucide-react'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Notice } from '../../shell/kit/notices/Notice'

/** Nobody may guess which computer holds the company's PINs, so the administration names it. */
export function HostAssignmentNotice({
  companyName,
  message,
  onAccountLogout,
}: {
  companyName: string
  message: string
  onAccountLogout(): void
}) {
  return (
    <main className="empty whole-page">
      <Icon of={ServerCog} />
      <b>Defina o Host desta empresa</b>
      <p>
        A conta <strong>{companyName || 'selecionada'}</strong> está isolada, mas ainda não possui um computador Host.
        Para proteger os PINs, este Windows não copiará nem aceitará o PIN de outra empresa.
      </p>
      <p className="quiet">Escolha este computador como Host no Admin Cloud e entre novamente.</p>
      <Notice type="error">{message}</Notice>
      <Button look="primary" autoFocus onClick={onAccountLogout}>
        Sair desta conta
      </Button>
    </main>
  )
}
