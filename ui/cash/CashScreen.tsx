/*
 * Shows this computer's cash register and leads through opening it, moving money and closing it.
 * The register's status gives the session, which decides the main button in the footer, the
 * buttons that are enabled and what the drawer shows. The operator's role and the device decide
 * which figures, reports and Host parts appear. Dialogs for the session and for movements share
 * one action state, and they refresh the register after a change.
 */
import '../../assets/styles/cash.css'
import { useEffect, useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { currency } from '../../common/money'
import { paidAsMade } from '../../common/reports/holds'
import { Button } from '../shell/kit/buttons/Button'
import { NextStep } from '../shell/kit/buttons/NextStep'
import { moneyText } from '../shell/kit/fields/money-text'
import { Figure } from '../shell/kit/figures/Figure'
import { Head } from '../shell/kit/figures/Head'
import { Tag } from '../shell/kit/figures/Tag'
import { notify } from '../shell/kit/notices/notify'
import { isManagement, isOwnerOrAdmin } from '../shell/layout/access'
import { useShell } from '../shell/layout/shell'
import { CashSessionDialog } from './CashSessionDialog'
import { MovementDialog } from './form/MovementDialog'
import { HistoryPanel } from './history/HistoryPanel'
import { ShortageBanner } from './history/ShortageBanner'
import { HostCentre } from './host/HostCentre'
import { useHostOperations } from './host/use-host-operations'
import { registerChoices, useCashLists } from './lists/filters'
import { DayReport } from './register/DayReport'
import { movementWords } from './register/movement-words'
import { RegisterFigures } from './register/RegisterFigures'
import { useCashRegister } from './register/use-cash-register'
import { type SavedReview, SavedReviewNotice } from './review/SavedReviewNotice'
import { roleName } from './session/CashSessionCard'
import { figuresOf, openSessionOf } from './session/status'

/**
 * Opening and closing share "session", since that dialog gets the register's status and serves
 * both.
 */
type RegisterAction = 'session' | 'supply' | 'withdrawal'

/** The cash register of this computer: its session, its closings and, on the Host, those of every other register. */
export function CashScreen() {
  // The two roles below split the screen: management sees figures and history, while the shortage
  // banner and the day report ask for an administrator.
  const { operator, deviceRole } = useShell('operator', 'deviceRole')
  const management = isManagement(operator)
  const administrator = isOwnerOrAdmin(operator)
  const lists = useCashLists()
  const register = useCashRegister(lists)
  const session = openSessionOf(register.status)
  // Null for an operator outside management, whatever the status holds. It can be null for
  // management too, so users of it must check.
  const figures = management ? figuresOf(register.status) : null
  const showsHost = administrator && deviceRole.isHost
  // Called on every render, as hooks must be; the flag tells it whether the Host part is wanted.
  const host = useHostOperations(lists, showsHost)
  // One filter for both lists, so both offer the registers that either of them knows.
  const registers = registerChoices(
    [...(register.history?.rows ?? []).map(({ session }) => session), ...(host.view?.cashSessions ?? [])],
    register.history?.facets.registers,
    host.view?.cashFacets?.registers,
  )

  const [action, setAction] = useState<RegisterAction | null>(null)
  // Kept up here because both the Host centre and the history report a saved review, and one
  // notice above them shows it until it is closed.
  const [savedReview, setSavedReview] = useState<SavedReview | null>(null)

  // A link may ask for the next step; the address forgets it when the step is done or given up.
  const navigate = useNavigate()
  // Two values are read from the address: the action that opens the dialog, and the session passed
  // to the history, where a missing or non-numeric one becomes 0.
  const [query] = useSearchParams()
  const linked = query.get('action')
  const isOpen = !!session
  useEffect(() => {
    // Waits until the status is known, or an unread register would pass for a closed one. The link
    // must also fit the state: "close" opens the dialog only with a session, "open" only without
    // one.
    if (register.known && linked === (isOpen ? 'close' : 'open')) setAction('session')
  }, [linked, isOpen, register.known])

  function dismiss() {
    setAction(null)
    // Were the action to stay in the address, the effect could open the dialog again when the
    // session changes. Replacing the entry keeps the Back button from returning to the link, and
    // the whole query goes, the session included.
    if (query.size) navigate('/caixa', { replace: true })
  }

  // Texts for the four footer steps; the wording for closing depends on whether the operator may
  // see the expected amounts.
  const steps = {
    open: { title: 'Abrir meu caixa', text: 'Escolher turno e informar o fundo inicial' },
    supply: { title: 'Suprimento', text: 'Adicionar dinheiro físico à gaveta' },
    withdrawal: { title: 'Sangria', text: 'Retirar dinheiro ou saldo digital com autorização' },
    close: {
      title: 'Fechar meu caixa',
      text: administrator ? 'Conferir dinheiro, Pix, débito e crédito' : 'Informar o valor contado sem ver o esperado',
    },
  }
  // The one step that gets the main button: closing if a session is open, opening otherwise.
  const next = session ? 'close' : 'open'
  // The other three become plain buttons. With a session these are open, supply and withdrawal, of
  // which open is disabled; without one, supply, withdrawal and close are all disabled.
  const others = (['open', 'supply', 'withdrawal', 'close'] as const).filter(step => step !== next)

  return (
    <main className="split">
      <div className="work">
        <SavedReviewNotice review={savedReview} onClose={() => setSavedReview(null)} />
        <Head
          level={1}
          above={management ? 'CONFERÊNCIA FINANCEIRA COMPLETA' : 'FECHAMENTO CEGO DO OPERADOR'}
          title={
            <>
              Meu caixa{' '}
              {register.known && (
                <Tag type={session ? 'success' : undefined}>{session ? 'CAIXA ABERTO' : 'CAIXA FECHADO'}</Tag>
              )}
            </>
          }
          below={
            management
              ? 'Dinheiro físico, Pix, débito, crédito, taxas e total das vendas separados corretamente.'
              : 'Abra, movimente e feche seu caixa. Os totais esperados ficam reservados à gestão.'
          }
        />
        <div className="figures three">
          <Figure
            name="OPERADOR RESPONSÁVEL"
            hint={`${roleName(operator.role)} • usuário ${operator.username} • PIN exclusivo`}
          >
            {operator.name}
          </Figure>
          <Drawer known={register.known} open={isOpen} figures={figures} management={management} />
          <div>
            <small>
              <b>{management ? 'Conferência transparente' : 'Fechamento cego protegido'}</b>
            </small>
            <small>
              {management
                ? 'Na frente de caixa o saldo não aparece. Nesta tela administrativa, os valores ficam separados para conferir.'
                : 'Você informa apenas o valor contado. O relatório e a diferença aparecem somente depois que o Host ou administrador conferir seu turno.'}
            </small>
          </div>
        </div>
        {administrator && <ShortageBanner history={register.history} />}
        {showsHost && (
          <HostCentre
            host={host}
            lists={lists}
            registers={registers}
            onChanged={register.refresh}
            onReviewed={setSavedReview}
          />
        )}
        {session && figures && <RegisterFigures of={figures} onRefresh={register.refresh} />}
        {administrator && <DayReport />}
        {management && (
          <HistoryPanel
            lists={lists}
            registers={registers}
            history={register.history}
            busy={register.busy}
            linkedSession={Number(query.get('session')) || 0}
            onRefresh={register.refresh}
            onReviewed={setSavedReview}
          />
        )}
      </div>
      <footer>
        {others.map(step => (
          <Button
            key={step}
            look="ghost"
            small={steps[step].text}
            disabled={!session || step === 'open'}
            onClick={() => setAction(step === 'supply' || step === 'withdrawal' ? step : 'session')}
          >
            {steps[step].title}
          </Button>
        ))}
        <NextStep key={next} disabled={!register.known} hint={steps[next].text} onClick={() => setAction('session')}>
          {steps[next].title}
        </NextStep>
      </footer>

      {action === 'session' && (
        <CashSessionDialog
          status={register.status}
          operator={operator}
          notify={notify}
          onChanged={register.refresh}
          onClose={dismiss}
        />
      )}
      {(action === 'supply' || action === 'withdrawal') && (
        <MovementDialog
          kind={action}
          words={movementWords[action]}
          notify={notify}
          onChanged={register.refresh}
          onClose={dismiss}
        />
      )}
    </main>
  )
}

/** What lies in the drawer, for those who may know. */
function Drawer({
  known,
  open,
  figures,
  management,
}: {
  /**
   * False until the register's status has been read; the other props mean little before that.
   */
  known: boolean
  open: boolean
  figures: ReturnType<typeof figuresOf>
  /**
   * Only changes the explanation shown when there are no figures; it does not reveal any.
   */
  management: boolean
}) {
  // Shared by all four states, so the heading stays put while the content below it changes.
  const caption = <small>DINHEIRO FÍSICO NA GAVETA</small>
  // Has to come first: with an unread status, open is false as well, and the card would claim a
  // closed register. The amount in the skeleton is only a filler for the width.
  if (!known)
    return (
      <div aria-busy>
        {caption}
        <b className="skeleton">R$ 0.000,00</b>
      </div>
    )
  // Checked before the figures, so a closed register is shown as closed and not as having
  // protected values.
  if (!open)
    return (
      <div>
        {caption}
        <b>CAIXA FECHADO</b>
        <small>Nenhuma sessão aberta para este operador</small>
        <small>
          <b>Pronto para abrir o caixa</b> Informe o fundo de troco inicial para começar.
        </small>
      </div>
    )
  // A session is open but its amounts are withheld. The text tells management that a higher role
  // is needed, and tells others who may check the totals.
  if (!figures)
    return (
      <div>
        {caption}
        <b>VALORES PROTEGIDOS</b>
        <small>
          {management
            ? 'Os totais do caixa aberto aparecem somente para o proprietário ou administrador'
            : 'Somente administrador ou gerente confere os totais'}
        </small>
      </div>
    )
  // The amount is taken ready-made from the figures. The formula printed under it is plain text,
  // so it must be kept in step by hand if the calculation changes.
  return (
    <div>
      {caption}
      <b>{moneyText(figures.drawerExpected)}</b>
      <small>
        {figures.saleCount} venda(s) • total vendido bruto {currency(figures.grossTotal)} • {paidAsMade}
      </small>
      <small>
        <b>Saldo esperado agora</b> Fundo inicial + dinheiro recebido - trocos + suprimentos - sangrias. Pix e cartões
        não entram na gaveta.
      </small>
    </div>
  )
}
