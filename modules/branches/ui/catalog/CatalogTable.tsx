import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { formatQuantity6 } from '../../../../ui/shell/words/formats'
import type { Choice } from './rows'
import type { Catalog } from './use-catalog'

const name: Column<Choice> = {
  key: 'name',
  label: 'Cadastro',
  like: 'Um cadastro com o seu nome',
  cell: ({ name, code, reason, sizes, variantId }) => (
    <span className="two">
      <span>{name}</span>
      <small className={reason ? undefined : 'quiet'}>
        {reason || [code, sizes > 0 && !variantId && `${sizes} variações incluídas`].filter(Boolean).join(' • ')}
      </small>
    </span>
  ),
}

const stock: Column<Choice> = {
  key: 'stock',
  label: 'Estoque atual',
  number: true,
  cell: ({ stock, unit, available }) => (
    <span className="two">
      <span>
        {formatQuantity6(stock)} {unit}
      </span>
      {available !== stock && <small className="quiet">Disponível: {formatQuantity6(available)}</small>}
    </span>
  ),
}

const phone: Column<Choice> = { key: 'phone', label: 'Contato', cell: row => row.phone || '—' }

/** Lines to choose from; those that can't go to another company say why and have no box. */
export function CatalogTable({ catalog, disabled }: { catalog: Catalog; disabled: boolean }) {
  const { rows, mode, kind, source, chosen, choose, loading } = catalog
  const isProducts = kind === 'products'
  const second = isProducts ? { ...stock, label: mode === 'copy' ? 'Na origem' : stock.label } : phone

  function select(keys: ReadonlySet<string | number>) {
    const next = new Map(chosen)
    for (const row of rows ?? []) {
      if (!keys.has(row.key)) next.delete(row.key)
      else if (!next.has(row.key)) next.set(row.key, { ...row, quantity: '1' })
    }
    choose(next)
  }

  function take(row: Choice) {
    if (disabled || row.reason) return
    if (mode === 'stock') catalog.count(row.key)
    // Its amount may have been typed: it is led to, not taken out.
    if (mode === 'stock' && chosen.has(row.key)) return
    const next = new Map(chosen)
    if (!next.delete(row.key)) next.set(row.key, { ...row, quantity: '1' })
    choose(next)
  }

  return (
    <div className="rows fixed branch-catalog" aria-busy={loading || undefined}>
      <Table
        columns={[{ ...name, label: isProducts ? 'Produto / variações' : 'Cadastro' }, second]}
        rows={rows}
        rowKey={({ key }) => key}
        rowName={row => row.name}
        allName="Selecionar esta página"
        // The arrow keys only go by; what they come to is no choice yet.
        onRest={() => {}}
        onTap={take}
        onOpen={take}
        selectable={({ reason }) => !disabled && !reason}
        selected={new Set(chosen.keys())}
        onSelect={select}
        empty={
          source ? (
            <EmptyState title="Nenhum resultado." text="Altere a busca ou a categoria." />
          ) : (
            <EmptyState
              title="Escolha uma loja vinculada para consultar os cadastros."
              text="Primeiro vincule as empresas na aba Lojas vinculadas e aceite o convite na outra empresa."
            />
          )
        }
      />
    </div>
  )
}
