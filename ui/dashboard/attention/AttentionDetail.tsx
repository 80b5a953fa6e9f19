import { Link } from 'react-router'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../shell/kit/fields/money-text'
import { numberText } from '../../shell/kit/fields/number-text'
import { Figure } from '../../shell/kit/figures/Figure'
import type { Dashboard } from '../use-dashboard'
import { useLeads } from '../Way'

const mostAlerts = 50

/** What runs out, or what customers owe: enough to know where to go on. */
export function AttentionDetail({
  about,
  of: { data, busy },
  onClose,
}: {
  about: 'stock' | 'credit'
  of: Dashboard
  onClose(): void
}) {
  const leads = useLeads()
  const next = about === 'stock' ? '/reposicao' : '/fiados'
  return (
    <Dialog
      title={about === 'stock' ? 'Estoque • atenção e reposição' : 'Fiados • recebimentos e atrasos'}
      wide
      initialFocus=".primary"
      onClose={onClose}
      actions={
        leads(next) && (
          <Link className="btn primary" to={next}>
            {about === 'stock' ? 'Ver lista de compras' : 'Abrir parcelas e cobrança'}
          </Link>
        )
      }
    >
      {about === 'stock' ? <Alerts of={data?.lowStockAlerts ?? []} /> : <Owed of={data?.management.analytics.credit} />}
      {about === 'credit' && busy && (
        <small className="quiet" role="status">
          Consultando parcelas…
        </small>
      )}
    </Dialog>
  )
}

function Alerts({ of: alerts }: { of: NonNullable<Dashboard['data']>['lowStockAlerts'] }) {
  const leads = useLeads()
  if (!alerts.length) return <p>Nenhum alerta de estoque retornado.</p>
  return (
    <>
      <p className="quiet">Saldo local dos produtos com alerta. A entrada de estoque continua na tela própria.</p>
      <ul className="bill">
        {alerts.slice(0, mostAlerts).map(({ id, product_id, name, current_stock, unit }) => (
          <li key={id}>
            <span className="two">{name || 'Produto'}</span>
            <b>
              {numberText(current_stock)} {unit}
            </b>
            {leads('/produtos') && (
              <Link className="btn ghost" to={`/produtos?detail=${product_id || id}`}>
                Abrir produto
              </Link>
            )}
          </li>
        ))}
      </ul>
    </>
  )
}

const Owed = ({ of: credit }: { of: { open: number; overdue: number } | undefined }) => (
  <>
    <div className="figures">
      <Figure name="Saldo aberto">{credit ? moneyText(credit.open) : '—'}</Figure>
      <Figure name="Vencido">{credit ? moneyText(credit.overdue) : '—'}</Figure>
    </div>
    <p className="quiet">
      Confira os vencimentos e registre o recebimento na central de fiados. Os avisos são atualizados enquanto o painel
      estiver aberto.
    </p>
  </>
)
