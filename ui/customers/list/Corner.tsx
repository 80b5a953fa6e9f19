import type { Ref } from 'react'
import { numberOf } from '../../../common/fields'
import type { CustomerListRow } from '../../../main/customers/list/types'
import { Kbd } from '../../shell/kit/buttons/Kbd'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Total } from '../../shell/kit/figures/Total'
import { hasScreen } from '../links'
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
  ref: Ref<HTMLElement>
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
  if (marked)
    return (
      <NextStep
        ref={ref as Ref<HTMLButtonElement>}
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
    if (debt <= 0)
      return (
        <NextStep
          ref={ref as Ref<HTMLButtonElement>}
          shortcut={shortcut}
          hint="Ver compras"
          onClick={() => onDetail(chosen)}
        >
          Detalhes
        </NextStep>
      )
    if (hasScreen('/fiados'))
      return (
        <a
          ref={ref as Ref<HTMLAnchorElement>}
          className="next pay primary"
          href={`#/fiados?customer=${chosen.id}&pay=1`}
          title="Abrir o fiado deste cliente e receber agora"
        >
          <span>
            Receber dívida
            <Kbd>{shortcut}</Kbd>
          </span>
          <Total of={debt} />
        </a>
      )
    return (
      <button
        type="button"
        ref={ref as Ref<HTMLButtonElement>}
        className="next pay primary"
        title="Ver compras"
        onClick={() => onDetail(chosen)}
      >
        <span>
          Detalhes
          <Kbd>{shortcut}</Kbd>
        </span>
        <Total of={debt} />
      </button>
    )
  }
  // A number is no name.
  const name = /\p{L}/u.test(sought) ? sought : ''
  return (
    <NextStep
      ref={ref as Ref<HTMLButtonElement>}
      shortcut={shortcut}
      hint={name && `com o nome “${name}”`}
      onClick={() => onNew(name)}
    >
      Novo cliente
    </NextStep>
  )
}
