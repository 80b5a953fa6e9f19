import { rendererApi } from '../../shell/client'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import type { Providers } from './use-providers'
import type { CalledBack } from './webhook-address'

export type Disconnected = { id: CalledBack; name: string }

export function DisconnectDialog({
  of: { id, name },
  providers,
  onClose,
}: {
  of: Disconnected
  providers: Providers
  onClose(): void
}) {
  const left = useRequest('integration:charges-left', { provider: id })
  async function disconnect() {
    const gone = await providers.run(
      'disconnect',
      () => rendererApi.invoke('integration:credentials:delete', { provider: id }),
      'Credenciais excluídas e integração desativada nesta empresa.',
    )
    if (!gone) return
    providers.empty(id)
    onClose()
  }
  if (!left.data && !left.error) return null
  const payable = left.data?.payable ?? 0
  return (
    <Dialog
      wide
      title={`Desconectar ${name}`}
      busy={providers.busy !== ''}
      onClose={onClose}
      initialFocus="footer .btn"
      onSubmit={disconnect}
      actions={
        <DialogActions danger busy={providers.busy === 'disconnect' && 'Excluindo...'} onCancel={onClose}>
          Excluir credenciais desta empresa
        </DialogActions>
      }
    >
      <Notice type="warning">
        {payable > 0 &&
          `${payable} código(s) ou boleto(s) de clientes ainda podem ser pagos via ${name}. Sem as credenciais, o PDV não fica sabendo desses pagamentos: cancele as cobranças no provedor e combine outra forma com os clientes.`}
      </Notice>
      <p>
        <b>Excluir as credenciais de {name} somente da empresa conectada neste PDV?</b>
      </p>
      <p>
        Vendas, pagamentos e cobranças existentes serão preservados. Novas cobranças e consultas automáticas deste
        provedor exigirão reconectar. Esta ação não cancela cobranças no banco nem revoga o token no provedor.
      </p>
    </Dialog>
  )
}
