import type { ComponentType } from 'react'
import type { StoreSection } from '../shell/words/orders/storefront'
import { Delivery } from './data/Delivery'
import { Identity } from './data/Identity'
import { SocialLinks } from './data/SocialLinks'
import { StorePaymentsPanel } from './data/StorePaymentsPanel'
import { StorePromotionsPanel } from './data/StorePromotionsPanel'
import { StoreOrders } from './orders/StoreOrders'
import { StoreOverviewPanel } from './overview/StoreOverviewPanel'
import { StoreConversationsPanel } from './panels/conversations/StoreConversationsPanel'
import { StorePoliciesEditor } from './panels/policies/StorePoliciesEditor'
import { StoreReviewsPanel } from './panels/reviews/StoreReviewsPanel'
import { StoreCampaignsPanel } from './panels/StoreCampaignsPanel'
import { StoreCheckoutFieldsPanel } from './panels/StoreCheckoutFieldsPanel'
import { StoreDomainPanel } from './panels/StoreDomainPanel'
import { StoreShippingPanel } from './panels/StoreShippingPanel'
import { StoreHours, StoreLook } from './studio/panels'
import { Messages } from './whatsapp/Messages'
import { WhatsappConnection } from './whatsapp/WhatsappConnection'

type Panels = { readonly [Area in StoreSection]?: ComponentType }

/*
 * What the areas show. An area that no line names is not offered.
 *
 * Parts of the form use `useStoreForm`; the screen gives them their title, the scrolling and "Salvar e publicar" in the
 * corner.
 */
export const formPanels: Panels = {
  overview: StoreOverviewPanel,
  identity: Identity,
  models: StoreLook,
  promotions: StorePromotionsPanel,
  hours: StoreHours,
  social: SocialLinks,
  policies: StorePoliciesEditor,
  delivery: Delivery,
  payments: StorePaymentsPanel,
}

/*
 * Areas that read and save something of their own, begun anew each time they are opened. Each fills the space beside
 * the areas: `<div className="work">` and `<footer>` with its own next step, or `<div className="work listing">`,
 * `<section className="aside">` and `<NextStep>` where a list has one chosen entry.
 */
export const ownPanels: Panels = {
  whatsapp: WhatsappConnection,
  messages: Messages,
  shipping: StoreShippingPanel,
  checkout: StoreCheckoutFieldsPanel,
  orders: StoreOrders,
  inquiries: StoreConversationsPanel,
  reviews: StoreReviewsPanel,
  domain: StoreDomainPanel,
  marketing: StoreCampaignsPanel,
}
