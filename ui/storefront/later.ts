import type { Fields } from '../../common/fields'
import { type Answered, askerOf } from '../shell/later'

/** Operations of subsystems that are still to come, as the online store's screen will ask for them. */
type LaterChannels = {
  'whatsapp:company:status'(): Fields
  'whatsapp:company:action'(request: { action: string }): Fields
  'whatsapp:templates:get'(): Fields
  'whatsapp:templates:save'(request: { templates: Fields; enabled: Fields }): Fields
  'storefront:reminders:get'(): Fields
  'storefront:reminders:save'(settings: Fields): Fields
}

export const answers: Answered<keyof LaterChannels> = {
  'whatsapp:company:status': false,
  'whatsapp:company:action': false,
  'whatsapp:templates:get': false,
  'whatsapp:templates:save': false,
  'storefront:reminders:get': false,
  'storefront:reminders:save': false,
}

export const askLater = askerOf<LaterChannels>()
