/*
 * Holds one talk with the assistant: the text being typed, the log, and the id that ties the
 * questions together. send puts the question in the log at once, then adds the answer, or takes
 * the question back when the call fails. startAnew asks for a reset first and clears the page once
 * that has succeeded, while forget clears the log at once.
 */
import { useRef, useState } from 'react'
import type { AssistantCard } from '../../../main/assistant/tools/tool'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'

export type Said = { text: string; cards?: readonly AssistantCard[] } & ({ role: 'user' } | { role: 'assistant' })

/** What was asked and answered since this person came. Nothing of it is kept anywhere else on the page. */
export function useConversation() {
  const [input, setInput] = useState('')
  const [log, setLog] = useState<readonly Said[]>([])
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const conversationId = useRef<string | null>(null)
  // Marks the question under way by object identity. A ref changes at once, so a second send in
  // the same render is stopped, where busy would still read false.
  const asking = useRef<object | null>(null)

  /** An answer that is still on its way belongs to nothing any more. */
  function forget() {
    asking.current = null
    conversationId.current = null
    setBusy(false)
    setLog([])
    setError('')
  }

  async function send() {
    const message = input.trim()
    if (!message || asking.current) return
    const mine = {}
    asking.current = mine
    setBusy(true)
    setError('')
    setInput('')
    setLog(before => [...before, { role: 'user', text: message }])
    try {
      const answer = await rendererApi.invoke('assistant469:ask', { message, conversationId: conversationId.current })
      // After forget, or a newer question, the mark is another one, and this late answer must not
      // touch the log or the id.
      if (asking.current !== mine) return
      conversationId.current = answer.conversationId
      setLog(before => [...before, { role: 'assistant', text: answer.text, cards: answer.cards }])
    } catch (failure) {
      if (asking.current !== mine) return
      setError(errorMessage(failure, 'Não foi possível consultar. Tente novamente.'))
      setInput(message)
      // The question goes back to the input, so its line leaves the log. It is the last one, as no
      // other send gets in while this one is under way.
      setLog(before => before.slice(0, -1))
    }
    asking.current = null
    setBusy(false)
  }

  async function startAnew() {
    if (asking.current) return
    try {
      await rendererApi.invoke('assistant469:reset', { conversationId: conversationId.current })
      // A question may have been sent meanwhile.
      if (asking.current) return
      forget()
      setInput('')
    } catch (failure) {
      setError(errorMessage(failure))
    }
  }

  return { input, setInput, log, busy, error, send, startAnew, forget }
}
