import { StoreStatusMessagesPanel } from '../panels/StoreStatusMessagesPanel'
import { MessageTemplates } from './MessageTemplates'

/** What the store writes by itself, and then what the company does. */
export const Messages = () => <StoreStatusMessagesPanel after={<MessageTemplates />} />
