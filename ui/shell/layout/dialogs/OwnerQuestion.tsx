import { useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../client'
import { Button } from '../../kit/buttons/Button'
import { Dialog } from '../../kit/dialogs/Dialog'
import { Notice } from '../../kit/notices/Notice'
import { usePageEvent } from '../../page-events'
import { useAction } from '../../request'

/** What only an owner knows of the company's computers: asked after the PIN, and never in the middle of a sale. */
export function OwnerQuestion({ selling }: { selling: boolean }) {
  const [question, setQuestion] = useState<ResultOf<'owner:question'>>(null)
  const [putOff, setPutOff] = useState(false)
  const answer = useAction('owner:answer', setQuestion)

  const first = useRef(true)
  async function ask() {
    if ((selling && !first.current) || putOff) return
    first.current = false
    try {
      setQuestion(await rendererApi.invoke('owner:question'))
    } catch {
      // The next exchange brings it again.
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked when a sale's screen is left, and once at first.
  useEffect(() => void ask(), [selling])
  usePageEvent('quorvo:sync-complete', ask)

  if (!question || putOff) return null
  const { id, title, text, yes, no } = question
  return (
    <Dialog
      wide
      title={title}
      busy={answer.busy}
      onClose={() => setPutOff(true)}
      actions={
        <>
          <Button look="ghost" disabled={answer.busy} onClick={() => setPutOff(true)}>
            Responder depois
          </Button>
          <Button disabled={answer.busy} onClick={() => answer({ id, yes: false })}>
            {no}
          </Button>
          <Button look="primary" disabled={answer.busy} onClick={() => answer({ id, yes: true })}>
            {yes}
          </Button>
        </>
      }
    >
      <p>{text}</p>
      <Notice of={answer} />
    </Dialog>
  )
}
