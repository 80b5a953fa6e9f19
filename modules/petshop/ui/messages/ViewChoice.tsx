/*
 * Lets the user switch between the message queue and the rules; the caller holds the view and
 * hears of a change through `onView`.
 */
import { Segmented } from '../../../../ui/shell/kit/choices/Segmented'

export type MessagesView = 'queue' | 'rules'

const choices = [
  { value: 'queue', label: 'Comunicações' },
  { value: 'rules', label: 'Regras e modelos' },
] as const

export const ViewChoice = ({ view, onView }: { view: MessagesView; onView(view: MessagesView): void }) => (
  <Segmented label="Comunicações" choices={choices} value={view} onChange={onView} />
)
