/*
 * Lets somebody decide which record of the receiving company the goods of one line belong to. It
 * searches that company's products as one types and hands the chosen id to its caller, who asks
 * for a new plan and closes the dialog. While any action of the screen runs, the choices and the
 * buttons are locked, so that a second choice cannot overtake the first.
 */
import { useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { Dialog } from '../../../../ui/shell/kit/dialogs/Dialog'
import { SearchInput } from '../../../../ui/shell/kit/fields/SearchInput'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { useRequest } from '../../../../ui/shell/request'
import { useDebouncedValue } from '../../../../ui/shell/use-debounced-value'
import { formatQuantity6 } from '../../../../ui/shell/words/formats'
import type { PlannedLine } from '../../main/transfers/receive'
import { isFound } from '../catalog/rows'
import type { Branches } from '../frame/use-branches'

/** Which of this company's products has arrived; or none, and a new one is made. */
export function ChooseProduct({
  screen,
  line,
  onChosen,
  onClose,
}: {
  screen: Branches
  line: PlannedLine
  /**
   * Gets the id of an existing product, or 0 for a new record, the same mark that `matches` uses.
   */
  onChosen(productId: number): void
  onClose(): void
}) {
  const { own, busy, failure } = screen
  // The barcode is the closest guess and is tried first. `||` lets an empty barcode fall through
  // to the name, which `??` would not do.
  const [search, setSearch] = useState(line.barcode || line.name)
  // The search runs in the own company, where the goods arrive, and not in the one that sent them.
  // It follows the typing only after 200 ms of rest, so that not every key sends a request.
  const answer = useRequest('branches:search', {
    tenantId: own,
    kind: 'products',
    search: useDebouncedValue(search, 200),
  })
  // No answer yet, or one that `isFound` turns down, gives an empty list.
  const found = isFound(answer.data) ? answer.data.rows : []
  const waits = busy !== ''
  // A product with a `reason` stays visible but cannot be pressed, and the reason takes the place
  // of its barcode. The notice shows a failed match before a failed search, since both can be
  // there at once.
  return (
    <Dialog
      title="Escolher produto no destino"
      onClose={onClose}
      busy={waits}
      actions={
        <>
          <Button onClick={onClose} disabled={waits}>
            Voltar
          </Button>
          <Button onClick={() => onChosen(0)} disabled={waits}>
            Criar cadastro novo
          </Button>
        </>
      }
    >
      <p className="quiet">
        {[line.name, line.variantName].filter(Boolean).join(' / ')} • {line.unit}
      </p>
      <SearchInput
        label="Pesquisar produto no destino"
        placeholder="Nome ou código no destino"
        value={search}
        onChange={setSearch}
      />
      <Notice type="error">{(failure.of === 'match' && failure.message) || answer.error}</Notice>
      <div className="menu" aria-busy={answer.busy || undefined}>
        {found.map(product => (
          <MenuEntry
            key={product.id}
            disabled={waits || Boolean(product.reason)}
            small={product.reason || product.barcode || undefined}
            amount={`${formatQuantity6(product.stock ?? 0)} ${product.unit}`}
            onClick={() => onChosen(product.id)}
          >
            {product.name}
          </MenuEntry>
        ))}
      </div>
    </Dialog>
  )
}
