import { RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { currency } from '../../common/money'
import type { OperatorView } from '../../common/people/operator'
import type { CashSessionSummary, QuickCashStatus } from '../../common/selling/cash'
import { currentWorkShift, operatorShift } from '../access/shifts/work-shift-table'
import { Button } from '../shell/kit/buttons/Button'
import { Check } from '../shell/kit/choices/Check'
import { Field } from '../shell/kit/fields/Field'
import { moneyText } from '../shell/kit/fields/money-text'
import { Head } from '../shell/kit/figures/Head'
import { Line } from '../shell/kit/figures/Line'
import { Skeleton } from '../shell/kit/lists/Skeleton'
import { Notice } from '../shell/kit/notices/Notice'
import type { notify } from '../shell/kit/notices/notify'
import { isOwnerOrAdmin } from '../shell/layout/access'
import { useShell } from '../shell/layout/shell'
import { useAction, useRequest } from '../shell/request'
import { useNow } from '../shell/use-now'
import { CashForm496 } from './form/CashForm496'
import { MoneyField } from './form/MoneyField'
import { digitsIn, isPin, PinField } from './form/PinField'
import { PrintChoice, printChoiceOf } from './form/PrintChoice'
import { ShiftChoice } from './form/ShiftChoice'
import { CashSessionCard } from './session/CashSessionCard'
import { cashCloseResultMessage } from './session/close-message'
import { MovementLines } from './session/MovementLines'
import { type CashStatusView, cashChanged, figuresOf, openSessionOf } from './session/status'

export type CashSessionDialogProps = {
  /** What is known already; the dialog reads the rest itself. */
  status?: QuickCashStatus | null
  operator: OperatorView
  notify: typeof notify
  /** After the session was opened or closed. */
  onChanged?(): unknown
  onClose(): void
}

type PartProps = CashSessionDialogProps & {
  read: { status: CashStatusView; loaded: boolean; error: string; reload(): void }
}

const note = 'Salvo no computador · sincronização ao reconectar'
const savedHere =
  'Abertura e fechamento são salvos neste computador, mesmo sem internet. A sincronização continua em segundo plano.'

/** Opens or closes the cash session of this computer, whichever is next, from anywhere in the program. */
export function CashSessionDialog(props: CashSessionDialogProps) {
  const answer = useRequest('cash:status')
  const read = {
    status: answer.data === undefined ? props.status : answer.data,
    loaded: answer.data !== undefined && !answer.busy && !answer.error,
    error: answer.error,
    reload: answer.reload,
  }
  const session = openSessionOf(read.status)
  return session ? <Close key={session.id} {...props} read={read} /> : <Open {...props} read={read} />
}

/** The change is saved: the rest of the page hears of it, and the dialog has done its work. */
function finish({ onClose, onChanged }: CashSessionDialogProps) {
  cashChanged()
  onClose()
  Promise.resolve(onChanged?.()).catch(() => {
    // It only reads again what the event above has told already.
  })
}

function Open(props: PartProps) {
  const { operator, notify, read, onClose } = props
  const usual = operatorShift(operator)
  const [chosen, setChosen] = useState(() => currentWorkShift(operator))
  const [saveAsDefault, setSaveAsDefault] = useState(false)
  const open = useAction('cash:open', () => {
    notify('Caixa aberto. O frente de caixa já está liberado.')
    finish(props)
  })

  // Somebody else, or other hours: the suggestion follows.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the record is new after every refresh, its content is not.
  useEffect(() => setChosen(currentWorkShift(operator)), [operator.id, usual.code, usual.start, usual.end])

  return (
    <CashForm496
      title="Abrir caixa deste computador"
      busy={open.busy}
      note={note}
      onClose={onClose}
      submit={submitButton(read.loaded, open.busy, 'Abrir caixa agora')}
      onSubmit={values => {
        if (!read.loaded) return
        open({
          operatorName: operator.name || operator.username || 'Operador',
          openingAmount: Number(values.get('amount')) || 0,
          workShift: chosen.code,
          shiftStart: chosen.start,
          shiftEnd: chosen.end,
          saveAsDefault,
        })
      }}
      entry={
        <>
          <Head
            above={`INÍCIO DO TURNO • ${chosen.label.toLocaleUpperCase('pt-BR')}`}
            title="Informe o fundo de troco"
            below={savedHere}
          />
          <Field label="Fundo de troco inicial">
            <MoneyField name="amount" large autoFocus />
          </Field>
          <Failure read={read} error={open.error} />
        </>
      }
    >
      <Head
        above={`TURNO DE ${operator.name || 'OPERADOR'}`}
        title={`${chosen.label} • ${chosen.start} às ${chosen.end}`}
        below="Sugerido automaticamente pelo horário atual"
      />
      <Head above="ESCOLHA O TURNO DESTA ABERTURA" title="Manhã, tarde, noite ou madrugada" />
      <ShiftChoice shift={chosen} onChange={setChosen} />
      <Check long checked={saveAsDefault} onChange={setSaveAsDefault}>
        <span className="two">
          Salvar como meu horário padrão
          <small className="quiet">O operador ou administrador altera somente o próprio turno.</small>
        </span>
      </Check>
    </CashForm496>
  )
}

function Close(props: PartProps) {
  const { operator, notify, read, onClose } = props
  const { branding } = useShell()
  const now = new Date(useNow(30_000))
  const [message, setMessage] = useState('')
  const session = openSessionOf(read.status)!
  const administrator = isOwnerOrAdmin(operator)
  const figures = administrator ? figuresOf(read.status) : null
  const name = operator.name || session.operator_name
  const shift = operatorShift(session)

  const close = useAction('cash:close', answer => {
    if (administrator) {
      const result = cashCloseResultMessage(answer)
      notify(result.message, result.tone)
    } else notify('Caixa fechado e salvo neste computador. A conferência será sincronizada quando houver conexão.')
    finish(props)
  })

  return (
    <CashForm496
      title="Fechar caixa deste computador"
      busy={close.busy}
      note={note}
      onClose={onClose}
      submit={{ ...submitButton(read.loaded, close.busy, 'Conferir e fechar caixa'), danger: true }}
      onSubmit={values => {
        if (!read.loaded) return
        const authorizationPin = digitsIn(values, 'authorizationPin')
        const valid = isPin(authorizationPin)
        setMessage(valid ? '' : 'Informe o PIN pessoal de 4 a 8 números para fechar o caixa.')
        if (!valid) return document.querySelector<HTMLInputElement>('.cash-form [name="authorizationPin"]')?.focus()
        close({
          closingAmount: Number(values.get('amount')) || 0,
          note: String(values.get('note') ?? ''),
          authorizationPin,
          printReport: administrator ? printChoiceOf(values) : 'none',
        })
      }}
      entry={
        <>
          <Head
            above="AUTORIZAÇÃO PARA FECHAR"
            title={administrator ? 'Confirme o PIN administrativo' : `Confirme o PIN de ${name || 'funcionário'}`}
          />
          <PinField
            name="authorizationPin"
            label={administrator ? 'PIN do proprietário ou administrador' : `PIN pessoal de ${name || 'funcionário'}`}
            placeholder="Digite seu PIN"
            refusal={close.error}
            autoFocus
          />
          <Field
            label="Dinheiro contado na gaveta"
            hint={
              administrator &&
              'PIX, cartões e fiado são conciliados pelas vendas e movimentações. Confira abaixo os valores do turno; informe aqui somente o dinheiro contado.'
            }
          >
            <MoneyField name="amount" large required defaultValue={figures?.drawerExpected} />
          </Field>
          <Field label={administrator ? 'Observação' : 'Observação do fechamento'}>
            <input
              className="input"
              name="note"
              autoComplete="off"
              placeholder={
                administrator
                  ? 'Opcional: diferença ou observação do turno'
                  : 'Opcional: sangria, comprovante ou observação do turno'
              }
            />
          </Field>
          {administrator && <PrintChoice />}
          <Failure read={read} error={message || close.error} />
        </>
      }
    >
      <Head above="CONFERÊNCIA DO TURNO" title="Confira os recebimentos" below={savedHere} />
      <CashSessionCard
        session={session}
        operator={operator}
        branding={branding}
        now={now}
        administrator={administrator}
        compact
      />
      <Head
        above={`TURNO DE ${name || 'OPERADOR'}`}
        title={`${shift.label} • ${shift.start} às ${shift.end}`}
        below="Registrado nesta abertura"
      />
      {administrator ? (
        <TurnFigures of={figures} operator={session.operator_name} />
      ) : (
        <Head
          title="Fechamento cego protegido"
          below="Conte somente o dinheiro da gaveta. Vendas, valores esperados, diferenças e relatório ficam visíveis apenas para o proprietário ou administrador."
        />
      )}
    </CashForm496>
  )
}

function TurnFigures({ of: figures, operator }: { of: CashSessionSummary | null; operator: string }) {
  const available = (method: 'pix' | 'debit' | 'credit') => figures?.methodBalances[method] ?? figures?.[method].gross
  return (
    <>
      <dl className="bill" aria-busy={!figures || undefined}>
        <Line name="VENDAS" strong>
          {figures ? figures.saleCount : <Skeleton>00</Skeleton>}
        </Line>
        {(
          [
            ['TOTAL VENDIDO', figures?.salesTotal],
            ['DINHEIRO ESPERADO', figures?.drawerExpected],
            ['PIX DISPONÍVEL', available('pix')],
            ['DÉBITO DISPONÍVEL', available('debit')],
            ['CRÉDITO DISPONÍVEL', available('credit')],
            ['FIADO DO TURNO', figures?.fiado.gross],
            ['SANGRIAS', figures?.withdrawals],
          ] as const
        ).map(([name, amount]) => (
          <Line key={name} name={name} strong>
            {figures ? moneyText(amount) : <Skeleton>0.000,00</Skeleton>}
          </Line>
        ))}
      </dl>
      {figures && (
        <details className="cash-fold">
          <summary>
            <b>Sangrias e suprimentos do turno</b>
            <span>
              + {currency(figures.supplies)} • − {currency(figures.withdrawals)}
            </span>
          </summary>
          <div className="cash-folded">
            <Head above="MOVIMENTAÇÕES DESTE TURNO" title="Sangrias e adições antes de fechar" />
            <MovementLines
              movements={figures.movementDetails}
              operator={operator}
              author="por"
              withoutNote="Sem motivo informado"
              withParty={false}
              empty="Nenhuma sangria ou adição neste turno."
            />
          </div>
        </details>
      )}
    </>
  )
}

function submitButton(loaded: boolean, saving: boolean, label: string) {
  return {
    busy: saving ? 'Salvando...' : !loaded && 'Carregando conferência...',
    children: label,
    shortcut: 'Enter',
  }
}

/** Why it did not work. A status that could not be read can be asked for again. */
function Failure({ read, error }: { read: PartProps['read']; error: string }) {
  return (
    <>
      <Notice type="error">{error || read.error}</Notice>
      {read.error && (
        <Button icon={RefreshCw} onClick={read.reload}>
          Tentar ler o caixa novamente
        </Button>
      )}
    </>
  )
}
