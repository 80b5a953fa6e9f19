/*
 * Lists the notification rules, shows the chosen one beside the list and opens its dialog. It
 * starts at the rule of the event it is given, both in the search and in the choice, until the
 * user picks or closes one. Two columns carry switches that save a flag straight from the list,
 * while the other settings go through `RuleDialog`. Both ways of saving read the rule again
 * through `ruleNow` first, so that an old row does not overwrite newer settings.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { rendererApi } from '../../../../../ui/shell/client'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../../ui/shell/kit/buttons/NextStep'
import { Switch } from '../../../../../ui/shell/kit/choices/Switch'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import type { Column } from '../../../../../ui/shell/kit/lists/Table'
import { useRequest } from '../../../../../ui/shell/request'
import { useRun } from '../../../../../ui/shell/use-run'
import type { NotificationRule } from '../../../main/messages/rules'
import { Listing } from '../../frame/Listing'
import { Resting } from '../../frame/Parts'
import { useListingKeys } from '../../frame/use-listing-keys'
import type { Petshop } from '../../frame/use-petshop'
import { useWholeList } from '../../frame/use-whole-list'
import { Bill } from '../../papers/PaperColumn'
import { channelName } from '../message'
import { type MessagesView, ViewChoice } from '../ViewChoice'
import { RuleDialog } from './RuleDialog'
import { audiences, ruleNow } from './rule-form'

/**
 * A switch sends just the flag it stands for, as true or false, although the rows hold these flags
 * as 1 or 0.
 */
type Change = { enabled: boolean } | { templateApproved: boolean }

/**
 * Built by a function because the switches need `change`, which exists only inside the view.
 */
const columnsFor = (change: (rule: NotificationRule, change: Change) => void): Column<NotificationRule>[] => [
  {
    key: 'rule',
    label: 'Regra',
    like: 'Lembrete de agendamento',
    cell: ({ label, event_code }) => (
      <span className="two">
        <span>{label}</span>
        <small className="quiet">{event_code}</small>
      </span>
    ),
  },
  {
    key: 'when',
    label: 'Como',
    cell: ({ channels, offset_minutes, retry_limit }) => (
      <span className="two">
        <span>{channels.map(channelName).join(' + ')}</span>
        <small className="quiet">
          {offset_minutes} min • até {retry_limit} tentativa(s)
        </small>
      </span>
    ),
  },
  {
    key: 'enabled',
    label: 'Ativa',
    // The position is taken from the row and not from a state of the switch, so it shows what was
    // last loaded, not what was last clicked.
    cell: rule => (
      <Switch
        aria-label={`Ativa: ${rule.label}`}
        checked={rule.enabled === 1}
        onChange={enabled => change(rule, { enabled })}
      />
    ),
  },
  {
    key: 'approved',
    label: 'Modelo aprovado',
    cell: rule => (
      <Switch
        aria-label={`Modelo aprovado: ${rule.label}`}
        checked={rule.template_approved === 1}
        onChange={templateApproved => change(rule, { templateApproved })}
      />
    ),
  },
]

/** Which events make a message, when, and by which way. */
export function RulesView({
  screen,
  event,
  onView,
}: {
  screen: Petshop
  /** The one to begin with. */
  event: string
  onView(view: MessagesView): void
}) {
  const rules = useRequest('petshop:notification-rules:list')
  // Who was looked for among the messages is no rule.
  const [search, setSearch] = useState(event)
  // The local search must come after the spread of `screen`, or the search shared with the other
  // parts would win. A rule can be found by its label or by its event code.
  const list = useWholeList({ ...screen, search, setSearch }, rules, row => [row.label, row.event_code])
  const { run } = useRun()
  // Undefined and 0 differ here: undefined means that nothing was picked yet, so the rule of
  // `event` is shown; 0 means that the user closed the rule, so none is.
  const [chosenId, choose] = useState<number>()
  // Looked up among the listed rows on every render, so the column beside the list follows the
  // data as it is loaded again. With no match, the resting column and a disabled step are shown.
  const rule = list.rows?.find(({ id, event_code }) =>
    chosenId === undefined ? event_code === event : id === chosenId,
  )
  const [editing, edit] = useState(false)
  // Closing sets 0. Setting undefined would bring the rule of `event` straight back.
  const { search: field, corner } = useListingKeys(list, rule, () => choose(0))
  // Saves one flag from the list, without the dialog.
  const change = (rule: NotificationRule, change: Change) =>
    run('switch', async () => {
      // The row on screen may be older than what is stored, and more than the flag is sent, so the
      // rule is fetched again first. `change` stands last in the request so that the new `enabled`
      // replaces the one just read.
      const now = await ruleNow(rule)
      await rendererApi.invoke('petshop:notification-rule:save', { ...now, eventCode: rule.event_code, ...change })
    })
  // The column shows the stored hours and template code as they are, whereas `ruleForm` fills
  // empty ones with defaults such as 20:00 for the dialog. Of the audiences just the first is
  // shown, as in the form. The dialog needs both `editing` and a rule, so it disappears if the
  // rule leaves the list.
  return (
    <>
      <Listing
        name="Regras e modelos"
        className="petshop-papers"
        list={list}
        field={field}
        tools={<ViewChoice view="rules" onView={onView} />}
        columns={columnsFor(change)}
        chosen={rule?.id ?? 0}
        onChoose={choose}
        onOpen={() => edit(true)}
        empty="Nenhuma regra encontrada."
      />
      {rule ? (
        <>
          <section className="aside" aria-label={rule.label}>
            <Head above={rule.event_code} title={rule.label}>
              <IconButton icon={X} label="Fechar" onClick={() => choose(0)} />
            </Head>
            <Bill
              lines={[
                ['Canais', rule.channels.map(channelName).join(' + ')],
                ['Antecedência / atraso', `${rule.offset_minutes} min`],
                ['Silêncio', `${rule.quiet_start} a ${rule.quiet_end}`],
                ['Máximo de tentativas', String(rule.retry_limit)],
                ['Código do modelo', rule.template_code],
                ['Público', audiences.find(([code]) => code === rule.audience[0])?.[1]],
              ]}
            />
            <p className="petshop-words">{rule.message_template}</p>
          </section>
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => edit(true)}>
            Configurar
          </NextStep>
        </>
      ) : (
        <>
          <Resting screen={screen} />
          <NextStep ref={corner} shortcut="Ctrl+Enter" disabled hint="Escolha uma regra da lista.">
            Configurar
          </NextStep>
        </>
      )}
      {editing && rule && <RuleDialog rule={rule} onClose={() => edit(false)} />}
    </>
  )
}
