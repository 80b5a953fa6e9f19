import { byOperator, byOwner } from '../access/guards'
import { currentOperatorIsOwnerAdmin } from '../access/rights'

type Asked = { title: string; text: string; yes: string; no: string }

/** Something about the company's computers that only an owner knows. It is asked until one of them has answered. */
export type OwnerQuestion = {
  id: string
  /** Null while there is nothing to ask. */
  open(): Asked | null
  answer(yes: boolean): void
}

/** Filled at the start by the subsystems that ask. */
export const ownerQuestions: OwnerQuestion[] = []

function nextQuestion(): (Asked & { id: string }) | null {
  if (!currentOperatorIsOwnerAdmin()) return null
  for (const { id, open } of ownerQuestions) {
    const asked = open()
    if (asked) return { id, ...asked }
  }
  return null
}

/** Two owners may answer at two moments: the first one decides. */
function answerQuestion({ id, yes }: { id: string; yes: boolean }) {
  const question = ownerQuestions.find(one => one.id === id)
  if (question?.open()) question.answer(yes === true)
  return nextQuestion()
}

export const ownerQuestionChannels = {
  ...byOperator({ 'owner:question': nextQuestion }),
  'owner:answer': byOwner('responder esta pergunta', answerQuestion),
}
