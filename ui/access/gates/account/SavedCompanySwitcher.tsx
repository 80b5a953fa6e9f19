import { LoaderCircle, Store } from 'lucide-react'
import { useState } from 'react'
import { errorMessage } from '../../../shell/error-message'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { openSavedCompany, useSavedCompanies } from './saved-companies'

/** The other companies of this computer, one press away. Nothing when there are none. */
export function SavedCompanySwitcher() {
  const { accounts } = useSavedCompanies()
  const [pending, setPending] = useState('')
  const [error, setError] = useState('')
  const others = accounts.filter(({ active }) => !active)
  if (others.length === 0) return null

  async function change(tenantId: string) {
    if (pending) return
    setPending(tenantId)
    setError('')
    try {
      await openSavedCompany(tenantId)
    } catch (failure) {
      setError(errorMessage(failure, 'Não foi possível trocar de empresa.'))
      setPending('')
    }
  }

  return (
    <nav className="tabs" aria-label="Trocar de empresa">
      {others.map(({ tenantId, tenantName }) => (
        <button
          key={tenantId}
          type="button"
          disabled={!!pending}
          aria-busy={pending === tenantId}
          title={`Trocar para ${tenantName}. O PIN desta empresa será solicitado.`}
          onClick={() => change(tenantId)}
        >
          <Icon of={pending === tenantId ? LoaderCircle : Store} />
          {pending === tenantId ? 'Abrindo…' : tenantName}
        </button>
      ))}
      {error && (
        <small className="error" role="alert">
          {error}
        </small>
      )}
    </nav>
  )
}
