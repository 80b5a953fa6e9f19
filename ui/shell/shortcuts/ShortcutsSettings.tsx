/*
 * Edits the key of each function and the buttons of the quick bar, and saves both together. Until
 * something is changed the screen follows its props; the first change makes a draft and notes a
 * fingerprint of what was stored then. Saving reads the settings afresh, compares them with that
 * fingerprint, and sends keys and bar in one call. What comes back, not what was sent, goes to the
 * owner through onSaved and to the page as an event.
 */
import { Head } from '../kit/figures/Head'
import { Tag } from '../kit/figures/Tag'
import { firePageEvent } from '../page-events'
import { readSettings } from '../settings/read-settings'
import './shortcuts.css'
import { Keyboard, X } from 'lucide-react'
import { useEffect, useMemo, useRef, useState } from 'react'
import { rendererApi } from '../client'
import { errorMessage } from '../error-message'
import { Button } from '../kit/buttons/Button'
import { Icon } from '../kit/buttons/Icon'
import { IconButton } from '../kit/buttons/IconButton'
import { NextStep } from '../kit/buttons/NextStep'
import { SearchInput } from '../kit/fields/SearchInput'
import { EmptyState } from '../kit/lists/EmptyState'
import { Notice } from '../kit/notices/Notice'
import { notify } from '../kit/notices/notify'
import { type QuickAction, quickActionById, quickActions as quickActionTable } from '../layout/menu/quick-actions'
import { orderQuickActions, quickActionsOrDefault } from './quick-bar'
import { ShortcutField } from './ShortcutField'
import { defaultShortcuts, hasRepeats, normalizeShortcutMap, type ShortcutMap, shortcutOwner } from './shortcut-map'

/** Keys and bar as a text, to see whether they are still those that somebody began with. */
const fingerprint = (shortcuts: unknown, quickActions: unknown) =>
  JSON.stringify([normalizeShortcutMap(shortcuts), quickActionsOrDefault(quickActions)])

/**
 * Reads again instead of using the props, which do not show what another window has saved since.
 * It must go through the same fingerprint as the basis, or equal settings could look different.
 */
async function storedNow(): Promise<string> {
  const settings = await readSettings()
  return fingerprint(settings.pdv_shortcuts_json, settings.pdv_quick_actions_json)
}

export type ShortcutsSettingsProps = {
  /** As stored: records or their JSON. */
  shortcuts: unknown
  quickActions: unknown
  /** What this operator may do in this company, in the table's order. */
  availableQuickActionIds: readonly string[]
  /**
   * Only false takes the row of "cpf_invoice" away; left out, it counts as true.
   */
  fiscalEnabled?: boolean
  /** Why nothing can be changed here; empty where it can. */
  locked?: string
  /**
   * Called after a successful save, with the normalized values of the answer.
   */
  onSaved(shortcuts: ShortcutMap, quickActions: string[]): void
}

/** Every key of the program and the buttons of the quick bar. */
export function ShortcutsSettings({
  shortcuts,
  quickActions,
  availableQuickActionIds,
  fiscalEnabled = true,
  locked = '',
  onSaved,
}: ShortcutsSettingsProps) {
  const available = useMemo(() => new Set(availableQuickActionIds), [availableQuickActionIds])
  // The rows for keys. Functions that cannot stand on the bar are listed in any case, the others
  // only if this operator has them; "open_shortcuts" is listed even without that.
  const visible = quickActionTable.filter(
    ({ id, quick }) =>
      (fiscalEnabled || id !== 'cpf_invoice') && (id === 'open_shortcuts' || !quick || available.has(id)),
  )
  // Stricter than the rows: here "open_shortcuts" too must be available to be offered for the bar.
  const choices = visible.filter(({ id, quick }) => quick && available.has(id))
  const choiceIds = choices.map(({ id }) => id)
  // The array is new at each render, but a text is compared by value. The effect below therefore
  // runs only when the ids or their order change.
  const choiceKey = choiceIds.join()

  /** What was changed here; until then the screen shows what is stored, also when that changes. */
  const [draft, setDraft] = useState<{ shortcuts: ShortcutMap; bar: string[] } | null>(null)
  // Counts changes, so that saveAll can tell whether something was edited while it waited. The
  // fields stay open during a save. A ref, because the waiting function would see only the state
  // of its own render.
  const edits = useRef(0)
  /** What was stored when the first change was made. */
  const basis = useRef('')
  const [saving, setSaving] = useState(false)
  const [error, setError] = useState('')
  const [query, setQuery] = useState('')

  useEffect(() => {
    // Splitting an empty text gives one empty id, which the filter drops.
    const ids = choiceKey.split(',').filter(Boolean)
    // Fits a draft's bar to the new choices. Without a draft there is nothing to do, as the bar is
    // then worked out from the props at each render. This does not count as an edit.
    setDraft(current => current && { ...current, bar: orderQuickActions(current.bar, ids) })
  }, [choiceKey])

  const current = draft ?? {
    shortcuts: normalizeShortcutMap(shortcuts),
    bar: orderQuickActions(quickActions, choiceIds),
  }

  function edit(change: Partial<typeof current>) {
    edits.current++
    // Only the first change sets the basis. Taken anew at each one, it could take in what another
    // window saved meanwhile, and saveAll would no longer notice.
    if (!draft) basis.current = fingerprint(shortcuts, quickActions)
    setError('')
    // The first change copies all that is shown into the draft; "change" then replaces the keys,
    // the bar or both.
    setDraft({ ...current, ...change })
  }

  const setKey = (id: string, key: string) => edit({ shortcuts: { ...current.shortcuts, [id]: key } })

  // Refuses a key that another function holds and leaves the draft as it was. Clearing goes
  // straight to setKey, since an empty key takes nothing from anybody.
  function capture(id: string, key: string) {
    const owner = shortcutOwner(current.shortcuts, key, id)
    if (!owner) return setKey(id, key)
    setError(`${key} já está configurado para “${quickActionById.get(owner)?.label ?? owner}”. Escolha outra tecla.`)
  }

  /** A button that stands elsewhere changes places with the one that was here. */
  function choose(position: number, id: string) {
    // With the bar a, b, c, choosing c for position 0 gives c, b, a. An id that stood nowhere on
    // the bar simply replaces the old one.
    const before = current.bar[position]!
    edit({ bar: current.bar.map((other, at) => (at === position ? id : other === id ? before : other)) })
  }

  async function saveAll() {
    if (saving) return
    // Looks at the whole map, as capture checks only the key just pressed.
    if (hasRepeats(Object.values(current.shortcuts))) {
      return setError('Existe um atalho repetido. Corrija antes de salvar.')
    }
    if (hasRepeats(current.bar)) return setError('Existe um botão rápido repetido. Corrija antes de salvar.')
    // Noted before the first wait, to be compared once the answer is there.
    const editsSent = edits.current
    setSaving(true)
    setError('')
    try {
      const stored = await storedNow()
      // Another window has saved since the first change. The basis moves to what is stored now, so
      // this attempt stops with a message, and a second one passes and replaces the other window's
      // values, unless they changed yet again. Without a draft no basis applies, and the check is
      // left out.
      if (draft && stored !== basis.current) {
        basis.current = stored
        throw new Error('Os atalhos foram alterados em outra janela. Salve de novo para manter os desta tela.')
      }
      const answer = await rendererApi.invoke('settings:shortcuts-save', {
        shortcuts: current.shortcuts,
        quickActions: current.bar,
      })
      const savedShortcuts = normalizeShortcutMap(answer.shortcuts)
      const savedBar = quickActionsOrDefault(answer.quickActions)
      // For a draft that outlives this save: edit sets no new basis while there is one, and the
      // next save would take our own values for those of another window.
      basis.current = fingerprint(savedShortcuts, savedBar)
      // Once the draft is gone the screen shows the props again, so the owner has to pass these
      // values back down, or the former ones would reappear.
      onSaved(savedShortcuts, savedBar)
      // What was changed meanwhile stays, still to be saved.
      if (edits.current === editsSent) setDraft(null)
      firePageEvent('quorvo:shortcuts-changed', { shortcuts: savedShortcuts, quickActions: savedBar })
      notify(
        answer.syncedToCashRegisters
          ? 'Atalhos salvos e enviados aos caixas.'
          : 'Atalhos salvos neste computador. A sincronização com os caixas continuará automaticamente.',
      )
    } catch (failure) {
      const message = errorMessage(failure, 'Não foi possível salvar os atalhos.')
      // The draft is untouched by a failure, so saving can simply be tried again.
      setError(message)
      notify(message, 'error')
    } finally {
      setSaving(false)
    }
  }

  const wanted = query.trim().toLocaleLowerCase('pt-BR')
  // The query is looked for as one piece, not word by word. The key is part of the text and comes
  // from the draft, so "f2" also finds a function that was given F2 a moment ago. An empty query
  // finds all.
  const found = visible.filter(({ id, label, description, group }) =>
    [label, description, group, current.shortcuts[id]].join(' ').toLocaleLowerCase('pt-BR').includes(wanted),
  )
  // Counts over the whole map, whatever the search shows; cleared keys are empty and drop out.
  const keyCount = Object.values(current.shortcuts).filter(Boolean).length

  return (
    <div className="split">
      <div className="work">
        <Head
          level={1}
          above="CONTROLE TOTAL DO TECLADO"
          title="Atalhos e botões rápidos"
          below="Personalize todas as teclas do PDV. O sistema bloqueia combinações repetidas para evitar duas funções na mesma tecla."
        >
          <Button
            disabled={!!locked}
            onClick={() => edit({ shortcuts: { ...defaultShortcuts }, bar: orderQuickActions(null, choiceIds) })}
          >
            Restaurar padrão
          </Button>
        </Head>

        <section>
          <Head
            above="MENU GLOBAL • POR MÓDULO E RECURSOS"
            title="12 funções rápidas em todas as páginas"
            below="Aparecem somente as funções disponíveis no módulo ativo e para este operador. Escolher um botão já usado troca as posições."
          >
            <Button look="ghost" disabled={!!locked} onClick={() => edit({ bar: orderQuickActions(null, choiceIds) })}>
              Restaurar os 12 do módulo
            </Button>
          </Head>
          <ol className="quick-slots">
            {current.bar.map((id, position) => (
              <QuickSlot
                // biome-ignore lint/suspicious/noArrayIndexKey: a place of the bar stays, whatever stands on it
                key={position}
                position={position + 1}
                id={id}
                choices={choices}
                disabled={!!locked}
                onChange={next => choose(position, next)}
              />
            ))}
          </ol>
        </section>

        <section>
          <Head
            above="SEM CONFLITOS"
            title="Cada função usa uma combinação exclusiva"
            below="Clique no campo e pressione a nova tecla. Backspace limpa o atalho; Escape cancela a captura."
          >
            <Tag>{keyCount} ativos</Tag>
          </Head>
          <div className="tools">
            <SearchInput
              label="Pesquisar função"
              placeholder="Pesquisar função, grupo ou tecla..."
              value={query}
              onChange={setQuery}
            />
            <span className="quiet" role="status">
              {found.length} função(ões)
            </span>
          </div>
          {found.length === 0 && (
            <EmptyState
              icon={Keyboard}
              title="Nenhuma função encontrada"
              text="Tente outro nome ou limpe a pesquisa."
            />
          )}
        </section>

        {[...new Set(found.map(({ group }) => group))].map(group => {
          // The groups come in the order of their first match, and one without matches is not
          // drawn.
          const rows = found.filter(row => row.group === group)
          return (
            <section key={group} className="settings shortcut-keys" aria-label={group}>
              <header className="head wide">
                <small>CONFIGURAÇÃO</small>
                <h2>{group}</h2>
                <span className="tag">{rows.length}</span>
              </header>
              {rows.map(({ id, label, description, Icon: icon }) => (
                <div key={id} className="setting">
                  <Icon of={icon} />
                  <span className="two">
                    {label}
                    <small>{description}</small>
                  </span>
                  <ShortcutField
                    label={label}
                    shortcut={current.shortcuts[id] ?? ''}
                    disabled={!!locked}
                    onStart={() => setError('')}
                    onCapture={key => capture(id, key)}
                    onClear={() => setKey(id, '')}
                  />
                  <IconButton
                    icon={X}
                    label={`Limpar atalho de ${label}`}
                    title="Limpar"
                    disabled={!current.shortcuts[id] || !!locked}
                    onClick={() => setKey(id, '')}
                  />
                </div>
              ))}
            </section>
          )
        })}
      </div>

      <footer>
        {error ? (
          <Notice type="error" onClose={() => setError('')}>
            {error}
          </Notice>
        ) : (
          <p role="status">
            {saving ? 'Salvando configurações…' : draft ? 'Alterações ainda não salvas' : 'Configurações salvas'}
          </p>
        )}
        <NextStep busy={saving && 'Salvando…'} disabled={!!locked} hint={locked} onClick={saveAll}>
          Salvar configurações
        </NextStep>
      </footer>
    </div>
  )
}

/**
 * One place of the bar. It keeps no state: the choice goes up to choose, and the new id comes back
 * as a prop.
 */
function QuickSlot({
  position,
  id,
  choices,
  disabled,
  onChange,
}: {
  /**
   * Counted from 1 for the reader, while choose works with the index from 0.
   */
  position: number
  id: string
  /**
   * Includes what stands on other places, because choosing such a button swaps the two.
   */
  choices: readonly QuickAction[]
  disabled: boolean
  onChange(id: string): void
}) {
  // An id that the table does not know is drawn without an icon.
  const action = quickActionById.get(id)
  return (
    <li>
      <label className="field">
        <small>BOTÃO {position}</small>
        <span className="quick-slot">
          {action && <Icon of={action.Icon} />}
          <select
            className="input"
            aria-label={`Posição ${position}`}
            value={id}
            disabled={disabled}
            onChange={event => onChange(event.target.value)}
          >
            {choices.map(choice => (
              <option key={choice.id} value={choice.id}>
                {choice.label}
              </option>
            ))}
          </select>
        </span>
      </label>
    </li>
  )
}
