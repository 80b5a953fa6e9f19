/*
 * Lists the shop's messages beside a column for the chosen one, and starts the scan that creates
 * reminders. `useFound` keeps the rows, page and search and reads again when the screen has news;
 * `useListingKeys` ties the keyboard to the search, the pages and the corner button. A chosen row
 * brings up `MessageColumn`, which reloads the list after a send. With none chosen, the shop's
 * figures stand there, and the corner button scans.
 */
import { BellPlus } from 'lucide-react'
import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { formatDayAndTime } from '../../../../ui/shell/words/dates'
import { petStatusLabel } from '../../common/status-labels'
import { reasonOf } from '../../common/unsent-message'
import type { NotificationListRow } from '../../main/messages/list'
import { Listing } from '../frame/Listing'
import { Resting } from '../frame/Parts'
import { useFound } from '../frame/use-found'
import { useListingKeys } from '../frame/use-listing-keys'
import type { Petshop } from '../frame/use-petshop'
import { useSteps } from '../frame/use-steps'
import { MessageColumn } from './MessageColumn'
import { channelName, toWhom } from './message'
import { type MessagesView, ViewChoice } from './ViewChoice'

/**
 * Kept outside the component, so the table is given the same array with each drawing.
 */
const columns: Column<NotificationListRow>[] = [
  {
    key: 'message',
    label: 'Comunicação',
    like: 'Lembrete de agendamento para amanhã',
    // A reason against the message takes the place of its words in the second line; only without
    // one do the words themselves appear.
    cell: message => (
      <span className="two">
        <span>{message.title}</span>
        <small className="quiet">{reasonOf(message) || message.message}</small>
      </span>
    ),
  },
  {
    key: 'tutor',
    label: 'Para quem',
    cell: message => (
      <span className="two">
        <span>{toWhom(message)}</span>
        <small className="quiet">
          {channelName(message.channel)} • {formatDayAndTime(message.created_at)}
        </small>
      </span>
    ),
  },
  {
    key: 'status',
    label: 'Situação',
    // Only "blocked" and "failed" stand out as a red tag; other statuses are plain words.
    cell: ({ status }) =>
      status === 'blocked' || status === 'failed' ? (
        <Tag type="error">{petStatusLabel(status)}</Tag>
      ) : (
        petStatusLabel(status)
      ),
  },
]

/** What was sent, and what waits; whatever stands against a message is said in its line. */
export function QueueView({
  screen,
  onView,
  onRule,
}: {
  screen: Petshop
  onView(view: MessagesView): void
  /**
   * Takes the event code of a message. `MessagesPart` keeps it and changes to the rules, where it
   * is handed on as `event`.
   */
  onRule(event: string): void
}) {
  // The page size is what is asked besides search and page. The request calls the search `query`,
  // hence the renaming.
  const list = useFound(screen, { pageSize: 25 }, ({ search, page, pageSize }) =>
    rendererApi.invoke('petshop:notifications:list', { query: search, page, pageSize }),
  )
  // 0 stands for no choice: closing the column and clearing by key both set it.
  const [chosenId, choose] = useState(0)
  // Looked up anew in the rows at hand, so the column follows a reload. If turning the page takes
  // the row away, the resting column returns though the id is kept, and the message shows again
  // once its row is back.
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  // Apart from the steps of `MessageColumn`: this one holds back a second scan, not a send that
  // runs meanwhile. Its `failure` is drawn only in the resting column; with a message chosen, the
  // notice alone tells it.
  const { busy, step, failure } = useSteps('Lembretes')
  const { search, corner } = useListingKeys(list, chosen, () => choose(0))

  // Shared by the tool button and the corner. A press during a scan does nothing, as `step`
  // returns at once. With `created` at 3 the notice reads "3 lembrete(s) novo(s) criado(s).", and
  // 0 is told in the same way.
  const scan = () =>
    step('scan', async () => {
      const { created } = await rendererApi.invoke('petshop:automation:scan')
      return `${created} lembrete(s) novo(s) criado(s).`
    })

  return (
    <>
      <Listing
        name="Comunicações"
        className="petshop-papers"
        list={list}
        field={search}
        tools={
          <>
            <ViewChoice view="queue" onView={onView} />
            <Button icon={BellPlus} busy={busy !== ''} aria-label="Gerar lembretes" onClick={scan}>
              <span data-extra>Gerar lembretes</span>
            </Button>
          </>
        }
        columns={columns}
        chosen={chosenId}
        onChoose={choose}
        empty={<EmptyState title="Nenhuma comunicação" text="Gere os lembretes do que vence nos próximos dias." />}
      />
      {chosen ? (
        <MessageColumn
          key={chosen.id}
          message={chosen}
          screen={screen}
          onRule={onRule}
          corner={corner}
          onTried={list.load}
          onClose={() => choose(0)}
        />
      ) : (
        <>
          <Resting screen={screen}>
            <Notice type="error">{failure}</Notice>
          </Resting>
          <NextStep
            ref={corner}
            shortcut="Ctrl+Enter"
            busy={busy !== ''}
            hint="Bloqueios não entram em retentativa automática."
            onClick={scan}
          >
            Gerar lembretes
          </NextStep>
        </>
      )}
    </>
  )
}
