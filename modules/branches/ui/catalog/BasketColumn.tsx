import { X } from 'lucide-react'
import { type Ref, type RefObject, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { Resting } from '../frame/Parts'
import type { Branches } from '../frame/use-branches'
import { BasketLine } from './BasketLine'
import { quantityOf } from './rows'
import type { Catalog, Chosen } from './use-catalog'

const mostLines = 200

/** The goods that will leave for the other company, or that it is asked for. Nothing moves before both have confirmed. */
export function BasketColumn({
  screen,
  catalog,
  search,
  corner,
}: {
  screen: Branches
  catalog: Catalog
  search: RefObject<HTMLInputElement | null>
  corner: Ref<HTMLButtonElement>
}) {
  const { found: overview, run, busy, failure } = screen
  const { source, isOwn, linked, destination, chosen, choose } = catalog
  const [note, setNote] = useState('')
  const rows = [...chosen.values()]
  const other = isOwn ? destination : source
  const nameOf = (id: string) => catalog.companies.find(company => company.id === id)?.name ?? ''

  const edit = (row: Chosen, quantity: string) => choose(new Map(chosen).set(row.key, { ...row, quantity }))
  const create = () =>
    run('create', async () => {
      const { id } = await rendererApi.invoke('branches:create', {
        ...{ other, note },
        requestId: catalog.requestId(),
        kind: isOwn ? 'transfer' : 'request',
        lines: rows.map(({ productId, variantId, quantity }) => ({
          productId,
          variantId,
          quantity: quantityOf(quantity),
        })),
      })
      choose(new Map())
      setNote('')
      return id
    }).then(id => {
      if (!id) return
      screen.load()
      screen.show('transfers')
      screen.openTransfer(id)
    })

  const step = isOwn ? 'Preparar saída' : 'Pedir estoque para minha loja'
  const missing = !overview?.isHost
    ? 'Transfira no computador Host desta empresa.'
    : !other
      ? 'Primeiro vincule as empresas.'
      : rows.length > mostLines
        ? 'Mostrando 200 itens. Transferências de estoque aceitam até 200 por remessa.'
        : ''
  return (
    <>
      {rows.length ? (
        <section className="aside branch-basket" aria-label="Itens da transferência">
          <Head
            above={isOwn ? `De ${nameOf(source)}` : `De ${nameOf(source)} para ${overview?.companyName}`}
            title={`${rows.length} item(ns)`}
            below="A origem confirma a saída; o destino confere e confirma a entrada."
          >
            <IconButton icon={X} label="Limpar seleção" onClick={() => choose(new Map())} />
          </Head>
          {isOwn && (
            <Field label="Para onde vai">
              <select
                className="input"
                value={destination}
                onChange={event => catalog.setDestination(event.target.value)}
              >
                {linked.map(({ id, name }) => (
                  <option key={id} value={id}>
                    {name}
                  </option>
                ))}
              </select>
            </Field>
          )}
          <ul className="entries">
            {rows.slice(0, mostLines).map(row => (
              <BasketLine
                key={row.key}
                row={row}
                asked={catalog.counted?.key === row.key ? catalog.counted : undefined}
                busy={busy !== ''}
                onEdit={quantity => edit(row, quantity)}
                onDone={() => search.current?.select()}
                onRemove={() => catalog.drop(row.key)}
              />
            ))}
          </ul>
          <Field label="Observação da transferência">
            <input
              className="input"
              maxLength={1000}
              value={note}
              onChange={event => {
                setNote(event.target.value)
                catalog.forgetRequest()
              }}
            />
          </Field>
          <Notice type="error">{failure.of === 'create' && failure.message}</Notice>
        </section>
      ) : (
        <Resting screen={screen}>
          <p className="quiet">Selecione os produtos e informe quanto sairá da origem.</p>
        </Resting>
      )}
      <NextStep
        ref={corner}
        shortcut={isOwn ? 'Ctrl+Enter' : undefined}
        busy={busy === 'create'}
        disabled={!rows.length || missing !== '' || busy !== ''}
        hint={
          missing || (rows.length ? `para ${isOwn ? nameOf(destination) : overview?.companyName}` : 'Escolha produtos.')
        }
        onClick={create}
      >
        {step}
      </NextStep>
    </>
  )
}
