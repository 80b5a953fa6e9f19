/*
 * Draws the card that identifies a cash session before it is closed: company, register,
 * responsible person, opening time, elapsed time and shift. Session data comes first and the
 * signed-in operator only fills gaps, so somebody else's session still shows its own holder. The
 * card keeps no state and runs no timer; its times move on only when it is rendered again.
 */
import type { OperatorView } from '../../../common/people/operator'
import { roleLabels } from '../../../common/people/roles'
import type { CashSession } from '../../../common/selling/cash'
import { operatorShift } from '../../access/shifts/work-shift-table'
import type { Branding } from '../../shell/appearance/branding'
import { Head } from '../../shell/kit/figures/Head'
import { Initials } from '../../shell/kit/figures/Initials'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { formatDateTimeShort } from '../../shell/words/dates'
import { labelOf } from '../../shell/words/labels'
import { formatSessionElapsed } from './times'

/** What the card reads of a session, of this till or of another one. */
export type CardSession = Partial<
  Pick<CashSession, 'operator_name' | 'operator_role' | 'work_shift' | 'shift_start' | 'shift_end'>
> & {
  register_alias?: string
  register_code?: string
  /**
   * May be missing or null, and is handed on that way to the date and elapsed time formatters.
   */
  opened_at?: string | null
}

export type CashSessionCardProps = {
  session: CardSession | null | undefined
  operator: Partial<Pick<OperatorView, 'name' | 'username' | 'role'>>
  branding: Partial<Pick<Branding, 'tradeName' | 'pdvName' | 'logoUrl'>>
  /**
   * Used for both the closing time and the elapsed time, so the two agree. Left out, it is the
   * moment of each render; pass a fixed date to hold both still.
   */
  now?: Date
  /** An administrator closes it, maybe somebody else's. */
  administrator?: boolean
  /** Without the head that names the company. */
  compact?: boolean
}

/**
 * Takes candidates in order of preference and uses the first that is not empty. A role without a
 * known label is shown as it is stored, and the general word for an employee appears only when no
 * role is given.
 */
export const roleName = (...roles: (string | null | undefined)[]): string => {
  const role = roles.find(Boolean)
  return role ? (labelOf(roleLabels, role) ?? role) : 'Funcionário'
}

/** Whose session it is, at which till, since when: what the person who counts must recognise. */
export function CashSessionCard({
  session,
  operator,
  branding,
  now = new Date(),
  administrator = false,
  compact = false,
}: CashSessionCardProps) {
  // Without a session there is nobody to identify, so nothing is drawn, not even the company head.
  if (!session) return null
  const company = branding.tradeName || branding.pdvName || 'QuorvoOnline'
  // The alias wins over the code, and the code gets a prefix: code 2 without an alias reads "Caixa
  // 2". The inner empty text keeps a missing code from producing a prefix with nothing after it.
  const register =
    session.register_alias || (session.register_code ? `Caixa ${session.register_code}` : '') || 'Caixa local'
  // Empty text is passed over like a missing value, so a blank name in the session falls through
  // to the operator's name and then the username.
  const name = session.operator_name || operator.name || operator.username || 'Operador'
  // Worked out from the session alone, not from the operator who is closing it.
  const shift = operatorShift(session)

  return (
    <section className="cash-card">
      <Head above="FECHAMENTO DE CAIXA" title={company} below={register}>
        <img
          src={branding.logoUrl || './favicon.svg'}
          alt={branding.logoUrl ? `Logo ${company}` : ''}
          width={compact ? 32 : 40}
        />
      </Head>
      <div className="bill">
        <div>
          <Initials of={name} />
          <p className="two">
            <small>RESPONSÁVEL PELO TURNO</small>
            <strong>{name}</strong>
            <small>{roleName(session.operator_role, operator.role)}</small>
          </p>
          <Tag>{administrator ? 'ADMINISTRADOR' : 'PRÓPRIO CAIXA'}</Tag>
        </div>
      </div>
      <dl className="bill">
        <Line name="ABERTO EM">{formatDateTimeShort(session.opened_at)}</Line>
        <Line name="FECHANDO EM">{formatDateTimeShort(now)}</Line>
        <Line name="TEMPO ABERTO">{formatSessionElapsed(session.opened_at, now)}</Line>
        <Line name="TURNO">
          {shift.label} • {shift.start} às {shift.end}
        </Line>
      </dl>
    </section>
  )
}
