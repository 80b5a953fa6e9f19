import type { ReactNode } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { daysOf, PeriodField } from './period/PeriodField'
import type { Figures } from './use-figures'

/** What the page answers, for the days that its last words name. */
export const Question = ({
  words,
  figures,
  children,
}: {
  words: string
  figures: Figures
  /** What can be done with the answer. */
  children?: ReactNode
}) => (
  <header className="question">
    <h1>{words}</h1>
    <PeriodField of={figures} />
    {children}
  </header>
)

/** Whose days the figures are, or why they are not there yet. */
export function FiguresState({ of: { found, loading, error, reload } }: { of: Figures }) {
  if (error)
    return (
      <small role="alert" className="loss">
        Não foi possível atualizar os indicadores.{' '}
        <Button look="ghost" onClick={reload}>
          Tentar novamente
        </Button>
      </small>
    )
  return (
    <small className="quiet" role="status">
      {loading ? 'Atualizando os indicadores…' : found && `${found.dataScopeLabel} • ${daysOf(found.period)}`}
    </small>
  )
}
