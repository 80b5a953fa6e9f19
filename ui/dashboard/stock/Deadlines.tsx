import type { FullDashboard } from '../../../common/reports/dashboard'
import { Head } from '../../shell/kit/figures/Head'
import { Way } from '../Way'

/** What must not be sold any more, and what was to be remembered. */
export const Deadlines = ({ of: { expiry, reminders } }: { of: FullDashboard }) => (
  <section>
    <Head above="AGENDA OPERACIONAL" title="Validades e lembretes" />
    <div className="figures three">
      <Way to="/produtos" className={expiry.expired ? 'error' : undefined}>
        {expiry.expired} produto(s) vencido(s)
        <small>Bloqueie a venda e confira os lotes</small>
      </Way>
      <Way to="/produtos">
        {expiry.soon} lote(s) a vencer
        <small>Dentro do prazo de alerta configurado</small>
      </Way>
      <Way to="/lembretes">
        {reminders} lembrete(s) próximo(s)
        <small>Data e horário salvos no computador</small>
      </Way>
    </div>
  </section>
)
