import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import type { AccountStatus } from '../../../main/login/account/record'
import { rendererApi } from '../client'
import { errorMessage } from '../error-message'
import { Button } from '../kit/buttons/Button'
import { Icon } from '../kit/buttons/Icon'
import { Notice } from '../kit/notices/Notice'
import { notify } from '../kit/notices/notify'
import { formatDayAndTime } from '../words/dates'
import type { Alert } from './notices/notice-list'
import { alertType } from './notices/use-notices'

/** What the whole shop must know, under the head of every screen. Nothing most of the time. */
export function Banners({ account, alert, onDismiss }: { account: AccountStatus; alert?: Alert; onDismiss?(): void }) {
  if (!account.maintenance && !alert) return null
  return (
    <div className="banners">
      {!!account.maintenance && <MaintenanceBanner account={account} />}
      {alert && (
        <Notice type={alertType(alert)} onClose={onDismiss}>
          <b>{alert.title}</b> {alert.message}
        </Notice>
      )}
    </div>
  )
}

/** Ends a technician's session; the page then starts anew as the shop's own. */
export function useMaintenanceEnd() {
  const [busy, setBusy] = useState(false)
  async function end() {
    setBusy(true)
    try {
      await rendererApi.invoke('maintenance:end')
      notify('Acesso técnico encerrado com segurança.')
      setTimeout(() => location.reload(), 180)
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível encerrar o acesso técnico.'), 'error')
      setBusy(false)
    }
  }
  return { busy, end }
}

function MaintenanceBanner({ account }: { account: AccountStatus }) {
  const maintenance = useMaintenanceEnd()
  const expiry = formatDayAndTime(account.maintenanceExpiresAt) || 'encerramento automático protegido'
  const company = String(account.maintenanceTenantName || account.tenantName || 'Empresa atual')
  return (
    <div className="notice warning" role="status">
      <Icon of={TriangleAlert} />
      <p>
        <small>ACESSO TÉCNICO TEMPORÁRIO E AUDITADO</small>
        <br />
        <b>Administração do QuorvoOnline conectada para manutenção</b> {company} • expira em {expiry}.
      </p>
      <Button look="ghost" busy={maintenance.busy && 'Encerrando...'} onClick={maintenance.end}>
        Encerrar manutenção
      </Button>
    </div>
  )
}
