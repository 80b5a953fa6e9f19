/*
 * Shows the progress of a copy while it runs and its result afterwards, both from the one `report`
 * that `useCopy` replaces after each batch. Closing the result clears that report, and with it the
 * whole block. Refused records are listed by name with the reason, from which a leading name is
 * cut off.
 */
import { ChevronDown, X } from 'lucide-react'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import type { Copy, CopyReport as Report } from './use-copy'

/** How far a copy is, and what it could not take along. */
export function CopyReport({ copy, report }: { copy: Copy; report: Report }) {
  // `done` counts refused records as well as copied ones, so a copy can be complete and still have
  // errors. `error` is something else: the failure that ended the run early.
  const { done, total, created, reused, errors, error } = report
  // Moves by batches of 25: of 60 records it shows 0, 25, 50 and 60 when each one is answered for.
  if (copy.copying)
    return (
      <div className="branch-progress" role="status">
        Copiando cadastros · {done} de {total}
        <progress value={done} max={total} />
      </div>
    )
  // Stopped after the second batch of those 60, `done` is 50 and the title says interrupted. A
  // batch that fails adds nothing to the count.
  return (
    <div className="branch-progress" role="status">
      <p className="two">
        <b>{done === total ? 'Consulta e cópia concluídas' : 'Cópia interrompida — você pode repetir sem duplicar'}</b>
        <small>
          {created} novo(s) · {reused} já vinculado(s) · {errors.length} precisa(m) de revisão. Processados {done} de{' '}
          {total}.
        </small>
      </p>
      <IconButton icon={X} label="Fechar resultado" onClick={copy.closeReport} />
      <Notice type="error">{error}</Notice>
      {errors.length > 0 && (
        <details>
          <summary>
            Ver cadastros que não foram copiados
            <Icon of={ChevronDown} />
          </summary>
          <ul className="entries">
            {errors.map(({ id, name, error }) => (
              <li key={id}>
                <span className="two">
                  {name}
                  <small>{withoutName(error, name)}</small>
                </span>
              </li>
            ))}
          </ul>
        </details>
      )}
    </div>
  )
}

/** A refusal names the product, which stands above it already. */
const withoutName = (error: string, name: string): string =>
  error.startsWith(`${name}: `) ? error.slice(name.length + 2) : error
