import { currency, toCents } from '../../../common/money'
import { Notice } from '../../shell/kit/notices/Notice'

export type SavedReview = {
  name: string
  difference: number
  /** Made here for another register, which hears of it later. */
  remote: boolean
}

/** Stays until it is read: a toast would be gone before the figures are understood. */
export function SavedReviewNotice({ review, onClose }: { review: SavedReview | null; onClose(): void }) {
  if (!review) return null
  return (
    <Notice type="success" onClose={onClose}>
      <b>Conferência salva · {review.name}</b>
      <br />
      {toCents(review.difference)
        ? `Diferença no dinheiro: ${currency(review.difference)}. Registrada no histórico.`
        : 'Dinheiro conferido. As demais formas e observações estão no histórico.'}{' '}
      {review.remote
        ? 'Confirmada no Cloud. A atualização do terminal acontece separadamente.'
        : 'Fechamento original preservado.'}
    </Notice>
  )
}
