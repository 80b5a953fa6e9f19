import type { EarlierEntry } from '../../../../common/purchasing/review'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRequest } from '../../../shell/request'

/** The invoice is there already: what correcting it does, or that money was paid for it and it can't be done so. */
export function CorrectionNotice({ earlier: { id, hasInvoice } }: { earlier: EarlierEntry }) {
  const detail = useRequest('fiscal:purchase:detail', { id: hasInvoice ? id : 0 })
  const isPaid = detail.data?.payables.some(({ status, paid_amount }) => status === 'paid' || paid_amount > 0)
  if (isPaid)
    return (
      <Notice type="error">
        Esta nota possui conta paga ou parcialmente paga. Abra os detalhes e atualize os itens sem excluir o histórico
        financeiro.
      </Notice>
    )
  return (
    <Notice type="warning">
      <b>Esta nota já existe — você está no modo Atualizar entrada.</b> Ao confirmar, o sistema estorna somente a
      entrada anterior, recria os vínculos e as contas abertas e aplica a diferença sem duplicar estoque. Contas já
      pagas ficam protegidas.
    </Notice>
  )
}
