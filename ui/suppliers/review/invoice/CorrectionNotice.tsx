import { paidRefusal } from '../../../../common/purchasing/paid'
import { Notice } from '../../../shell/kit/notices/Notice'

/** The invoice is there already: what correcting it does, or that money was paid for it and it can't be done so. */
export const CorrectionNotice = ({ paid }: { paid: boolean }) =>
  paid ? (
    <Notice type="error">{paidRefusal}</Notice>
  ) : (
    <Notice type="warning">
      <b>Esta nota já existe — você está no modo Atualizar entrada.</b> Ao confirmar, o sistema estorna somente a
      entrada anterior, recria os vínculos e as contas abertas e aplica a diferença sem duplicar estoque. Contas já
      pagas ficam protegidas.
    </Notice>
  )
