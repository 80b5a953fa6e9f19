/*
 * Offers one next step under the list, on the same shortcut whatever it is. Marked customers come
 * first and get the bulk edit, then the chosen customer gets payment or details, and with neither
 * a new customer can be made. The button just calls back to the parent or navigates.
 */
import type { Ref } from 'react'
import { useNavigate } from 'react-router'
import { numberOf } from '../../../common/fields'
import type { CustomerListRow } from '../../../main/customers/list/types'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { useScreenOpen } from '../../shell/layout/shell'
import { nameSought } from '../picker/name-sought'
import { type BulkEdit, changesOf, editText } from './bulk-edit'

const shortcut = 'Ctrl+Enter'

/** The next step with exactly who stands above it. */
export function Corner({
  ref,
  marked,
  edit,
  busy,
  chosen,
  sought,
  onApply,
  onDetail,
  onNew,
}: {
  ref: Ref<HTMLButtonElement>
  marked: number
  edit: BulkEdit
  busy: string
  chosen: CustomerListRow | undefined
  /** Who was looked for and isn't there. */
  sought: string
  onApply(): void
  onDetail(customer: CustomerListRow): void
  onNew(name?: string): void
}) {
  const navigate = useNavigate()
  // Asked before the branches, because hooks must run in the same order on each render.
  const receives = useScreenOpen('/fiados')
  // busy names the work in progress: “edit” shows this button as working, any other name merely
  // disables it.
  if (marked)
    return (
      <NextStep
        ref={ref}
        shortcut={shortcut}
        busy={busy === 'edit'}
        disabled={!!busy}
        hint={editText(changesOf(edit), marked) || 'Escolha ao menos uma alteração.'}
        onClick={onApply}
      >
        Editar em massa
      </NextStep>
    )
  if (chosen) {
    const debt = numberOf(chosen.debt_open)
    // Someone who may not open the debts screen gets the details instead, with a hint that says
    // why if there is a debt. With 80 owed and access, the step is to receive those 80.
    if (debt <= 0 || !receives)
      return (
        <NextStep
          ref={ref}
          shortcut={shortcut}
          hint={debt > 0 ? 'Receber a dívida exige acesso ao financeiro' : 'Ver compras'}
          onClick={() => onDetail(chosen)}
        >
          Detalhes
        </NextStep>
      )
    return (
      <NextStep
        ref={ref}
        shortcut={shortcut}
        total={debt}
        title="Abrir o fiado deste cliente e receber agora"
        onClick={() => navigate(`/fiados?customer=${chosen.id}&pay=1`)}
      >
        Receber dívida
      </NextStep>
    )
  }
  // Taken from the search, so a customer who wasn't found can be created without typing the name
  // again.
  const name = nameSought(sought)
  return (
    <NextStep ref={ref} shortcut={shortcut} hint={name && `com o nome “${name}”`} onClick={() => onNew(name)}>
      Novo cliente
    </NextStep>
  )
}
