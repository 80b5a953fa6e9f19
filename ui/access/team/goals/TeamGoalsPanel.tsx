/*
 * Shows the team's goals for a chosen month, either as a small block for the person selling or as
 * the full ranking with search, pages, export and editing. The full view loads the month through
 * `useTeamMonth`, ranks one kind of people, then narrows that list by person and search before
 * cutting it into pages. What the loaded team permits decides whether the leader, history, report
 * and editor are offered. A save replaces the loaded month and tells other listeners to read
 * theirs anew.
 */
import '../../../../assets/styles/team.css'
import { Download, FileText, RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { type GoalMetric, type MemberKind, ranked, type TeamRow } from '../../../../common/people/team-goals'
import { foldSearchText } from '../../../../common/text'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { DateInput } from '../../../shell/kit/fields/DateInput'
import { Field } from '../../../shell/kit/fields/Field'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { Head } from '../../../shell/kit/figures/Head'
import { Loading } from '../../../shell/kit/lists/Loading'
import { Notice } from '../../../shell/kit/notices/Notice'
import type { notify } from '../../../shell/kit/notices/notify'
import { firePageEvent } from '../../../shell/page-events'
import { currentMonth } from '../../../shell/words/dates'
import { GoalEditor } from './GoalEditor'
import { GoalHistory } from './GoalHistory'
import { downloadCsv, goalsCsv, saveGoalsPdf } from './goal-files'
import { MemberGoal } from './MemberGoal'
import { MonthLeader } from './MonthLeader'
import { OwnGoals } from './OwnGoals'
import { reachOf } from './people-names'
import { type TeamMonth, useTeamMonth } from './use-team-month'

export type TeamGoalsProps = {
  /** Only the goals of the person at the till and of the sale's vendor, small. */
  compact?: boolean
  /**
   * Used by the compact form alone; the full view isn't given it.
   */
  vendorId?: number | null
  /** Another operator sees other people. */
  operatorKey?: string
  /** Which people are shown first. */
  kind?: MemberKind
  /** One person alone, such as "user:ana". */
  subject?: string
  /** Given, it also tells who reached their goal. */
  notify?: typeof notify
}

/**
 * Applies to the cards on screen. The exports take the whole filtered list.
 */
const pageSize = 12

/** The month's goals: who sold what, how far that is, and what is left to do. */
export function TeamGoalsPanel({ compact, vendorId, ...panel }: TeamGoalsProps) {
  // Two components instead of one with a branch inside, so each runs its own hooks and the compact
  // form never sets up the ranking's state.
  return compact ? <OwnGoals operatorKey={panel.operatorKey} vendorId={vendorId} /> : <Goals {...panel} />
}

/**
 * The given kind is just the starting choice: after mounting, the select decides, and a changed
 * prop is not followed. A subject is followed, and hides the tools, pages and history.
 */
function Goals({ operatorKey, kind: firstKind = 'user', subject = '', notify }: TeamGoalsProps) {
  // Passed as a function, so React calls it once at mount. A panel left open past the end of a
  // month stays on the month it began with.
  const [month, setMonth] = useState(currentMonth)
  // The error is shared: a failed PDF report is written into it too, and the next successful load
  // clears it.
  const { team, setTeam, error, setError, load } = useTeamMonth(month, operatorKey)
  const [kind, setKind] = useState(firstKind)
  const [metric, setMetric] = useState<GoalMetric>('amount')
  const [search, setSearch] = useState('')
  const [page, setPage] = useState(1)
  // Keeps the row as it was when the button was pressed; `null` means that no editor is open.
  const [editing, setEditing] = useState<TeamRow | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list begins at its first page.
  useEffect(() => setPage(1), [month, kind, search, subject])
  useAchievements(team, notify)

  // Folded in the same way as the names below, so that both sides are compared in one form. An
  // empty search matches everybody.
  const wanted = foldSearchText(search)
  // Ranking comes before filtering, so places hold within the whole kind: somebody in 7th place is
  // still 7th when a search leaves them alone on the list. Filtering first would make everyone
  // found look like a leader. Until the team has loaded the list is empty.
  const list = ranked(team?.rows.filter(row => row.kind === kind) ?? [], metric).filter(
    ({ row }) => (!subject || row.key === subject) && foldSearchText(row.name).includes(wanted),
  )
  const rows = list.map(({ row }) => row)
  // Never below 1, so an empty list reads as page 1 of 1. With 25 people, 25 / 12 is rounded up to
  // 3 pages.
  const pages = Math.max(1, Math.ceil(list.length / pageSize))
  // A refresh may shorten the list without the page being reset. With page 3 chosen and 20 people
  // left, page 2 is shown instead of an empty one. The buttons count from this value, so a single
  // click always moves.
  const shownPage = Math.min(page, pages)

  return (
    <section className="goals">
      <Head
        above="EQUIPE • METAS MENSAIS"
        title="Metas e resultados da equipe"
        below="Valor vendido, pedidos e evolução de cada pessoa."
      >
        <span className="team-actions">
          <DateInput className="input" type="month" aria-label="Mês de referência" value={month} onDate={setMonth} />
          <Button look="ghost" icon={RefreshCw} onClick={load}>
            Atualizar
          </Button>
        </span>
      </Head>
      <Notice type="error">{error}</Notice>
      {!team && !error && <Loading title="Carregando metas…" />}
      {team && (
        <>
          {!subject && team.canManage && <MonthLeader team={team} />}
          {!subject && (
            <div className="fields goal-tools">
              <Field label="Equipe">
                <select className="input" value={kind} onChange={({ target }) => setKind(target.value as MemberKind)}>
                  <option value="user">Funcionários / operadores</option>
                  <option value="vendor">Vendedores</option>
                </select>
              </Field>
              <Field label="Ordenar por">
                <select
                  className="input"
                  value={metric}
                  onChange={({ target }) => setMetric(target.value as GoalMetric)}
                >
                  <option value="amount">Valor vendido</option>
                  <option value="orders">Número de pedidos</option>
                  <option value="progress">Conclusão da meta</option>
                </select>
              </Field>
              <Field label="Buscar pessoa">
                <SearchInput
                  label="Buscar pessoa"
                  placeholder="Nome do funcionário ou vendedor"
                  value={search}
                  onChange={setSearch}
                />
              </Field>
            </div>
          )}
          {rows.length ? (
            <ul className="goal-list">
              {list.slice((shownPage - 1) * pageSize, shownPage * pageSize).map(({ place, row }) => (
                <MemberGoal key={row.key} place={place} row={row} onEdit={team.canEdit ? setEditing : undefined} />
              ))}
            </ul>
          ) : (
            <p className="quiet">Nenhum cadastro encontrado para este filtro.</p>
          )}
          {!subject && (
            <div className="tools">
              <p>
                {list.length} pessoa(s) · página {shownPage} de {pages}
              </p>
              <Button look="ghost" disabled={shownPage === 1} onClick={() => setPage(shownPage - 1)}>
                Anterior
              </Button>
              <Button look="ghost" disabled={shownPage === pages} onClick={() => setPage(shownPage + 1)}>
                Próxima
              </Button>
              <Button icon={Download} onClick={() => downloadCsv(goalsCsv(rows), `metas-${month}.csv`)}>
                Exportar ranking
              </Button>
              {team.canManage && (
                <Button
                  icon={FileText}
                  onClick={() =>
                    saveGoalsPdf(team, kind, rows).catch(failure =>
                      setError(errorMessage(failure, 'Não foi possível salvar o relatório.')),
                    )
                  }
                >
                  Salvar relatório PDF
                </Button>
              )}
            </div>
          )}
          {team.canManage && !subject && <GoalHistory team={team} kind={kind} onMonth={setMonth} />}
          <small className="quiet">
            {reachOf(team, kind)} {team.rule}
            {team.canManage && !team.canEdit && ' Defina as metas e os vínculos no Host com um administrador.'}
          </small>
          {editing && (
            <GoalEditor
              row={editing}
              team={team}
              onClose={() => setEditing(null)}
              onSaved={next => {
                // The answer to the save is a whole month, so the new figures are in sight without
                // waiting for another load.
                setTeam(next)
                setEditing(null)
                // Every mounted `useTeamMonth` loads again on this event, this panel's own
                // included. That newer load also makes an answer still under way from before the
                // save be discarded, so it can't bring the old goal back.
                firePageEvent('quorvo:team-changed')
                notify?.('Meta mensal e vínculo salvos.')
              }}
            />
          )}
        </>
      )}
    </section>
  )
}

/** Each goal that was reached is told once to each operator. Nothing depends on it. */
function useAchievements(team: TeamMonth | undefined, tell: typeof notify | undefined) {
  // Runs when the team object or the callback changes. Polls with equal figures keep the object,
  // but a caller that passes a new function on each render would cause a request each time.
  useEffect(() => {
    // Spares the request without a callback, for any month but the current one, and while nobody
    // has reached a goal.
    if (!tell || team?.month !== currentMonth() || !team.rows.some(({ reached }) => reached)) return
    // Who has already been told is not tracked here: an empty answer simply shows nothing. All
    // messages go out as one text, and a failure is swallowed because the goals themselves are
    // unaffected.
    rendererApi.invoke('team:achievements').then(
      notices => {
        // A new message takes the place of the one before it.
        if (notices.length) tell(notices.map(({ message }) => message).join('\n'), 'success')
      },
      () => {},
    )
  }, [team, tell])
}
