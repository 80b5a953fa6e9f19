/*
 * Shows one claim read-only beside the list: protocol, product and status, the reported defect, a
 * list of facts, then inspection notes and resolution where they are filled in. Changing it
 * happens elsewhere; the button below only calls onOpen.
 */
import type { Ref } from 'react'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { formatDate } from '../../../../ui/shell/words/dates'
import { formatQuantity3 } from '../../../../ui/shell/words/formats'
import { plateText } from '../../common/plate'
import { warrantyStatusText } from '../../common/workshop'
import type { ListedWarranty } from '../../main/workshop/warranties/list'
import { type Fact, Facts } from '../list/Facts'

/**
 * Empty parts are dropped before joining: without a plate, make Fiat and model Uno give "Fiat •
 * Uno". Only when all three are empty does the fallback text appear. The table's customer column
 * uses this as well.
 */
export const vehicleOf = ({ plate, make, model }: ListedWarranty): string =>
  [plateText(plate), make, model].filter(Boolean).join(' • ') || 'Sem veículo'

/** What is known of one claim, and what became of the part. */
export function ChosenWarranty({
  warranty,
  corner,
  onOpen,
}: {
  warranty: ListedWarranty
  /**
   * Belongs to the caller and is passed on to the button, so the screen around can reach that
   * element.
   */
  corner: Ref<HTMLButtonElement>
  onOpen(): void
}) {
  const { status, stock_returned_at: returned, exchange_blocked: blocked } = warranty
  // The last two facts depend on the claim's state. A blocked exchange shows its reason, or a
  // plain "Sim" where none was written; one that is not blocked gives null. The return date is
  // formatted only when there is one.
  const known: Fact[] = [
    ['Cliente', warranty.customer_name || 'Consumidor'],
    ['Veículo', vehicleOf(warranty)],
    ['Venda / cupom', warranty.sale_number],
    ['Fornecedor', warranty.supplier_name],
    ['Quantidade', formatQuantity3(warranty.quantity)],
    ['De volta ao estoque', returned && formatDate(returned)],
    ['Troca bloqueada', blocked ? warranty.block_reason || 'Sim' : null],
  ]
  return (
    <>
      <section className="aside" aria-label="Garantia escolhida">
        <Head
          above={warranty.protocol}
          title={warranty.product_name ?? '—'}
          below={<Tag type={status === 'approved' ? 'success' : undefined}>{warrantyStatusText(status)}</Tag>}
        />
        <p className="parts-words">{warranty.defect_description}</p>
        <Facts of={known} />
        {[warranty.inspection_notes, warranty.resolution].filter(Boolean).map(words => (
          <p key={words} className="parts-words">
            {words}
          </p>
        ))}
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={onOpen}>
        Abrir
      </NextStep>
    </>
  )
}
