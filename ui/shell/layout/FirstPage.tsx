import { Link } from 'react-router'
import { Icon } from '../kit/buttons/Icon'
import { Head } from '../kit/figures/Head'
import { Line } from '../kit/figures/Line'
import { Notice } from '../kit/notices/Notice'
import { formatTime } from '../words/dates'
import { onShopClock } from '../words/shop-clock'
import type { MenuSection } from './menu/menu'
import { OpenTill } from './OpenTill'
import { openCashSessionOf, useShell } from './shell'

const sections: MenuSection[] = ['Operação', 'Gestão', 'Cadastros', 'Administração']

function greeting(hour: number): string {
  if (hour < 5 || hour >= 18) return 'Boa noite'
  return hour < 12 ? 'Bom dia' : 'Boa tarde'
}

/** Where a cashier's day begins: how the own till stands, the way to it, and everything else that one may open. */
export function FirstPage() {
  const { operator, menu, cash, connection } = useShell('operator', 'menu', 'cash', 'connection')
  const session = openCashSessionOf(cash.status)
  const rows = menu.filter(({ route }) => route !== '/')
  return (
    <main className="split">
      <div className="work">
        <Notice>Visão financeira disponível somente para administrador ou gerente</Notice>
        <Head
          level={1}
          above="SEU DIA EM FOCO"
          title={`${greeting(onShopClock().getHours())}, ${operator.name.split(' ')[0]}.`}
        />
        {sections.map(section => {
          const own = rows.filter(row => row.section === section)
          return (
            own.length > 0 && (
              <section key={section}>
                <Head title={section} />
                <nav className="menu functions" aria-label={section}>
                  {own.map(({ route, label, Icon: icon }) => (
                    <Link key={route} to={route}>
                      <Icon of={icon} />
                      {label}
                    </Link>
                  ))}
                </nav>
              </section>
            )
          )
        })}
      </div>
      <section className="aside">
        <Head above="CAIXA" title={cash.known ? (session ? 'Caixa aberto' : 'Caixa fechado') : 'Verificando o caixa'} />
        <dl className="bill">
          {session && (
            <>
              <Line name="Operador">{session.operator_name}</Line>
              <Line name="Aberto às">{formatTime(session.opened_at)}</Line>
            </>
          )}
          <Line name="Turno">
            {operator.workShiftLabel} • {operator.shiftStart}–{operator.shiftEnd}
          </Line>
          <Line name="Conexão">{connection.detail}</Line>
        </dl>
      </section>
      <OpenTill />
    </main>
  )
}
