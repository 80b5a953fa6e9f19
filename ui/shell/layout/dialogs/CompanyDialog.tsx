/*
 * Lists the companies saved on this computer and lets the user open another or add one. Both ways
 * run through one function that locks the dialog, runs the step and shows what failed. The lock
 * holds either the id of the company being opened or a fixed word for adding, so the same value
 * disables all the buttons and tells which one shows progress.
 */
import { LoaderCircle, Plus } from 'lucide-react'
import { useState } from 'react'
import { SavedCompanyButton } from '../../../access/gates/account/SavedCompanyButton'
import { openSavedCompany, useSavedCompanies } from '../../../access/gates/account/saved-companies'
import { clearBrandingCache } from '../../appearance/branding'
import { rendererApi } from '../../client'
import { errorMessage } from '../../error-message'
import { Button } from '../../kit/buttons/Button'
import { Icon } from '../../kit/buttons/Icon'
import { Dialog } from '../../kit/dialogs/Dialog'
import { Head } from '../../kit/figures/Head'
import { Tag } from '../../kit/figures/Tag'
import { Notice } from '../../kit/notices/Notice'
import { finishBeforeLogout } from '../live/before-logout'

/** The companies of this computer: go on in another one, or add one. */
export function CompanyDialog({ onClose }: { onClose(): void }) {
  const { accounts, capacity } = useSavedCompanies()
  /** The company that is being opened, or "add". */
  const [busy, setBusy] = useState('')
  const [error, setError] = useState('')
  // At 3 of 3 nothing can be added, but the saved companies can still be opened.
  const full = accounts.length >= capacity

  // Runs one change at a time. A failure shows its message and unlocks the dialog for another try.
  // Success leaves it locked, so nothing else can be pressed while the page is on its way out.
  async function leave(what: string, fallback: string, run: () => Promise<void>) {
    if (busy) return
    setBusy(what)
    setError('')
    try {
      await run()
    } catch (failure) {
      setError(errorMessage(failure, fallback))
      setBusy('')
    }
  }
  const add = () =>
    leave('add', 'Não foi possível adicionar outra empresa.', async () => {
      // Pending work has to run first, while the present session still holds. A piece of work that
      // fails does not stop the change, because all of them are only waited for until they settle.
      await finishBeforeLogout()
      await rendererApi.invoke('auth:prepare-add-account')
      // Reached only if the main process agreed. The cache goes before the reload, so that the
      // page does not start again with the look of the company being left.
      clearBrandingCache()
      location.reload()
    })

  return (
    <Dialog
      title="Trocar de empresa"
      busy={!!busy}
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose} disabled={!!busy}>
            Continuar nesta empresa
          </Button>
          <Button
            look="primary"
            icon={Plus}
            busy={busy === 'add' && 'Preparando...'}
            disabled={full || !!busy}
            onClick={add}
          >
            Adicionar empresa
          </Button>
        </>
      }
    >
      <Head
        above="CONTAS PROTEGIDAS NESTE COMPUTADOR"
        title={`${accounts.length} de ${capacity} empresas`}
        below="Cada empresa mantém banco, caixa, produtos, operadores e sincronização separados."
      />
      <ul className="companies one-column">
        {accounts.map(company => {
          // The current company cannot be pressed, and during a change no other can either; only
          // the one being opened shows the spinner.
          const { tenantId, active } = company
          return (
            <li key={tenantId}>
              <SavedCompanyButton
                company={company}
                unnamed="M"
                noEmail="Sessão protegida"
                disabled={active || !!busy}
                aria-busy={busy === tenantId}
                onClick={() => leave(tenantId, 'Não foi possível trocar de empresa.', () => openSavedCompany(tenantId))}
              >
                {busy === tenantId && <Icon of={LoaderCircle} />}
                {active && <Tag>ATUAL</Tag>}
              </SavedCompanyButton>
            </li>
          )
        })}
      </ul>
      {full && (
        <Notice type="info">
          Limite de 3 contas atingido. Use “Sair desta conta” para remover uma empresa deste computador.
        </Notice>
      )}
      <Notice type="error">{error}</Notice>
    </Dialog>
  )
}
