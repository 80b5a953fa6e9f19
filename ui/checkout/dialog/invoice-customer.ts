/*
 * Prepares the draft's document type and opens the recipient window, unless services is set, in
 * which case it only shows a warning and leaves the draft untouched.
 */
import { serviceMessage } from '../../../common/fiscal/routing'
import { updateDraft } from '../../pos/state'
import { openWindow } from '../../pos/windows'
import { notify } from '../../shell/kit/notices/notify'
import { fiscalRoute, fiscalState } from '../sale/fiscal'

/** Asks who stands on the document. */
export function askInvoiceCustomer(): void {
  // defaultType is used only if production and goodsOnly both hold. Any earlier confirmation of
  // the fiscal choice is withdrawn before the window opens.
  const { production, goodsOnly, services, defaultType } = fiscalState()
  if (services) return void notify(serviceMessage(fiscalRoute()), 'warning', 9000)
  updateDraft({ documentType: production && goodsOnly ? defaultType : 'non_fiscal', fiscalChoiceConfirmed: false })
  openWindow('recipient')
}
