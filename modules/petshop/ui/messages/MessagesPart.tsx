import { useState } from 'react'
import type { Petshop } from '../frame/use-petshop'
import { QueueView } from './QueueView'
import { RulesView } from './rules/RulesView'
import type { MessagesView } from './ViewChoice'

/** What tutors hear from the shop, and the rules by which messages are made. */
export function MessagesPart({ screen }: { screen: Petshop }) {
  const [view, show] = useState<MessagesView>('queue')
  /** Whose rule stands against a message. */
  const [event, lead] = useState('')
  if (view === 'rules') return <RulesView screen={screen} event={event} onView={show} />
  return (
    <QueueView
      screen={screen}
      onView={next => {
        lead('')
        show(next)
      }}
      onRule={event => {
        lead(event)
        show('rules')
      }}
    />
  )
}
