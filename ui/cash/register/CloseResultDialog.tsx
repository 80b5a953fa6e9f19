/*
 * Shows the sums of a closing that is already saved and offers two papers: this session or the
 * whole day. PrintLine tells what became of the report chosen when closing, while the buttons
 * start new prints, each with its own busy state and its own notice. Sending the session's summary
 * closes the dialog; sending the day's report leaves it open.
 */
import { currency } from '../../../common/money'
import { paidAsMade } from '../../../common/reports/holds'
import type { CashSessionSummary, CloseReportOutcome } from '../../../common/selling/cash'
import { withFullStop } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { useDayReport } from './DayReport'

/**
 * The sums and the outcome of the print lie side by side in one object, so the same result can be
 * handed to PrintLine as it is.
 */
export type CloseResult = CashSessionSummary & CloseReportOutcome

/** What the closed session brought, and the papers that one may still want of it. */
export function CloseResultDialog({ result, onClose }: { result: CloseResult; onClose(): void }) {
  const { session, methodBalances: balances } = result
  // Its print does nothing for an empty date, which is what the button passes when the result
  // carries no dayReportDate.
  const day = useDayReport()
  // The dialog goes away once the summary is sent, so success is told through notify. A failure
  // keeps the dialog open and shows in the notice at its foot.
  const printed = useAction('cash:print-summary', () => {
    notify('Resumo do caixa enviado para impressão')
    onClose()
  })
  // The minus is only text in front of the amount. Deductions are therefore expected as positive
  // numbers: 12 is passed in, not -12.
  const less = (amount: number) => `- ${moneyText(amount)}`

  return (
    <Dialog
      title="Caixa fechado — relatórios opcionais"
      extraWide
      onClose={onClose}
      initialFocus="footer .btn"
      actions={
        <>
          <Button onClick={onClose}>Fechar</Button>
          <Button busy={day.busy && 'Enviando...'} onClick={() => day.print(result.dayReportDate ?? '')}>
            Reimprimir o dia
          </Button>
          <Button look="primary" busy={printed.busy} onClick={() => printed({ sessionId: session.id })}>
            Imprimir este caixa
          </Button>
        </>
      }
    >
      <Head
        above="FECHAMENTO SALVO"
        title="Fechamento salvo. Você pode imprimir este caixa ou o dia inteiro."
        below={`Operador ${session.operator_name} • ${result.saleCount} venda(s) • esperado ${currency(result.expected)} • contado ${currency(session.closing_amount)} • diferença ${currency(result.difference)}.`}
      />
      <PrintLine of={result} />
      <div className="figures">
        {(
          [
            ['Dinheiro na gaveta', moneyText(balances.cash)],
            ['Troco', moneyText(result.cashChange)],
            ['Pix', moneyText(balances.pix)],
            ['Débito', moneyText(balances.debit)],
            ['Crédito', moneyText(balances.credit)],
            ['Fiado', moneyText(result.fiadoSold.totalDue)],
            ['Bruto', moneyText(result.grossTotal)],
            ['Acréscimos', `+ ${moneyText(result.surcharges)}`],
            ['Descontos', less(result.discounts)],
            ['Total vendido', moneyText(result.salesTotal)],
            ['Custo', less(result.productCost)],
            ...(result.additionalCosts > 0 ? [['Custos adicionais', less(result.additionalCosts)] as const] : []),
            ['Taxas', less(result.paymentFees)],
            ['Impostos', less(result.taxTotal)],
            ['Receita líquida', moneyText(result.netRevenue)],
            ['Lucro líquido', moneyText(result.netProfit)],
          ] as const
        ).map(([label, amount]) => (
          <Figure key={label} name={label} hint={label === 'Total vendido' && paidAsMade}>
            {amount}
          </Figure>
        ))}
      </div>
      <Notice of={day} />
      <Notice of={printed} />
    </Dialog>
  )
}

function PrintLine({ of: outcome }: { of: CloseReportOutcome }) {
  // A result without a choice counts as one where no print was wanted.
  const { closeReportChoice: choice = 'none' } = outcome
  // Has to come before the check for a finished print. Otherwise a closing without any print would
  // fall through to the error at the end.
  if (choice === 'none')
    return <p>Você escolheu não imprimir agora. Os dois relatórios continuam disponíveis abaixo.</p>
  if (outcome.closeReportPrinted)
    return (
      <Notice type="success">
        {choice === 'day' ? 'Relatório do dia' : 'Resumo deste caixa'} enviado para{' '}
        {outcome.closeReportPrinterName || 'a impressora configurada'}.
      </Notice>
    )
  // What is left is a report that was chosen and did not print. The closing itself stands, so the
  // text says that first.
  return (
    <Notice type="error">
      O caixa foi salvo, mas o relatório escolhido não imprimiu:{' '}
      {withFullStop(outcome.closeReportPrintError || 'verifique a impressora')} Você pode tentar novamente abaixo.
    </Notice>
  )
}
