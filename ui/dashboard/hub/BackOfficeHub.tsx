import { paidSales } from '../../../common/reports/holds'
import { formatTime } from '../../shell/words/dates'
import './hub.css'
import { RefreshCw } from 'lucide-react'
import { Link } from 'react-router'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { OpenTill } from '../../shell/layout/OpenTill'
import { useShell } from '../../shell/layout/shell'
import { Way } from '../Way'
import { areas, prioritiesOf } from './areas'
import { type HubFigures, useHub } from './use-hub'

const nothingYet: HubFigures = { day: undefined, customers: 0, openQuotes: 0 }

/** Everything from which the shop is run, apart from the tills. */
export function BackOfficeHub() {
  const { menu } = useShell('menu')
  const { figures = nothingYet, busy, at, reload } = useHub()
  const { day } = figures
  const credit = day?.management.analytics.credit
  return (
    <main className="split">
      <div className="work hub">
        <Head
          above="RETAGUARDA DO HOST"
          title="Controle a operação inteira em um só lugar."
          below="Acompanhe o que exige atenção e entre direto na área certa, sem misturar as telas de gestão com o caixa dos funcionários."
        >
          <span className="hub-state">
            <small className="quiet" role="status">
              {at ? `Atualizado às ${formatTime(at)}` : 'Carregando dados'}
            </small>
            <IconButton icon={RefreshCw} label="Atualizar retaguarda" busy={busy} onClick={reload} />
          </span>
        </Head>
        <div className="figures">
          <Figure name="VENDAS HOJE" hint={`${day?.saleCount ?? 0} venda(s) • ${paidSales}`}>
            {moneyText(day?.revenue)}
          </Figure>
          <Figure name="FIADO EM ABERTO" hint={`${credit?.overdueCount ?? 0} vencida(s)`}>
            {moneyText(credit?.open)}
          </Figure>
          <Figure name="ESTOQUE BAIXO" hint="produto(s) para repor">
            {day?.lowStockAlerts.length ?? 0}
          </Figure>
          <Figure name="CAIXAS ABERTOS" hint="operação em tempo real">
            {day?.management.openCashCount ?? 0}
          </Figure>
        </div>
        <section>
          <Head above="CENTRAL DE GESTÃO" title="Áreas da retaguarda" below="Somente funções autorizadas" />
          <nav className="menu" aria-label="Áreas da retaguarda">
            {areas.map(([route, title, text, badgeOf]) => {
              const row = menu.find(row => row.route === route)
              const badge = badgeOf(figures)
              const { words, type } = typeof badge === 'string' ? { words: badge } : badge
              return (
                row && (
                  <Link key={route} to={route}>
                    <Icon of={row.Icon} />
                    <span className="two">
                      {title}
                      <small>{text}</small>
                    </span>
                    <Tag type={type}>{words}</Tag>
                  </Link>
                )
              )
            })}
          </nav>
        </section>
      </div>
      <section className="aside">
        <Head above="PRIORIDADES" title="O que olhar agora" />
        <div className="bill">
          {prioritiesOf(figures).map(({ to, title, text, figure, urgent }) => (
            <Way key={title} to={to} className={urgent ? 'warning' : undefined}>
              <span className="two">
                {title}
                <small>{text}</small>
              </span>
              <b>{figure}</b>
            </Way>
          ))}
        </div>
      </section>
      <OpenTill />
    </main>
  )
}
