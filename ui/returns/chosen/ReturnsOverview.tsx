/*
 * Shows the shop's figures for returns, pending containers, losses and quarantine while no line is
 * chosen. They come ready from the dashboard and are only formatted here. Until the data is there,
 * the main figures show a dash while the hints already read 0, so the dash alone tells that
 * nothing is known yet.
 */
import type { ReturnDashboard } from '../../../main/returns/goods/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { formatQuantity3 } from '../../shell/words/formats'

/** As long as nothing is chosen: what the shop waits for, and what came back today. */
export function ReturnsOverview({ of: found }: { of: ReturnDashboard | undefined }) {
  // The default turns the undefined of a dashboard that has not come yet into 0. It would not
  // replace a null.
  const units = (quantity = 0) => `${formatQuantity3(quantity)} unidade(s)`
  return (
    <section className="aside" aria-label="Resumo das devoluções">
      <Head
        above="DEVOLUÇÕES E VASILHAMES"
        title="Retornos de produtos"
        below="Registre devoluções totais ou parciais, escolha o cliente e gere crédito para a próxima compra. Vasilhames e ajustes de estoque continuam disponíveis."
      />
      <dl className="bill">
        <Line name="Pendências" hint={units(found?.pendingQuantity)} strong>
          {found?.pendingCount ?? '—'}
        </Line>
        <Line name="Devolvido hoje" hint={`${found?.returnedTodayCount ?? 0} registro(s)`} strong>
          {found ? formatQuantity3(found.returnedTodayQuantity) : '—'}
        </Line>
        <Line name="Perdas hoje" hint={units(found?.lossTodayQuantity)} strong>
          {found ? moneyText(found.lossTodayCost) : '—'}
        </Line>
        <Line name="Quarentena" hint={`${found?.quarantineCount ?? 0} item(ns)`} strong>
          {found ? formatQuantity3(found.quarantineQuantity) : '—'}
        </Line>
      </dl>
      <p className="quiet">
        <b>Operação de estoque e rastreabilidade</b>
        <br />
        Não faz reembolso e não emite devolução fiscal automaticamente. Essas ações permanecem separadas e auditáveis.
      </p>
    </section>
  )
}
