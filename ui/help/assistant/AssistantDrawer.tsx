import './assistant.css'
import { Minus, SendHorizontal, SquarePen } from 'lucide-react'
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react'
import { searchField } from '../../pos/focus-search'
import { rendererApi } from '../../shell/client'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { isDocumentVisible, usePolling } from '../../shell/layout/use-polling'
import { usePageEvent } from '../../shell/page-events'
import { useScans } from '../../shell/scanner/use-scans'
import { AnswerCard } from './AnswerCard'
import { launcher, useAssistant } from './open'
import { useConversation } from './use-conversation'

const suggestions = [
  'Quais produtos mais vendi hoje?',
  'Quais clientes estão com dívidas vencidas?',
  'Quero ver todos os relatórios',
  'Como receber uma parcela do carnê?',
]

const askAgainMs = 300_000
/** Nobody has answered yet: the first question met a line that was busy, or none. */
const askSoonMs = 10_000
const longestQuestion = 3000

/** Answers about the shop's figures and the program, over the list or the shelf. The till goes on beside it. */
export function AssistantDrawer() {
  const { enabled, open } = useAssistant()
  const conversation = useConversation()
  const { input, setInput, log, busy, error, send } = conversation
  const field = useRef<HTMLTextAreaElement>(null)
  const words = useRef<HTMLDivElement>(null)
  // Nobody asks a bare code: it was meant for a till, or for a search.
  const form = useScans(() => notify('O código lido não entrou na pergunta.', 'warning'))
  useAvailability(conversation.forget)

  useEffect(() => {
    if (open) field.current?.focus()
  }, [open])
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever comes last is read next, from its first word.
  useLayoutEffect(() => {
    if (log.length) words.current?.lastElementChild?.scrollIntoView()
  }, [log, busy, open])

  if (!enabled || !open) return null

  function minimise() {
    useAssistant.setState({ open: false })
    // At the till the next key is a product's.
    const next = searchField() ?? launcher()
    next?.focus({ preventScroll: true })
  }
  function write(text: string) {
    setInput(text)
    field.current?.focus()
  }
  function ask() {
    // A button that is disabled while it works would drop the focus.
    field.current?.focus()
    void send()
  }
  function onKey(event: KeyboardEvent) {
    event.stopPropagation()
    if (event.key !== 'Escape') return
    event.preventDefault()
    minimise()
  }
  return (
    <section className="assistant-window" role="dialog" aria-label="Assistente do PDV" onKeyDown={onKey}>
      <header>
        <Head title="Assistente do PDV" below="Consultar, aprender e encontrar" />
        <IconButton
          icon={SquarePen}
          label="Nova conversa"
          disabled={busy}
          onClick={() => conversation.startAnew().then(() => field.current?.focus())}
        />
        <IconButton icon={Minus} label="Minimizar assistente" onClick={minimise} />
      </header>
      <div ref={words} className="assistant-words" role="log" aria-live="polite">
        {log.length === 0 && (
          <>
            <Head
              title="Como posso ajudar?"
              below="Consulte sua operação ou aprenda a usar o PDV. Eu mostro os dados e os caminhos para continuar."
            />
            <div className="menu">
              {suggestions.map(text => (
                <button key={text} type="button" onClick={() => write(text)}>
                  {text}
                </button>
              ))}
            </div>
            <small className="quiet">
              As consultas usam a base disponível neste PDV. Dados necessários à pergunta são enviados à OpenAI.
            </small>
          </>
        )}
        {log.map((said, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a conversation only grows.
          <article key={at} data-role={said.role}>
            <small className="quiet">{said.role === 'user' ? 'Você' : 'Assistente'}</small>
            <p>{said.text}</p>
            {said.cards?.map((card, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the cards of an answer never change.
              <AnswerCard key={place} card={card} onLeave={() => useAssistant.setState({ open: false })} />
            ))}
          </article>
        ))}
        {busy && <p className="quiet">Consultando… Você pode minimizar e continuar no PDV.</p>}
      </div>
      <form
        ref={form}
        onSubmit={event => {
          event.preventDefault()
          ask()
        }}
      >
        {error && (
          <p className="loss" role="alert">
            {error}
          </p>
        )}
        <div>
          <textarea
            ref={field}
            className="input"
            rows={2}
            aria-label="Sua pergunta"
            placeholder="Pergunte sobre o seu PDV…"
            maxLength={longestQuestion}
            // The keys of the program rest while somebody writes here.
            data-keeps-keys
            // Not disabled: Escape still belongs to the window.
            readOnly={busy}
            value={input}
            onChange={event => setInput(event.target.value)}
            onKeyDown={event => {
              if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
              event.preventDefault()
              if (!event.repeat) ask()
            }}
          />
          <IconButton
            icon={SendHorizontal}
            type="submit"
            label="Enviar pergunta"
            busy={busy}
            disabled={!input.trim()}
          />
        </div>
        <small className="quiet">
          Confira período e valores antes de agir. Alterações são confirmadas nas telas do PDV.
        </small>
      </form>
    </section>
  )
}

/** Whether this company has an assistant now. Where it is taken away, what was said with it goes, too. */
function useAvailability(forget: () => void): void {
  const asking = useRef(false)
  const answered = useRef(false)
  const latest = useRef(forget)
  latest.current = forget

  async function ask() {
    if (asking.current || !isDocumentVisible()) return
    asking.current = true
    try {
      const { enabled } = await rendererApi.invoke('assistant469:status')
      if (!asking.current) return
      answered.current = true
      useAssistant.setState(enabled ? { enabled } : { enabled, open: false })
      if (!enabled) latest.current()
    } catch {
      // As it was.
    }
    asking.current = false
  }
  usePolling(ask, askAgainMs)
  usePolling(() => answered.current || ask(), askSoonMs)
  usePageEvent('visibilitychange', ask, document)
  useEffect(
    () => () => {
      // An answer for somebody who has left shows the next person nothing.
      asking.current = false
      useAssistant.setState({ enabled: false, open: false })
    },
    [],
  )
}
