import { CopyPlus, UsersRound, X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import type { Branches } from '../frame/use-branches'
import { CopyReport } from './CopyReport'
import { type Kind, kindNames } from './rows'
import type { Catalog } from './use-catalog'
import type { Copy } from './use-copy'

type Plan = { ids: readonly number[]; source: string; kind: Kind }

/** What will be copied into this company, and how far a copy is. */
export function CopyColumn({
  screen,
  catalog,
  copy,
  corner,
}: {
  screen: Branches
  catalog: Catalog
  copy: Copy
  corner: Ref<HTMLButtonElement>
}) {
  const { found: overview, run, busy, failure } = screen
  const { source, kind, query, chosen, choose, found } = catalog
  const [plan, setPlan] = useState<Plan>()
  const from = catalog.companies.find(({ id }) => id === source)?.name ?? ''
  const closed = !overview?.isHost || !source || busy !== '' || copy.copying

  const prepare = (of: Kind, scope: 'all' | 'filter') =>
    run('plan', async () => {
      const { ids } = await rendererApi.invoke('branches:copyPlan534', {
        ...{ source, kind: of, scope },
        search: query.search,
        category: query.category,
      })
      if (!ids.length) throw new Error('Nenhum cadastro encontrado para copiar.')
      setPlan({ ids, source, kind: of })
    })
  const rows = [...chosen.values()]

  return (
    <>
      <section className="aside branch-basket" aria-label="Copiar e vincular cadastros">
        <Head
          above={from && `${from} → ${overview?.companyName}`}
          title={rows.length ? `${rows.length} selecionado(s)` : 'Copiar e vincular cadastros'}
          below="Estoque, dívidas e créditos não vão junto. O que já está vinculado fica como está."
        >
          {rows.length > 0 && (
            <IconButton icon={X} label="Limpar seleção" disabled={copy.copying} onClick={() => choose(new Map())} />
          )}
        </Head>
        {overview && !overview.isHost && <Notice>Faça cópias de cadastros no computador Host desta empresa.</Notice>}
        <Notice type="error">{failure.of === 'plan' && failure.message}</Notice>
        {copy.report && <CopyReport copy={copy} report={copy.report} />}
        {rows.length > 0 && !copy.copying ? (
          <ul className="entries">
            {rows.slice(0, 200).map(row => (
              <li key={row.key}>
                <span className="two grow">
                  {row.name}
                  <small className="quiet">{row.code}</small>
                </span>
                <IconButton
                  icon={X}
                  label={`Remover ${row.name}`}
                  onClick={() => {
                    const next = new Map(chosen)
                    next.delete(row.key)
                    choose(next)
                  }}
                />
              </li>
            ))}
          </ul>
        ) : (
          <div className="menu">
            <MenuEntry
              icon={CopyPlus}
              disabled={closed}
              small="Cadastro completo e variações. Estoque novo começa em zero."
              onClick={() => prepare('products', 'all')}
            >
              Copiar todos os produtos
            </MenuEntry>
            <MenuEntry
              icon={UsersRound}
              disabled={closed}
              small="Nome, contato e endereço. Sem transferir dívidas ou créditos."
              onClick={() => prepare('customers', 'all')}
            >
              Copiar todos os clientes
            </MenuEntry>
          </div>
        )}
      </section>
      {copy.copying ? (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          disabled={copy.stops}
          hint={
            copy.stops
              ? 'A cópia será interrompida ao terminar o lote atual.'
              : 'O que já foi salvo permanece vinculado.'
          }
          onClick={copy.stopSoon}
        >
          Parar após este lote
        </NextStep>
      ) : rows.length ? (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          disabled={closed}
          hint={`para ${overview?.companyName}`}
          onClick={() => setPlan({ ids: rows.map(({ productId }) => productId), source, kind })}
        >
          {rows.length === 1 ? 'Copiar 1 selecionado' : `Copiar ${rows.length} selecionados`}
        </NextStep>
      ) : (
        <NextStep
          ref={corner}
          busy={busy === 'plan'}
          disabled={closed || catalog.loading || !found?.total}
          hint={found ? `${found.total} ${kindNames[kind]}` : undefined}
          onClick={() => prepare(kind, 'filter')}
        >
          {query.category ? 'Copiar esta categoria / filtro' : 'Copiar resultados da busca'}
        </NextStep>
      )}
      {plan && (
        <Dialog
          title={`Copiar ${plan.ids.length} ${kindNames[plan.kind]}`}
          onClose={() => setPlan(undefined)}
          onSubmit={() => {
            setPlan(undefined)
            copy.copy(plan)
          }}
          actions={
            <DialogActions cancelLabel="Voltar" onCancel={() => setPlan(undefined)}>
              Confirmar cópia
            </DialogActions>
          }
        >
          <p>
            <b>
              {from} → {overview?.companyName}
            </b>
          </p>
          <p>
            Cadastros novos serão vinculados à origem. Cadastros já vinculados serão reaproveitados. Estoque, dívidas e
            créditos não são transferidos nesta etapa.
          </p>
          <p className="quiet">
            Se um cadastro exigir revisão, ele aparecerá no resultado e os demais continuarão sendo copiados.
          </p>
        </Dialog>
      )}
    </>
  )
}
