import type { ListedReturnable } from '../../../main/returns/containers/list'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import type { ApartItem, StoredReturn } from '../list/returns'

/** What is done on the returns screen, one thing at a time. */
export type ReturnsDialog =
  | { kind: 'sale' | 'stock' }
  | { kind: 'container'; row: ListedReturnable }
  | { kind: 'cancel'; entry: StoredReturn }
  | { kind: 'quarantine'; item: ApartItem }

export type ShowDialog = (dialog: ReturnsDialog) => void

export type ReturnsDialogProps = {
  onClose(): void
  /** Something has changed; the message says what. */
  onDone(message: string, type?: NoticeType): void
}
