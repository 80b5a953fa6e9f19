/*
 * Lets people look through a list of tasks, read the chosen one and open its screen. The choice is
 * kept as a place in the whole list of steps, while the search just narrows what is listed, so a
 * task keeps its number and stays chosen even when the search hides it. onKey steers the choice
 * from the search field, and opening is left to the caller through onOpen.
 */
import './guide.css'
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Head } from '../../shell/kit/figures/Head'
import { findTasks, type GuideTask } from './guide'

/** Short tasks to learn by doing: each opens the screen where it is done. */
export function QuickTaskGuideDialog({
  steps,
  onClose,
  onOpen,
}: {
  steps: readonly GuideTask[]
  onClose(): void
  onOpen(task: GuideTask): void
}) {
  const [search, setSearch] = useState('')
  // A place in steps, not in found. The button for the next task wraps round: with 3 tasks, from
  // place 2 it goes to (2 + 1) % 3, which is 0.
  const [chosen, setChosen] = useState(0)
  const found = findTasks(steps, search)
  const task = steps[chosen] ?? steps[0]
  // It is -1 when the search hides the chosen task. ArrowDown then goes to found[0], and ArrowUp
  // finds nothing at found[-2] and moves nowhere.
  const place = found.findIndex(({ at }) => at === chosen)

  /** From the search the arrows lead through what was found, and Enter opens it. */
  function onKey(key: string): boolean {
    const next = key === 'ArrowDown' ? found[place + 1] : key === 'ArrowUp' ? found[place - 1] : undefined
    if (next) setChosen(next.at)
    if (key !== 'Enter') return !!next
    // With the chosen task hidden by the search, the first Enter just chooses the top hit, so that
    // people see what a second Enter will open.
    if (place >= 0 && task) onOpen(task)
    else if (found[0]) setChosen(found[0].at)
    return true
  }

  return (
    <Modal
      wide
      title="Guia rápido • escolha uma tarefa"
      className="task-guide"
      initialFocus="input"
      onClose={onClose}
      footer={
        task && (
          <>
            <small className="quiet start">
              {chosen + 1} de {steps.length} tarefas disponíveis para seu acesso
            </small>
            <Button onClick={() => setChosen((chosen + 1) % steps.length)}>Próxima tarefa</Button>
            <Button look="primary" onClick={() => onOpen(task)}>
              Abrir esta função
            </Button>
          </>
        )
      }
    >
      <div>
        <Head title="Aprenda fazendo" below="Escolha uma tarefa e abra a tela para começar." />
        <SearchInput
          label="Procurar no guia"
          placeholder="Procurar no guia"
          value={search}
          onChange={setSearch}
          onKeyDown={event => {
            // Keys that repeat while held down are passed over, so a held Enter cannot choose a
            // task and open it in one go.
            if (!event.repeat && onKey(event.key)) event.preventDefault()
          }}
        />
        <nav className="menu" aria-label="Tarefas do guia">
          {found.map(({ task: { title }, at }) => (
            <button
              key={at}
              type="button"
              aria-pressed={at === chosen}
              ref={at === chosen ? showWhole : undefined}
              onClick={() => setChosen(at)}
            >
              <small>{String(at + 1).padStart(2, '0')}</small>
              {title}
              <Icon of={ChevronRight} />
            </button>
          ))}
          {found.length === 0 && <p className="quiet">Nenhuma tarefa encontrada.</p>}
        </nav>
      </div>
      {task && (
        <article aria-live="polite">
          <Head above={task.eyebrow || 'PASSO A PASSO'} title={task.title} />
          <p>{task.text}</p>
          <p className="remark">
            <b>Você mantém o controle.</b> Abra a função, confira os dados e confirme a operação na própria tela.
          </p>
        </article>
      )}
    </Modal>
  )
}

/**
 * It stands outside the component so that the ref stays the same function: React then calls it
 * when the choice moves, not at every render. The line that loses the choice gets null.
 */
const showWhole = (line: HTMLElement | null): void => {
  line?.scrollIntoView({ block: 'nearest' })
}
