import {
  ArrowLeftRight,
  Banknote,
  Boxes,
  ChevronLeft,
  ChevronRight,
  CircleDollarSign,
  CreditCard,
  Eraser,
  FilePlus,
  FileUser,
  type LucideIcon,
  Maximize,
  Minimize,
  NotebookPen,
  PackagePlus,
  QrCode,
  RefreshCw,
  ScanBarcode,
  Search,
  UserSearch,
  Vault,
  Zap,
} from 'lucide-react'
import { type QuickActionId, type QuickActionRow, quickActionRows } from '../../../../common/company/quick-actions'
import { mainMenu } from './menu'

export type QuickAction = QuickActionRow & { Icon: LucideIcon }

/** An action that opens a screen looks like its menu row; these have none, or one that another row shares. */
const icons: Partial<Record<QuickActionId, LucideIcon>> = {
  open_restock: Boxes,
  focus_product_search: ScanBarcode,
  new_sale: FilePlus,
  select_customer: UserSearch,
  cpf_invoice: FileUser,
  finish_sale: CircleDollarSign,
  checkout_payment_cash: Banknote,
  checkout_payment_pix: QrCode,
  checkout_payment_debit: CreditCard,
  checkout_payment_credit: CreditCard,
  checkout_payment_store_credit: NotebookPen,
  toggle_kiosk: ArrowLeftRight,
  enter_kiosk: Maximize,
  exit_kiosk: Minimize,
  previous_product_page: ChevronLeft,
  next_product_page: ChevronRight,
  clear_sale: Eraser,
  new_product: PackagePlus,
  focus_catalog_search: Search,
  open_cash_action: Vault,
  sync_now: RefreshCw,
}

export const quickActions: readonly QuickAction[] = quickActionRows.map(row => ({
  ...row,
  Icon: icons[row.id] ?? mainMenu.find(({ route }) => route === row.route)?.Icon ?? Zap,
}))

export const quickActionById: ReadonlyMap<string, QuickAction> = new Map(quickActions.map(row => [row.id, row]))

/** Which kind of payment method each payment key of the checkout selects. */
const checkoutPaymentKinds = {
  checkout_payment_cash: 'cash',
  checkout_payment_pix: 'pix',
  checkout_payment_debit: 'debit_card',
  checkout_payment_credit: 'credit_card',
  checkout_payment_store_credit: 'credit',
} as const satisfies Partial<Record<QuickActionId, string>>

export const paymentKindOf = (actionId: string): string | undefined =>
  Object.hasOwn(checkoutPaymentKinds, actionId)
    ? checkoutPaymentKinds[actionId as keyof typeof checkoutPaymentKinds]
    : undefined
