import { type Fields, idOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { formatQuantity3 } from '../../shell/words/formats'
import type { Candidates } from './use-candidates'

/** What hangs under the field while somebody searches. */
export function ContainerResults({
  id,
  found,
  onPick,
}: {
  id: string
  found: Candidates
  onPick(container: Fields): void
}) {
  const { rows, total, page, pages, busy, error, more, again } = found
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press between the buttons leaves the focus where it is.
    <div className="popup lookup-list" onMouseDown={event => event.preventDefault()}>
      <small className="quiet" role="status">
        {busy
          ? 'Buscando produtos…'
          : error
            ? 'Busca indisponível'
            : `${total} produto(s) encontrado(s) • ${rows.length} exibido(s)`}
      </small>
      <div
        id={id}
        role="listbox"
        aria-label="Produtos para vincular como vasilhame"
        aria-busy={busy || undefined}
        className="menu"
      >
        {rows.map(row => (
          <button key={idOf(row.id)} type="button" role="option" aria-selected={false} onClick={() => onPick(row)}>
            <span className="two">
              {textOf(row.name)}
              <small className="quiet">
                {[`Cód. ${row.id}`, textOf(row.sku), textOf(row.barcode)].filter(Boolean).join(' • ')}
              </small>
            </span>
            <span className="amount">
              {formatQuantity3(row.stock)} {textOf(row.unit) || 'UN'}
            </span>
          </button>
        ))}
      </div>
      {error && (
        <div role="alert">
          <p>{error}</p>
          <Button onClick={again}>Tentar novamente</Button>
        </div>
      )}
      {!busy && !error && !rows.length && <p>Nenhum produto encontrado. Tente outro nome ou código.</p>}
      {page < pages && (
        <Button look="ghost" disabled={busy || error !== ''} onClick={more}>
          {busy ? 'Carregando…' : 'Mostrar mais produtos'}
        </Button>
      )}
    </div>
  )
}
