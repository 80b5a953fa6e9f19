/*
 * Takes the cash counted at the end of a turn and sends it to cash:close. What an owner or
 * administrator submits is first held in state and goes out only from a second dialog; what
 * anybody else submits goes out at once. Both ways end in the same callback, which hands the
 * answer and a message to onClosed. The sums beside the form are rendered for administrators only,
 * with placeholders until the figures are there.
 */
import { useState } from 'react'
import { currency } from '../../../common/money'
import type { OperatorView } from '../../../common/people/operator'
import { paidAsMade } from '../../../common/reports/holds'
import type { BlindCashSession, CashSession, CashSessionSummary } from '../../../common/selling/cash'
import type { PayloadOf, ResultOf } from '../../../main/program/channels'
import { salesAwaitingPix, waitForPix } from '../../pos/payments/waiting'
import { rendererApi } from '../../shell/client'
import { ReasonConfirmDialog } from '../../shell/kit/dialogs/ReasonConfirmDialog'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { Notice } from '../../shell/kit/notices/Notice'
import { isOwnerOrAdmin } from '../../shell/layout/access'
import { useShell } from '../../shell/layout/shell'
import { useAction } from '../../shell/request'
import { useNow } from '../../shell/use-now'
import { tenantCacheScope } from '../../shell/words/tenant-scope'
import { CashForm496 } from '../form/CashForm496'
import { MoneyField } from '../form/MoneyField'
import { digitsIn, PinField } from '../form/PinField'
import { PrintChoice, printChoiceOf } from '../form/PrintChoice'
import { CashSessionCard } from '../session/CashSessionCard'
import { cashCloseResultMessage } from '../session/close-message'
import { MovementLines } from '../session/MovementLines'
import { ProviderReceiptsBreakdown } from '../session/ProviderReceiptsBreakdown'
import { Refusal, type StatusReading } from './Refusal'

/**
 * The intersection makes closingAmount a number for certain; the confirmation text prints it as
 * currency.
 */
type Closing = PayloadOf<'cash:close'> & { closingAmount: number }
type Closed = ResultOf<'cash:close'>

/** The count at the end of a turn. Only those who get the figures see what should be in the drawer. */
export function CloseRegisterDialog({
  operator,
  session,
  figures,
  known,
  reading,
  onClosed,
  onClose,
}: {
  operator: OperatorView
  /**
   * Only what both kinds of session have can be read here without a check, such as id and
   * operator_name.
   */
  session: CashSession | BlindCashSession
  /**
   * Null as long as there are no figures. The amount field then gets no default, and an
   * administrator sees placeholders instead of sums.
   */
  figures: CashSessionSummary | null
  /** The session as it stands now: nobody confirms an older one. */
  known: boolean
  /**
   * The last attempt to read the register. Refusal shows its error when the closing itself has
   * none, and offers to read again.
   */
  reading: StatusReading
  /**
   * Gets the message ready made along with the answer, so the caller need not work out which
   * wording suits the person who closed.
   */
  onClosed(closed: Closed, said: ReturnType<typeof cashCloseResultMessage>): void
  onClose(): void
}) {
  const { branding, account } = useShell('branding', 'account')
  // Sales of this company and operator that still wait for their Pix. The number only feeds the
  // warning beside the form; it does not hold back the closing.
  const waiting = salesAwaitingPix({ companyScope: tenantCacheScope(account), operator })
  const now = new Date(useNow(30_000))
  // One test decides the wording, the print choice, the figures, the extra confirmation and the
  // closing message. Whoever changes it changes all of them together.
  const administrator = isOwnerOrAdmin(operator)
  // With || an empty name is passed over as well as a missing one, so the label of the PIN field
  // always names somebody.
  const name = operator.name || session.operator_name || 'funcionário'
  // An owner or administrator finds the expected amount typed already, so they are asked once more.
  const [toConfirm, setToConfirm] = useState<Closing | null>(null)
  // Shared by the direct action and the confirmation dialog, so the caller is told in the same way
  // whichever of them closed the register. For an administrator the message is made from the
  // answer; anybody else gets a fixed text that says nothing of the result.
  const closed = (answer: Closed) =>
    onClosed(
      answer,
      administrator
        ? cashCloseResultMessage(answer)
        : {
            message: 'Caixa fechado e salvo neste computador. A conferência será sincronizada quando houver conexão.',
            tone: 'success',
          },
    )
  // Serves the direct way only, and its busy and error states drive the form. The confirmation
  // dialog calls rendererApi itself, so a rejection there goes to the dialog through onConfirm and
  // does not appear in close.error.
  const close = useAction('cash:close', closed)

  return (
    <>
      <CashForm496
        title="Fechar meu caixa"
        busy={close.busy}
        known={known}
        onClose={onClose}
        submit={{
          busy: close.busy ? 'Salvando...' : !known && 'Carregando conferência...',
          children: 'Fechar caixa e enviar ao Host',
        }}
        onSubmit={values => {
          // The payload is a snapshot of the form at this moment. Number reads an empty text as 0,
          // the same as a drawer counted without cash, so an empty amount has to be stopped by the
          // field before it gets here. Only administrators are shown PrintChoice, so for others
          // there is nothing to read and the report is 'none'.
          const closing: Closing = {
            sessionId: session.id,
            closingAmount: Number(values.get('amount')),
            note: String(values.get('note') ?? ''),
            authorizationPin: digitsIn(values, 'authorizationPin'),
            printReport: administrator ? printChoiceOf(values) : 'none',
          }
          // Nothing is sent yet for an administrator: the payload, PIN included, waits in state,
          // and that opens the confirmation. Cancelling sets it back to null, while the form stays
          // mounted beneath and keeps what was typed. Confirming sends this very object, not a
          // fresh reading of the form.
          if (administrator) setToConfirm(closing)
          else close(closing)
        }}
        entry={
          <>
            <Head
              above="FECHAMENTO SIMPLES E SEGURO"
              title="Digite somente o dinheiro físico contado na gaveta"
              below="PIX, Mercado Pago, Stone, cartões e outros meios são calculados automaticamente e não bloqueiam a próxima abertura."
            />
            <Field
              label={administrator ? 'Informe o total físico' : 'Dinheiro contado na gaveta (fechamento cego)'}
              hint={
                administrator
                  ? 'Pagou uma conta com dinheiro da gaveta? Registre antes a sangria.'
                  : 'O valor esperado e a diferença não são exibidos ao operador.'
              }
            >
              <MoneyField
                name="amount"
                large
                autoFocus
                defaultValue={figures?.drawerExpected}
                missing="Informe o dinheiro contado na gaveta. Sem dinheiro nela, digite 0."
              />
            </Field>
            <Field label="Observação do fechamento (opcional)">
              <textarea
                className="input"
                name="note"
                rows={2}
                maxLength={500}
                placeholder={
                  administrator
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
                    <b>Fechamento protegido do próprio turno</b> Cada funcionário informa o próprio PIN e fecha somente
                    o caixa aberto em seu nome.
                  </>
                )
              }
            />
            <Refusal error={close.error} of={reading} />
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
        {waiting > 0 && (
          <Notice type="warning">
            <strong>{waitForPix(waiting)}</strong>
            <br />O que for pago depois de fechar entra no próximo caixa.
          </Notice>
        )}
        {administrator && <ClosingFigures of={figures} operator={session.operator_name} />}
      </CashForm496>
      {toConfirm && (
        <ReasonConfirmDialog
          title="Fechar meu caixa"
          danger
          description={`Fechar o caixa com dinheiro contado de ${currency(toConfirm.closingAmount)}. O PIN administrativo informado será validado e registrado na auditoria.`}
          confirmLabel="Fechar caixa agora"
          onClose={() => setToConfirm(null)}
          onConfirm={async () => closed(await rendererApi.invoke('cash:close', toConfirm))}
        />
      )}
    </>
  )
}

/** What the system expects, for the person who may know it before counting. */
function ClosingFigures({ of: figures, operator }: { of: CashSessionSummary | null; operator: string }) {
  // The four captions stand from the start, and only the amounts change from placeholder to text.
  // An amount is undefined here only because the calls use optional chaining; with figures present
  // the real value goes through.
  const sum = (amount: number | undefined) => (figures ? moneyText(amount) : <Skeleton>0.000,00</Skeleton>)
  return (
    <>
      <div className="figures two">
        <Figure name="DINHEIRO ESPERADO" hint="Na gaveta">
          {sum(figures?.drawerExpected)}
        </Figure>
        <Figure name="TOTAL VENDIDO" hint={`Bruto ${currency(figures?.grossTotal)} • ${paidAsMade}`}>
          {sum(figures?.salesTotal)}
        </Figure>
        <Figure name="RECEITA LÍQUIDA" hint="Após taxas e impostos">
          {sum(figures?.netRevenue)}
        </Figure>
        <Figure name="LUCRO LÍQUIDO" hint={`Custo ${currency(figures?.productCost)}`}>
          {sum(figures?.netProfit)}
        </Figure>
      </div>
      {figures && <ClosingDetails of={figures} operator={operator} />}
    </>
  )
}

/**
 * Rendered only when the figures exist, so nothing here needs a placeholder. Supplies and
 * withdrawals share one drawer line as their difference: 50 put in and 80 taken out give -30. That
 * line uses the cash fields alone, while the heading over the movements uses the general supplies
 * and withdrawals, so the two need not agree.
 */
function ClosingDetails({ of: figures, operator }: { of: CashSessionSummary; operator: string }) {
  // Used for the means that never pass through the drawer. Cash is left out of that list because
  // the section above already breaks it down.
  const { methodBalances: balances } = figures
  return (
    <>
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
