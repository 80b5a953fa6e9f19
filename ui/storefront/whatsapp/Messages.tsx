import { StoreStatusMessagesPanel } from '../panels/StoreStatusMessagesPanel'
import { MessageTemplates, useCompanyWords } from './MessageTemplates'
import { Reminders, useReminders } from './Reminders'

/** What the store writes by itself, and then what the company does. The corner saves whatever was edited. */
export function Messages() {
  const words = useCompanyWords()
  const reminders = useReminders()
  return (
    <StoreStatusMessagesPanel also={[words, reminders]}>
      <MessageTemplates form={words}>
        <Reminders form={reminders} />
      </MessageTemplates>
    </StoreStatusMessagesPanel>
  )
}
