import { currency } from '../../../common/money'
import type { OperatorView } from '../../../common/people/operator'
import type { BlindCashSession, CashSession, CashSessionSummary, CloseReportChoice } from '../../../common/selling/cash'
import type { Branding } from '../../shell/appearance/branding'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { isManagement, isOwnerOrAdmin } from '../../shell/layout/access'
import { useAction } from '../../shell/request'
import { useNow } from '../../shell/use-now'
import { CashForm496 } from '../form/CashForm496'
import { MoneyField } from '../form/MoneyField'
import { digitsIn, PinField } from '../form/PinField'
import { PrintChoice, printChoiceOf } from '../form/PrintChoice'
import { CashSessionCard } from '../session/CashSessionCard'
import { MovementLines } from '../session/MovementLines'
import { ProviderReceiptsBreakdown } from '../session/ProviderReceiptsBreakdown'

/** A close that an owner or administrator still has to confirm. */
export type PendingClose = {
  closingAmount: number
  note: string
  authorizationPin: string
  printReport: CloseReportChoice
}

/** The count at the end of a turn. Only those who get the figures see what should be in the drawer. */
export function CloseRegisterDialog({
  operator,
  branding,
  session,
  figures,
  onConfirm,
  onDone,
  onClose,
}: {
  operator: OperatorView
  branding: Branding
  session: CashSession | BlindCashSession
  figures: CashSessionSummary | null
  /** An owner or administrator is asked twice; everybody else closes at once. */
  onConfirm(close: PendingClose): void
  onDone(message: string): void
  onClose(): void
}) {
  const now = new Date(useNow(30_000))
  const administrator = isOwnerOrAdmin(operator)
  const name = operator.name || session.operator_name || 'funcionário'
  const close = useAction('cash:close', () =>
    onDone(
      isManagement(operator)
        ? 'Caixa fechado com conferência por forma de pagamento'
        : 'Caixa fechado e enviado para conferência da gestão',
    ),
  )

  return (
    <CashForm496
      title="Fechar meu caixa"
      busy={close.busy}
      onClose={onClose}
      submit={{ busy: close.busy && 'Salvando...', children: 'Fechar caixa e enviar ao Host' }}
      onSubmit={values => {
        const closing: PendingClose = {
          closingAmount: Number(values.get('amount')) || 0,
          note: String(values.get('note') ?? ''),
          authorizationPin: digitsIn(values, 'authorizationPin'),
          printReport: administrator ? printChoiceOf(values) : 'none',
        }
        if (administrator) onConfirm(closing)
        else close(closing)
      }}
      entry={
        <>
          <Head
            above="FECHAMENTO SIMPLES E SEGURO"
            title="Digite somente o dinheiro físico contado na gaveta"
            below="PIX, Mercado Pago, Stone, cartões e outros meios são calculados automaticamente e não bloqueiam a próxima abertura."
          />
          {figures ? (
            <Field label="Informe o total físico">
              <MoneyField name="amount" large autoFocus defaultValue={figures.drawerExpected} />
            </Field>
          ) : (
            <Field
              label="Dinheiro contado na gaveta (fechamento cego)"
              hint="O valor esperado e a diferença não são exibidos ao operador."
            >
              <MoneyField name="amount" large autoFocus required />
            </Field>
          )}
          <Field label="Observação do fechamento (opcional)">
            <textarea
              className="input"
              name="note"
              rows={2}
              maxLength={500}
              placeholder={
                figures
                  ? 'Ex.: diferença de troco, comprovante pendente ou observação do turno'
                  : 'Ex.: sangria, comprovante pendente ou ocorrência do turno'
              }
            />
          </Field>
          {administrator && <PrintChoice />}
          <PinField
            name="authorizationPin"
            label={administrator ? 'PIN do proprietário ou administrador' : `PIN pessoal de ${name}`}
            placeholder="Digite o PIN para autorizar este fechamento"
            refusal={close.error}
            hint={
              administrator ? (
                <>
                  <b>Acesso administrativo confirmado por PIN</b> Proprietário e administrador podem encerrar qualquer
                  caixa aberto; a ação fica registrada no histórico.
                </>
              ) : (
                <>
                  <b>Fechamento protegido do próprio turno</b> Cada funcionário informa o próprio PIN e fecha somente o
                  caixa aberto em seu nome.
                </>
              )
            }
          />
          <Notice of={close} />
        </>
      }
    >
      <CashSessionCard
        session={session}
        operator={operator}
        branding={branding}
        now={now}
        administrator={administrator}
      />
      {figures && <ClosingFigures of={figures} operator={session.operator_name} />}
    </CashForm496>
  )
}

/** What the system expects, for the person who may know it before counting. */
function ClosingFigures({ of: figures, operator }: { of: CashSessionSummary; operator: string }) {
  const { methodBalances: balances } = figures
  return (
    <>
      <div className="figures two">
        <Figure name="DINHEIRO ESPERADO" hint="Na gaveta">
          {moneyText(figures.drawerExpected)}
        </Figure>
        <Figure name="TOTAL VENDIDO" hint={`Bruto ${currency(figures.grossTotal)}`}>
          {moneyText(figures.salesTotal)}
        </Figure>
        <Figure name="RECEITA LÍQUIDA" hint="Após taxas e impostos">
          {moneyText(figures.netRevenue)}
        </Figure>
        <Figure name="LUCRO LÍQUIDO" hint={`Custo ${currency(figures.productCost)}`}>
          {moneyText(figures.netProfit)}
        </Figure>
      </div>
      <section>
        <Head above="GAVETA" title="Dinheiro contado" />
        <dl className="bill">
          <Line name="Fundo inicial">{moneyText(figures.openingAmount)}</Line>
          <Line name="Dinheiro recebido">{moneyText(figures.cashReceived)}</Line>
          <Line name="Troco entregue">- {moneyText(figures.cashChange)}</Line>
          <Line name="Suprimentos / sangrias">{moneyText(figures.cashSupplies - figures.cashWithdrawals)}</Line>
        </dl>
      </section>
      <section>
        <Head
          above="CONCILIAÇÃO AUTOMÁTICA"
          title="PIX, cartões e demais meios já calculados"
          below="O funcionário digita somente o dinheiro físico. Estes valores vêm das vendas e não geram falta de gaveta."
        />
        <dl className="bill">
          <Line name="PIX total">{moneyText(balances.pix)}</Line>
          <Line name="Cartão de débito">{moneyText(balances.debit)}</Line>
          <Line name="Cartão de crédito">{moneyText(balances.credit)}</Line>
          <Line name="Outros meios">{moneyText(balances.other)}</Line>
        </dl>
        <ProviderReceiptsBreakdown entries={figures.paymentProviderBreakdown} />
      </section>
      <section>
        <Head
          above="HISTÓRICO ANTES DO FECHAMENTO"
          title="Sangrias, adições, horários, motivos e responsáveis"
          below={`+ ${currency(figures.supplies)} • − ${currency(figures.withdrawals)}`}
        />
        <MovementLines
          movements={figures.movementDetails}
          operator={operator}
          empty="Nenhuma sangria ou adição neste turno."
        />
      </section>
    </>
  )
}
