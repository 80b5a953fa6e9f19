/*
 * Draws the search field for a sale and, under it, a notice when nothing was found or one button
 * per sale found. The text typed goes into the shared exchange state, and `found` comes back from
 * there once a search has been answered. A press on a row hands its id to `load`, which opens that
 * sale. When new results arrive, the focus moves to the first row.
 */
import { useEffect, useRef } from 'react'
import { textOf } from '../../../common/fields'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { useShell } from '../../shell/layout/shell'
import { formatDayAndTime } from '../../shell/words/dates'
import type { Exchange } from './use-exchange'

export function SaleFinder({ state: { search, setSearch, found, load, busy } }: { state: Exchange }) {
  const { deviceRole } = useShell('deviceRole')
  const list = useRef<HTMLDivElement>(null)
  // Starts with the results already there at mount, so returning to this step with an old list
  // leaves the focus in the field.
  const shown = useRef(found)
  // What was looked for is found: the next Enter opens it.
  useEffect(() => {
    // The buttons are disabled while busy and could not take the focus. Leaving the ref unchanged
    // lets the effect try again once `busy` clears.
    if (busy || shown.current === found) return
    shown.current = found
    list.current?.querySelector('button')?.focus()
  }, [busy, found])
  return (
    <>
      <Field label="Número da venda / cupom">
        <SearchInput
          label="Número da venda / cupom"
          placeholder="Ex.: 1020 ou número impresso no cupom"
          autoFocus
          maxLength={80}
          value={search}
          onChange={setSearch}
        />
      </Field>
      {found?.length === 0 && (
        <p className="quiet" role="status">
          Nenhuma venda encontrada. Digite o número do cupom; vendas de outro computador precisam estar sincronizadas.
          {deviceRole.isOneOfSeveral && ' Peças de uma venda de outro caixa são trocadas nele: o cupom diz qual.'}
        </p>
      )}
      {!!found?.length && (
        <div ref={list} className="menu found-sales" aria-busy={!!busy || undefined}>
          {found.map(({ id, number, customer_name, created_at, total }) => (
            <button key={id} type="button" disabled={!!busy} onClick={() => load(id)}>
              <span className="two">
                Venda {number}
                <small>
                  {textOf(customer_name) || 'Consumidor'} • {formatDayAndTime(created_at)}
                </small>
              </span>
              <b>{moneyText(total)}</b>
            </button>
          ))}
        </div>
      )}
    </>
  )
}
