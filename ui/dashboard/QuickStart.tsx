import type { FullDashboard } from '../../common/reports/dashboard'
import { Head } from '../shell/kit/figures/Head'
import { Tag } from '../shell/kit/figures/Tag'
import { useLeads, Way } from './Way'

const steps = [
  ['PREPARE O CATÁLOGO', 'Cadastre produtos e estoque', '/produtos'],
  ['VALIDE O FISCAL', 'Teste NFC-e 65 e NF-e 55', '/fiscal'],
  ['PERSONALIZE', 'Logo, cores e pagamentos', '/configuracoes'],
] as const

/** What the program is there for, and how a shop begins with it. */
export function QuickStart({ of: data }: { of: FullDashboard }) {
  const leads = useLeads()
  return (
    <section data-tour="dashboard-welcome">
      <Head
        above={`OPERAÇÃO AO VIVO • Hoje, ${data.businessDate} • ${data.businessTimezone}`}
        title="Venda com velocidade. Gerencie com clareza."
        below="Caixa, produtos, estoque, clientes, financeiro e fiscal conectados em uma operação simples para sua equipe."
      />
      <div className="figures three">
        {steps
          .filter(([, , to]) => leads(to))
          .map(([name, title, to], at) => (
            <Way key={to} to={to}>
              <small>
                {String(at + 1).padStart(2, '0')} • {name}
              </small>
              {title}
            </Way>
          ))}
      </div>
      <p>
        <Tag>Dados protegidos</Tag> <Tag>Operação offline</Tag> <Tag>Fiscal 65 e 55</Tag>
      </p>
    </section>
  )
}
