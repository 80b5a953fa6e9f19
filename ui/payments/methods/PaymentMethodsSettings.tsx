import '../../../assets/styles/payments.css'
import { Banknote, CreditCard, Plus, QrCode } from 'lucide-react'
import { useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Switch } from '../../shell/kit/choices/Switch'
import { Head } from '../../shell/kit/figures/Head'
import { List } from '../../shell/kit/lists/List'
import { notify } from '../../shell/kit/notices/notify'
import { usePageEvent } from '../../shell/page-events'
import { useRequest } from '../../shell/request'
import { MethodForm } from './MethodForm'
import { exampleOf, feeText, type PaymentMethod } from './method'

/** Every way of paying with what it costs the shop. */
export function PaymentMethodsSettings() {
  const methods = useRequest('payment-methods:list')
  const [edited, setEdited] = useState<PaymentMethod | 'new' | null>(null)
  usePageEvent('quorvo:pix-mode-changed', methods.reload)

  async function toggle({ id }: PaymentMethod, active: boolean) {
    try {
      await rendererApi.invoke('payment-methods:toggle', { id, active })
      notify(active ? 'Forma ativada no checkout' : 'Forma removida do checkout')
    } catch (failure) {
      notify(errorMessage(failure), 'error', 8000)
    }
    methods.reload()
  }

  return (
    <section>
      <Head
        title="Formas de pagamento e taxas"
        below="Configure Pix, débito, crédito, dinheiro e outras formas. As taxas são gravadas por venda e descontadas do lucro líquido."
      >
        <Button icon={Plus} onClick={() => setEdited('new')}>
          Cadastrar outra forma
        </Button>
      </Head>
      <List of={methods} empty="Nenhuma forma de pagamento cadastrada." className="bill payment-methods">
        {method => (
          <MethodLine
            key={method.id}
            method={method}
            onToggle={active => toggle(method, active)}
            onEdit={() => setEdited(method)}
          />
        )}
      </List>
      {edited && (
        <MethodForm
          method={edited === 'new' ? undefined : edited}
          onClose={() => setEdited(null)}
          onSaved={() => {
            setEdited(null)
            methods.reload()
          }}
        />
      )}
    </section>
  )
}

type LineProps = { method: PaymentMethod; onToggle(active: boolean): void; onEdit(): void }

function MethodLine({ method, onToggle, onEdit }: LineProps) {
  const { fee, net, days } = exampleOf(method)
  const symbol = method.kind === 'cash' ? Banknote : method.kind === 'pix' ? QrCode : CreditCard
  return (
    <div>
      <Icon of={symbol} />
      <span className="two">
        <b>{method.name}</b>
        <small>{feeText(method)}</small>
      </span>
      <span className="example">
        Exemplo R$ 100: taxa {fee} • líquido <b>{net}</b> • prazo {days} dia(s)
      </span>
      <Switch checked={method.active} onChange={onToggle}>
        {method.active ? 'No checkout' : 'Desativada'}
      </Switch>
      {/* The balance that a return left is the checkout's own affair: nothing of it can be changed. */}
      <Button look="ghost" disabled={method.code === 'customer_credit'} onClick={onEdit}>
        Editar taxas
      </Button>
    </div>
  )
}
