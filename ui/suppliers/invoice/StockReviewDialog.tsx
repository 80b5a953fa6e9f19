/*
 * Shows the plan for a stock update row by row and lets the user confirm it or go back. The plan
 * comes ready within the review; nothing is reckoned again here, the rows are only sorted and put
 * into words. Submitting hands that same review to confirm, so what was shown and what is
 * confirmed are one object. closeReview serves both the dialog's own closing and the button that
 * goes back.
 */
import type { InvoiceStockRow } from '../../../common/purchasing/stock'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Tag } from '../../shell/kit/figures/Tag'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { formatQuantity3 } from '../../shell/words/formats'
import type { OpenInvoice, StockReview } from './use-invoice'

/**
 * Used as the tag beside the name for each action but 'existing', and as the note of a row that
 * has nothing else to tell.
 */
const actions: Record<InvoiceStockRow['action'], string> = {
  existing: 'Vínculo conferido',
  restored: 'Recuperar cadastro',
  created: 'Criar produto',
  linked: 'Vincular ao existente',
}

const columns: Column<InvoiceStockRow>[] = [
  {
    key: 'name',
    label: 'Produto',
    // An 'existing' row gets no tag, so the tags mark just the products whose record or link will
    // change.
    cell: row => (
      <span className="two">
        <span>
          {row.name} {row.action !== 'existing' && <Tag type="warning">{actions[row.action]}</Tag>}
        </span>
        <small className="quiet">{notesOf(row)}</small>
      </span>
    ),
  },
  { key: 'before', label: 'Saldo atual', number: true, cell: ({ before }) => formatQuantity3(before) },
  {
    key: 'applied',
    label: 'Entrada já lançada',
    number: true,
    cell: ({ previousApplied }) => formatQuantity3(previousApplied),
  },
  { key: 'delta', label: 'Ajuste da entrada', number: true, cell: ({ delta }) => signed(delta) },
  {
    key: 'after',
    label: 'Saldo final do produto',
    number: true,
    // finalStock belongs to the product and not to this row, so it need not equal before plus
    // delta when several lines share a product.
    cell: ({ finalStock }) => <b className={finalStock < 0 ? 'loss' : undefined}>{formatQuantity3(finalStock)}</b>,
  },
]

/**
 * A row with delta 0 still counts if its product is created, restored or linked, or if a negative
 * balance is corrected.
 */
const moves = ({ action, delta, correction }: InvoiceStockRow): boolean =>
  action !== 'existing' || delta !== 0 || correction !== 0

/**
 * Only a quantity above zero gets a plus; 0 stays without a sign.
 */
const signed = (quantity: number): string => `${quantity > 0 ? '+' : ''}${formatQuantity3(quantity)}`

/**
 * Several notes can hold at once: a restored product with a correction of 10 gets the sentence
 * with +10 and then the one on kept prices.
 */
function notesOf({ action, correction, groupQuantity, alreadyCorrected }: InvoiceStockRow): string {
  const notes = [
    correction !== 0 &&
      `Correção do negativo: ${signed(correction)}. Quantidade da nota para este saldo: ${formatQuantity3(groupQuantity)}.`,
    action === 'created' && 'Produto novo: confira o preço de venda no cadastro antes de vender.',
    action === 'restored' &&
      'Preço de venda e saldo anteriores preservados; apenas a diferença da entrada será aplicada.',
    alreadyCorrected && 'A correção do negativo desta nota já foi aplicada e não será repetida.',
  ].filter(Boolean)
  // With no note left the join is empty, and the action's own words stand in: an unchanged
  // 'existing' row reads "Vínculo conferido".
  return notes.join(' ') || actions[action]
}

/** Each balance as it will be. Confirmed is exactly what stands here, or nothing. */
export function StockReviewDialog({ review, invoice }: { review: StockReview; invoice: OpenInvoice }) {
  // While busy is set, going back is disabled as well, so the review cannot be dropped by that
  // button during the confirmation.
  const { busy, closeReview, confirm } = invoice
  // The counts in the foot come from the plan and are not counted from the rows.
  const { rows, restoredProducts, createdProducts, linkedProducts, negativeCorrections } = review.plan
  const counts = [
    [restoredProducts, 'recuperar'],
    [createdProducts, 'criar'],
    [linkedProducts, 'vincular'],
    [negativeCorrections, 'corrigir negativo'],
  ] as const
  // Whoever confirms three hundred lines looks at those that move something.
  const sorted = [...rows.filter(moves), ...rows.filter(row => !moves(row))]
  return (
    <Dialog
      title="Conferir atualização da nota"
      extraWide
      className="stock-review"
      initialFocus='[type="submit"]'
      busy={!!busy}
      onClose={closeReview}
      onSubmit={() => confirm(review)}
      actions={
        <>
          <p className="quiet">{counts.map(([count, what]) => `${count} ${what}`).join(' • ')}</p>
          <Button disabled={!!busy} onClick={closeReview}>
            Voltar e revisar
          </Button>
          <Button look="primary" type="submit" busy={busy === 'confirm'}>
            Confirmar atualização
          </Button>
        </>
      }
    >
      <p className="quiet">
        A confirmação aplica todos os itens abaixo juntos. Se o estoque mudar durante a conferência, será necessário
        atualizar a prévia.
      </p>
      <Table columns={columns} rows={sorted} rowKey={({ itemId }) => itemId} />
    </Dialog>
  )
}
